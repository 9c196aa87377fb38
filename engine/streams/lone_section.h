#pragma once

#include "engine/streams/sound_process.h"
#include "engine/streams/stream_code.h"

class CInstInput;

/// Compiles what feeds one input and runs it on the user-interface thread, without a device: for an analyser. It may
/// share components with the sound that plays.
///
/// Its code names those components and nothing watches over that, so use it at once and let it go.
class CComp final : public ControlSink {
public:
    /// Null, with a message, when the section is beyond the limits. All four lanes are heard.
    static std::unique_ptr<CComp> CompileAll(CInstInput& input);
    /// For CompileAll.
    CComp(CInstInput& input, DataLayout layout);

    /// Answers lane 0 of the input.
    float RunSample();
    std::string Listing() const { return m_code.Listing(); }

    void SetFloatAtOffset(int offset, float value) override { m_process.Block().SetControl(offset, value); }

private:
    CInstInput& m_input;
    DataLayout m_layout;
    CSoundProcess m_process;
    StreamCode m_code;
    int m_offset;
    int32_t m_counter = 0;
};
