#include "components/dsp/memory/wave_array.h"

#include "platform/files/archive.h"
#include "platform/text/text.h"

namespace {

constexpr int kVersionWithChannels = 85;
constexpr int kVersionWithLengths = 88;

/// A copy. Only mono and stereo are turned into each other. Null, with a message, when there is no room for it.
std::unique_ptr<CMem> Converted(const CMem& wave, int channels)
{
    const std::span<const float> from = wave.Floats();
    const bool mixesDown = wave.Channels() == CMem::kStereo && channels == CMem::kMono;
    const bool doubles = wave.Channels() == CMem::kMono && channels == CMem::kStereo;
    const size_t count = mixesDown ? from.size() / 2 : doubles ? from.size() * 2 : from.size();

    std::unique_ptr<CMem> copy = CMem::TryToMake(count * sizeof(float), channels);
    for (size_t i = 0; copy && i < count; ++i)
        copy->Floats()[i] = mixesDown ? (from[2 * i] + from[2 * i + 1]) * 0.5f : from[doubles ? i / 2 : i];
    return copy;
}

} // namespace

// Edits

void WaveArray::L2R_Trigger(int id, int in)
{
    if (in == kResize) {
        Resize(id);
    } else if (in == kMono) {
        SetChannels(id, In(kMono).GetBoolean(id) ? CMem::kMono : CMem::kStereo);
    } else if (in == kDelete || in == kFill) {
        const int slot = In(kIndex).GetInt(id);
        if (slot < 0 || slot >= m_waves.Count())
            return;
        if (in == kDelete)
            Put(id, slot, {});
        else if (Filling filling = ReadSource(id, m_channels); filling.wave)
            Put(id, slot, std::move(filling));
    }
}

void WaveArray::Resize(int id)
{
    const int count = std::max(0, In(kCount).GetInt(id));
    if (count == m_waves.Count() || !MemList::Allows(count))
        return;
    const MemList removed = m_waves.Resize(count);
    m_rates.resize(count);
    m_lengths.resize(count);
    TriggerArrays(NewTriggerId(), id);
}

void WaveArray::Put(int id, size_t slot, Filling filling)
{
    const int arrayId = filling.wave ? id : NewTriggerId();
    m_rates[slot] = filling.sampleRate;
    m_lengths[slot] = CountFrames(filling.wave.get());
    const std::unique_ptr<CMem> before = m_waves.Replace(slot, std::move(filling.wave));
    TriggerArrays(arrayId, id);
}

void WaveArray::SetChannels(int id, int channels)
{
    if (m_channels != (channels == CMem::kMono ? CMem::kStereo : CMem::kMono))
        return;
    MemList waves;
    for (const CMem* wave : m_waves.Array()) {
        waves.Add(wave ? Converted(*wave, channels) : nullptr);
        if (wave && !waves.Array().back())
            return;
    }
    std::swap(m_waves, waves);
    m_channels = channels;
    TriggerOutputs(id, {kWaves, ChannelsOutput()});
}

void WaveArray::TriggerArrays(int arrayId, int id)
{
    for (int out = kWaves; out <= LengthsOutput(); ++out)
        Out(out).DelayTrigger();
    Out(kWaves).SendTrigger(arrayId);
    for (int out = kWaves + 1; out <= LengthsOutput(); ++out)
        Out(out).SendTrigger(id);
}

// Answers

int WaveArray::CountFrames(const CMem* wave) const
{
    return wave && m_channels > 0 ? wave->Floats().size() / m_channels : 0;
}

const IntArray* WaveArray::R2L_GetIntArray(int, int out)
{
    if (out == LengthsOutput())
        return &m_lengths;
    return out == kRates ? &m_rates : nullptr;
}

std::string WaveArray::R2L_GetString(int, CInstReference*, int)
{
    if (m_waves.Count() == 0)
        return "Empty wave array";
    std::string text =
        Format("%d Waves\r\nindex\tbytes\tsamples\tchannels%s\r\n", m_waves.Count(), KeepsRates() ? "\trate" : "");
    for (int slot = 0; slot < m_waves.Count(); ++slot) {
        const CMem* wave = m_waves[slot];
        text += Format("%d\t\t", slot);
        text += wave ? Format("%d\t%d\t%d", wave->Size(), CountFrames(wave), m_channels) : "<empty>";
        text += wave && KeepsRates() ? Format("\t%d\r\n", m_rates[slot]) : "\r\n";
    }
    return text;
}

// The record

void WaveArray::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_channels);
    archive.WriteI32(m_waves.Count());
    for (int slot = 0; slot < m_waves.Count(); ++slot) {
        SaveMem(archive, Counted::InFloats, m_waves[slot]);
        if (KeepsRates())
            archive.WriteI32(m_rates[slot]);
        archive.WriteI32(m_lengths[slot]);
    }
}

void WaveArray::LoadExtra(ArchiveReader& archive, int version)
{
    const MemList before = std::exchange(m_waves, {});
    m_rates.clear();
    m_lengths.clear();
    if (version >= kVersionWithChannels)
        m_channels = archive.ReadI32();

    const bool hasLengths = version >= kVersionWithLengths;
    for (int count = archive.ReadCount(sizeof(int32_t)); count > 0; --count) {
        std::unique_ptr<CMem> wave = LoadMem(archive, Counted::InFloats, m_channels);
        const int rate = hasLengths && KeepsRates() ? archive.ReadI32() : 0;
        m_lengths.push_back(hasLengths ? archive.ReadI32() : CountFrames(wave.get()));
        m_rates.push_back(rate);
        m_waves.Add(std::move(wave));
    }
    Refresh();
}

WaveArray::Filling CInstMemArraySetAt::ReadSource(int, int channels)
{
    const CMem* wave = In(kSource).GetMem(NewTriggerId());
    return {wave ? Converted(*wave, channels) : nullptr};
}
