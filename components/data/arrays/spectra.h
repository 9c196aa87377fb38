/// Fourier transforms of arrays, and the two ways to write their results.
#pragma once

#include "components/data/values.h"
#include "components/dsp/maths/fft.h"

/// Two arrays of one length, an output for each.
class CInstArrayPair : public CInst {
public:
    using CInst::CInst;

protected:
    using Pair = std::array<FloatArray, 2>;

    /// Gives the shorter zeros at its end.
    static void FillUp(Pair& pair);

    Pair m_pair;

private:
    const FloatArray* R2L_GetFloatArray(int id, int out) override { return &m_pair[out]; }
};

/// The two arrays are its record.
class CInstRecordedArrayPair : public CInstArrayPair {
public:
    using CInstArrayPair::CInstArrayPair;
    bool KeepsWhenUnlinked() const override { return true; }

private:
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
};

/// Of as many complex points as make a power of two; the rest are left out.
class CInstComplexTransform : public CInstRecordedArrayPair {
protected:
    CInstComplexTransform(const Placement& placement, FftDirection direction)
        : CInstRecordedArrayPair(placement), m_direction(direction)
    {
    }

private:
    enum { kReal, kImaginary };

    void L2R_Trigger(int id, int in) override;

    FftDirection m_direction;
};

struct CInstGraphFFTRI : CInstComplexTransform {
    explicit CInstGraphFFTRI(const Placement& placement) : CInstComplexTransform(placement, FftDirection::Forward) {}
};

struct CInstGraphIFFTRI : CInstComplexTransform {
    explicit CInstGraphIFFTRI(const Placement& placement) : CInstComplexTransform(placement, FftDirection::Inverse) {}
};

/// "Graph FFT": the magnitudes of a real array's bins, and their phases in degrees.
class CInstGraphFFT : public CInstArrayPair {
public:
    using CInstArrayPair::CInstArrayPair;

private:
    void Refresh() override;
    void L2R_Trigger(int id, int in) override { Refresh(); }
};

/// Turns each pair of entries into another.
class CInstPairConverter : public CInstRecordedArrayPair {
    using CInstRecordedArrayPair::CInstRecordedArrayPair;

    virtual std::pair<float, float> Convert(float first, float second) const = 0;
    void L2R_Trigger(int id, int in) override;
};

/// Phases run from 0 to two pi.
class CInstRItoMagPhase : public CInstPairConverter {
    using CInstPairConverter::CInstPairConverter;
    std::pair<float, float> Convert(float real, float imaginary) const override;
};

class CInstMagPhaseToRI : public CInstPairConverter {
    using CInstPairConverter::CInstPairConverter;
    std::pair<float, float> Convert(float magnitude, float phase) const override;
};
