#include "components/io/presets/parameter_array.h"

#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/scope.h"
#include "platform/text/text.h"

CInstPresetArray::CInstPresetArray(const Placement& placement) : ProgramParameter(placement, FloatArray()) {}

FloatArray CInstPresetArray::With(int entry, float value) const
{
    FloatArray entries = Entries();
    if (IsEntry(entry))
        entries[entry] = value;
    return entries;
}

// The host

void CInstPresetArray::SetParamValue(int parameter, float value)
{
    if (IsEntry(EntryOf(parameter)))
        ChangeForHost([&] { return With(EntryOf(parameter), value); });
}

std::string CInstPresetArray::GetParamName(int parameter)
{
    return parameter == kNone ? ReadText(kName) : ReadTextFor(parameter, kName) + Format("-%d", EntryOf(parameter) + 1);
}

int CInstPresetArray::GetParamIndex() const
{
    return GetFirstIndex() != kNone && IsEntry(m_index) ? GetFirstIndex() + m_index : kNone;
}

std::string CInstPresetArray::ReadTextFor(int parameter, int in)
{
    const ScopedValue current(m_index, EntryOf(parameter));
    Out(kIndexOut).SendTrigger(NewTriggerId());
    return ReadText(in);
}

// The schematic

void CInstPresetArray::SendValues(int id)
{
    TriggerOutputs(id, {kArrayOut, kValueOut});
}

void CInstPresetArray::L2R_Trigger(int id, int in)
{
    if (!(in == kIndex ? m_indexTrigger : m_trigger).Enter(id))
        return;
    const bool isChangeable = HasCurrentProgram() && GetEntryCount() > 0;
    if (in == kIndex) {
        UpdateCurrentIndex(id);
        Out(kIndexOut).SendTrigger(id);
    } else if (in == kCount && !GetSynth().IsPlayer()) { // the host has counted on them
        ResizeEntries(id);
    } else if (in == kValue && isChangeable) {
        ChangeEntry(id);
    } else if ((in == kArray || in == kReset) && isChangeable) {
        ChangeAll(id, in);
    } else if (in == kRecord) {
        SetRecording(id, In(kRecord).GetBoolean(id));
    }
}

void CInstPresetArray::UpdateCurrentIndex(int id)
{
    m_index = std::max(std::min(In(kIndex).GetInt(id), GetEntryCount() - 1), 0);
}

void CInstPresetArray::ResizeEntries(int id)
{
    SendBeforeChange(id);
    const int wanted = std::clamp(In(kCount).GetInt(id), 0, kMostEntries);
    const int count = Affordable(wanted, GetEntryCount(), m_stored.size() * sizeof(float));
    const float usual = ReadDefault();
    std::get<FloatArray>(m_value).resize(count, usual);
    for (PresetValue& stored : m_stored)
        std::get<FloatArray>(stored).resize(count, usual);
    SendValues(id);
    SendAfterChange(id);
}

void CInstPresetArray::ChangeEntry(int id)
{
    SendBeforeChange(id);
    const float value = In(kValue).GetFloat(id);
    FinishChange(id, With(m_index, value));
    ReportChange(id);
}

void CInstPresetArray::ChangeAll(int id, int in)
{
    SendBeforeChange(id);
    FloatArray entries;
    if (in == kArray) {
        const FloatArray* given = In(kArray).GetFloatArray(id);
        if (!given || given->empty())
            return;
        entries = *given;
    }
    entries.resize(GetEntryCount(), ReadDefault());
    FinishChange(id, std::move(entries));
    for (int entry = 0; entry < GetEntryCount(); ++entry) {
        const ScopedValue current(m_index, entry);
        ReportChange(id);
    }
}

void CInstPresetArray::Refresh()
{
    m_recording = In(kRecord).GetBoolean(NewTriggerId());
    UpdateCurrentIndex(NewTriggerId());
    SendValues(NewOwnId());
}

// The record

void CInstPresetArray::SaveExtra(ArchiveWriter& archive)
{
    const auto write = [&](const PresetValue& entries) {
        for (const float entry : std::get<FloatArray>(entries))
            archive.WriteFloat(entry);
    };
    archive.WriteI32(m_stored.size());
    archive.WriteI32(GetEntryCount());
    std::ranges::for_each(m_stored, write);
    archive.WriteBool(m_bLocked);
    write(m_value);
    archive.WriteI32(GetOrder());
}

void CInstPresetArray::LoadExtra(ArchiveReader& archive, int version)
{
    std::vector<PresetValue> stored(ReadProgramCount(archive));
    const int count = archive.ReadI32();
    if (count < 0 || count > kMostEntries)
        throw ArchiveError("A parameter array has an impossible number of entries.");
    const auto read = [&] {
        FloatArray entries(count);
        std::ranges::generate(entries, [&] { return archive.ReadFloat(); });
        return entries;
    };
    std::ranges::generate(stored, read);
    m_value = FloatArray(count);
    SetLoadedPrograms(std::move(stored));
    m_bLocked = archive.ReadBool();
    if (version >= kVersionWithCurrentValue)
        m_value = read();
    if (version >= kVersionWithOrder)
        SetOrder(archive.ReadI32());
}
