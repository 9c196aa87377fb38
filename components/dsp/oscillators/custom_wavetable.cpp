#include "components/dsp/oscillators/custom_wavetable.h"

#include "components/dsp/code_text.h"
#include "components/dsp/maths/fft.h"
#include "components/dsp/oscillators/table_steps.h"

#include <bit>
#include <cmath>
#include <complex>
#include <numbers>

namespace {

constexpr size_t kMostPoints = 16'384;

/// Each row is the one before it with one more harmonic.
void WriteRows(const FloatArray& cycle, bool keepDc, std::span<float> table)
{
    const size_t length = cycle.size();
    std::vector<double> real(cycle.begin(), cycle.end()), imaginary(length);
    ComplexFFT(FftDirection::Forward, real, imaginary);

    std::vector<std::complex<double>> circle(length);
    for (size_t n = 0; n < length; ++n)
        circle[n] = std::polar(2.0, 2 * std::numbers::pi * n / length); // twice, for the mirrored bin

    std::vector<double> row(length, keepDc ? real[0] : 0);
    std::ranges::copy(row, table.begin());
    for (size_t harmonic = 1; harmonic < length / 2; ++harmonic) {
        const double x = real[harmonic], y = imaginary[harmonic];
        for (size_t n = 0; n < length; ++n) {
            const std::complex<double> turn = circle[harmonic * n & (length - 1)];
            table[harmonic * length + n] = row[n] += x * turn.real() - y * turn.imag();
        }
    }
}

constexpr const char* kRead = R"(
    {declarations}
    {load phase}
    push eax; push ebx;
    {load block} cmp eax,0; jz end;
        mov ebx,eax;

        movaps xmm0,in0; rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;  // the harmonics that fit
        {round to row}

        {advance phase}
        addps xmm0,in1; mulps xmm0,mult;
        movaps out0,xmm0;                                                   // the position in the row waits here
        {neighbours}
        {fractions}
        {interpolate}
    end:
    pop ebx; pop eax;
)";

} // namespace

// Wave Table

FloatArray CInstTableCustomUser::ReadCycle(int id)
{
    const FloatArray* points = In(kPoints).GetFloatArray(id);
    if (!points)
        points = In(kPoints).GetGraph(id);
    if (!points || points->size() < 2)
        return {};
    return {points->begin(), points->begin() + std::bit_floor(std::min(points->size(), kMostPoints))};
}

void CInstTableCustomUser::L2R_Trigger(int id, int in)
{
    if (in == kPoints)
        return;
    m_cycle = ReadCycle(id);
    m_keepsDc = In(kKeepDc).GetBoolean(id);
    MakeTable(id);
    Out(kDone).SendTrigger(id);
}

void CInstTableCustomUser::MakeTable(int id)
{
    const size_t floats = m_cycle.size() / 2 * m_cycle.size();
    if (floats == (GetMem() ? GetMem()->Floats().size() : 0)) {
        if (GetMem()) // in place: the readers go on, and hear the new shape
            WriteRows(m_cycle, m_keepsDc, GetMem()->Floats());
    } else if (floats == 0) {
        Replace(nullptr, id);
    } else if (std::unique_ptr<CMem> table = CMem::TryToMake(floats * sizeof(float), CMem::kMono)) {
        WriteRows(m_cycle, m_keepsDc, table->Floats());
        Replace(std::move(table), id);
    }
}

void CInstTableCustomUser::SaveExtra(ArchiveWriter& archive)
{
    if (!IsFor(RecordContext::Purpose::Undo, archive))
        return;
    archive.WriteBool(m_keepsDc);
    m_record.Store(archive, m_cycle);
}

void CInstTableCustomUser::LoadExtra(ArchiveReader& archive, int)
{
    if (!IsFor(RecordContext::Purpose::Undo, archive))
        return;
    m_keepsDc = archive.ReadBool();
    m_record.Restore(archive, m_cycle);
    MakeTable(NewTriggerId());
}

// Wave Table Read

int CInstTableReadUser::RowLengthOf(const CMem& mem) const
{
    return std::max(kShortestRow, 2 * static_cast<int>(std::sqrt(mem.Floats().size() / 2.0)));
}

std::string CInstTableReadUser::Text() const
{
    const TableShape table{"ebx", static_cast<int>(std::bit_floor<unsigned>(GetRowLength())), GetRowLength() / 2 - 1};
    return FillTableSteps(Fill(kRead, {{"load phase", LoadPhase("in3")}, {"advance phase", AdvancePhase("h")}}), table,
                          "fld half[0]; fadd;");
}
