#pragma once

#include "components/io/presets/program_parameter.h"

/// "VST Parameter Array": Floats that the schematic works through a current index, and the host sees one by one.
class CInstPresetArray : public ProgramParameter {
public:
    /// An exported plug-in counts its parameters in 16 bits.
    static constexpr int kMostEntries = 32'767;

    explicit CInstPresetArray(const Placement& placement);

    /// That lacks the current index.
    bool RecordHolds(int in) const override { return in != kIndex; }
    int GetEntryCount() const override { return Entries().size(); }

    void SetParamValue(int parameter, float value) override;
    float GetParamValue(int parameter) override { return GetEntry(EntryOf(parameter)); }
    std::string GetParamName(int parameter) override;
    std::string GetParamDisplay(int parameter) override { return ReadTextFor(parameter, kDisplay); }
    std::string GetParamLabel(int parameter) override { return ReadTextFor(parameter, kLabel); }
    bool IsStoredInPresets() override { return IsOnUnlessDenied(kStored); }
    bool IsAutomatable() override { return IsOnUnlessDenied(kAutomatable); }
    int GetParamIndex() const override;
    bool IsPresetArray() const override { return true; }

private:
    // clang-format off
    enum { kPreset, kCount, kIndex, kValue, kName, kDisplay, kLabel, kAutomatable, kStored, kDefault, kArray, kReset,
           kRecord };
    // clang-format on
    enum { kArrayOut, kValueOut, kIndexOut };

    PresetValue GetDefault() override { return FloatArray(GetEntryCount(), ReadDefault()); }
    void SendValues(int id) override;

    const FloatArray* R2L_GetFloatArray(int id, int out) override { return &Entries(); }
    float R2L_GetFloat(int id, int out) override { return out == kValueOut ? GetEntry(m_index) : 0; }
    int R2L_GetInt(int id, int out) override { return out == kIndexOut ? m_index : 0; }
    void L2R_Trigger(int id, int in) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void Refresh() override;

    const FloatArray& Entries() const { return std::get<FloatArray>(m_value); }
    bool IsEntry(int entry) const { return entry >= 0 && entry < GetEntryCount(); }
    float GetEntry(int entry) const { return IsEntry(entry) ? Entries()[entry] : 0; }
    int EntryOf(int parameter) const { return parameter - GetFirstIndex(); }
    /// The current array with one entry changed.
    FloatArray With(int entry, float value) const;

    float ReadDefault() { return In(kDefault).GetFloat(NewTriggerId()); }
    /// The schematic is shown that parameter's entry as the current one, and answers for it.
    std::string ReadTextFor(int parameter, int in);
    void UpdateCurrentIndex(int id);

    void ResizeEntries(int id);
    void ChangeEntry(int id);
    void ChangeAll(int id, int in);

    int m_index = 0;
    OncePerId m_indexTrigger;
};
