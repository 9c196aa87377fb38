#pragma once

#include "components/dsp/wave_files/sfz_text.h"
#include "model/inst.h"

/// Offers the regions of an SFZ instrument on a bus. It loads no samples, and saves nothing.
class CInstSFZ final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override { return m_result; }

    void R2L_BusGetNames(int id, StringArray& names, int out) override;
    const StringArray* R2L_BusGetStringArray(BusName bus, int id, int out) override;
    const IntArray* R2L_BusGetIntArray(BusName bus, int id, int out) override;
    const FloatArray* R2L_BusGetFloatArray(BusName bus, int id, int out) override;

private:
    enum Input { kPath, kLoad };
    enum Result { kRead, kBadFile, kParseFailed };

    Result Load(const std::string& path);

    SfzArrays m_arrays;
    Result m_result = kRead;
};
