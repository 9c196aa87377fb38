/// Components that show an array on their own body, as it was at the latest trigger.
#pragma once

#include "components/gui/displays/display_base.h"

/// Scaled to its peak, or to the maximum that it is given.
class CInstDispWave : public CInstDispBase {
public:
    explicit CInstDispWave(const Placement& placement);

    void L2R_Trigger(int id, int in) override;
    void Refresh() override { L2R_Trigger(NewTriggerId(), kValues); }
    std::span<const float> GetValues() const override { return m_values; }

private:
    enum { kValues, kMax };

    FloatArray m_values;
};

/// The spectrum in decibels, from its weakest bin at the bottom to its strongest at the top.
class SpectrumDisplay : public CInstDispBase {
public:
    void L2R_Trigger(int id, int in) override;
    void Refresh() override { L2R_Trigger(NewTriggerId(), 0); }
    std::span<const float> GetValues() const override { return m_levels; }
    /// Of the strongest bin, in hertz.
    float GetPeakFrequency() const { return m_peakFrequency; }

protected:
    SpectrumDisplay(const Placement& placement, const PlotStyle& style, FloatArray firstSamples);

    float m_weakest = 0, m_strongest = 0; ///< decibels

private:
    /// Of as many samples as make a power of two.
    void Analyse(FloatArray samples);

    FloatArray m_levels;
    float m_peakFrequency = 0;
};

class CInstDispFFT : public SpectrumDisplay {
public:
    explicit CInstDispFFT(const Placement& placement);

private:
    void DrawGrid(const Plot& plot) const override { plot.DrawXGridLine(0.5f, {}); }
};

/// "FFT Display (logged)"
class CInstDispFFTLog2 : public SpectrumDisplay {
public:
    explicit CInstDispFFTLog2(const Placement& placement);

private:
    void DrawGrid(const Plot& plot) const override;
};

/// "Envelope", superseded: the first quarter of a graph.
class CInstDispEnvelope : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;

private:
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;

    FloatArray m_graph;
};
