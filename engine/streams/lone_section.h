#pragma once

#include "engine/streams/program/sound_process.h"
#include "engine/streams/program/stream_code.h"

class CInstInput;

/// Compiles what feeds one input and runs it on the user-interface thread, without a device: for an analyser. It may
/// share components with the sound that plays.
///
/// Its code names those components and nothing watches over that, so use it at once and let it go: within
/// StreamEngine::BetweenCompiles, where a selector may switch.
class CComp final : public ControlSink {
public:
    /// What the user is told of long code; null for nothing.
    struct Warnings {
        const char* sampleCode = "CComp::CompileAll> error: codeInit>90000";
        const char* initCode = "CInstDirectSoundOut::CompileInit> error: codeInit>90000";
    };

    /// Null, with a message, when the section is beyond the limits, and null at rest. All four lanes are heard.
    static std::unique_ptr<CComp> CompileAll(CInstInput& input, const Warnings& warnings);
    /// For CompileAll.
    CComp(CInstInput& input, DataLayout layout, const Warnings& warnings);
    ~CComp();

    /// Answers lane 0 of the input.
    float RunSample();
    /// What that took, with the call.
    int32_t GetLatestCycles() const { return m_cycles; }
    std::string Listing() const { return m_code.Listing(); }

    void SetFloatAtOffset(int offset, float value) override { m_process.Block().SetControl(offset, value); }

private:
    CInstInput& m_input;
    DataLayout m_layout;
    CSoundProcess m_process;
    StreamCode m_code;
    int m_offset;
    int32_t m_counter = 0;
    int32_t m_cycles = 0;
};
