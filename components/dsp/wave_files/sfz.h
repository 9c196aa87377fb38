#pragma once

#include "components/dsp/wave_files/sfz_text.h"
#include "model/inst.h"

#include <deque>

/// Offers the regions of an SFZ instrument on a bus. It loads no samples, and saves nothing.
class CInstSFZ final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override { return m_result; }

    void R2L_GetChannel(int id, const std::string& name, OutputList& found, int out) override;
    const StringArray* R2L_GetStringArray(int id, int out) override;
    const IntArray* R2L_GetIntArray(int id, int out) override;
    const FloatArray* R2L_GetFloatArray(int id, int out) override;

private:
    enum Input { kPath, kLoad };
    enum Result { kRead, kBadFile, kParseFailed };

    Result Load(const std::string& path);
    /// Null for a channel of another type.
    template <class Array>
    const Array* Find(const SfzArrays::ByName<Array>& arrays, int out) const;

    SfzArrays m_arrays;
    /// The channels that were asked for so far, each with an output that isn't drawn.
    std::deque<std::pair<std::string, CInstOutput>> m_channels;
    Result m_result = kRead;
};
