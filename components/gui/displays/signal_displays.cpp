#include "components/gui/displays/signal_displays.h"

#include "components/dsp/maths/fft.h"
#include "components/gui/displays/graph_frame.h"
#include "model/editing/user_edit.h"
#include "model/synth.h"
#include "platform/text/text.h"

#include <bit>
#include <cmath>

namespace {

/// What a display shows before it is given anything.
FloatArray Sine(int cycles, int count, float amplitude = 1, float offset = 0)
{
    FloatArray samples(count);
    for (int i = 0; i < count; ++i)
        samples[i] = offset + amplitude * std::sin(2 * cycles * 3.14159 * i / count);
    return samples;
}

std::string FrequencyLabel(float hertz)
{
    return hertz < 1000 ? Format("%.0f", hertz) : Format("%.1fK", hertz / 1000);
}

} // namespace

// Wave Display

CInstDispWave::CInstDispWave(const Placement& placement) : CInstDispBase(placement), m_values(Sine(2, 512)) {}

void CInstDispWave::L2R_Trigger(int id, int)
{
    const FloatArray* values = In(kValues).GetFloatArray(id);
    if (!values)
        return;
    m_values = *values;

    float peak = 0;
    for (const float value : m_values)
        peak = std::isfinite(value) ? std::max(peak, std::abs(value)) : peak;
    if (In(kMax).IsLinked())
        peak = In(kMax).GetFloat(id);
    for (float& value : m_values)
        value = peak > 0 ? value / peak : 0;
    RedrawBody(*this);
}

// The two FFT Displays

SpectrumDisplay::SpectrumDisplay(const Placement& placement, const PlotStyle& style, FloatArray firstSamples)
    : CInstDispBase(placement, style)
{
    Analyse(std::move(firstSamples));
}

void SpectrumDisplay::L2R_Trigger(int id, int)
{
    if (const FloatArray* samples = In(0).GetFloatArray(id); samples && samples->size() >= 2) {
        Analyse(*samples);
        RedrawBody(*this);
    }
}

void SpectrumDisplay::Analyse(FloatArray samples)
{
    m_levels = std::move(samples);
    m_levels.resize(std::bit_floor(m_levels.size()));
    MagnitudeSpectrum(m_levels);
    m_levels.resize(m_levels.size() / 2);
    ToDecibels(m_levels);

    // A bin that holds nothing at all lies at the bottom with the weakest, and silence is a line there.
    FloatArray heard = m_levels;
    std::erase_if(heard, [](float level) { return !std::isfinite(level); });
    m_weakest = heard.empty() ? 0 : ArrayMin(heard);
    m_strongest = heard.empty() ? 0 : ArrayMax(heard);
    const float range = m_strongest - m_weakest;
    for (float& level : m_levels)
        level = !std::isfinite(level) ? 0 : range > 0 ? (level - m_weakest) / range : 1;
    m_peakFrequency = GetSynth().GetSampleRate() / 2 * ArrayArgMax(m_levels) / m_levels.size();
}

CInstDispFFT::CInstDispFFT(const Placement& placement)
    : SpectrumDisplay(placement, {.centred = false}, Sine(1, 2048, 0.5f, -0.5f))
{
}

CInstDispFFTLog2::CInstDispFFTLog2(const Placement& placement)
    : SpectrumDisplay(placement, {.logX = true, .centred = false, .bottomMargin = 1}, Sine(1, 512))
{
}

void CInstDispFFTLog2::DrawGrid(const Plot& plot) const
{
    const auto drawFrequency = [&](float hertz, Emphasis emphasis) {
        const float across = GraphFrame{.logX = true}.Across(2 * hertz / GetSynth().GetSampleRate());
        if (across <= 1)
            plot.DrawXGridLine(std::max(across, 0.0f), FrequencyLabel(hertz), emphasis);
    };
    for (int hertz = 55; hertz <= 14'080; hertz *= 2)
        drawFrequency(hertz, Emphasis::Plain);
    drawFrequency(GetPeakFrequency(), Emphasis::Highlighted);

    for (const float level : {0, -3, -12, -24, -36, -48, -60, -72, -84, -96, -108, -120})
        if (m_weakest < level && level < m_strongest)
            plot.DrawYGridLine((m_strongest - level) / (m_strongest - m_weakest), Format("%.0f", level));
    plot.DrawYGridLine(0, Format("%.2f", m_strongest));
    plot.DrawYGridLine(1, Format("%.2f", m_weakest));
}

// Envelope

void CInstDispEnvelope::L2R_Trigger(int id, int)
{
    if (const FloatArray* graph = In(0).GetGraph(id)) {
        m_graph.assign(graph->begin(), graph->begin() + graph->size() / 4);
        RedrawBody(*this);
    }
}

void CInstDispEnvelope::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    CInst::DrawBox(graphics, zoom, at);
    if (m_graph.empty())
        return;
    RectF plot{1, 1, 80, 6};
    plot.width -= plot.width / m_graph.size();
    DrawOldCurve(graphics, zoom, plot.Moved(at), m_graph);
}
