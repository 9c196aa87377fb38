/// The parameters that hold one value.
#pragma once

#include "components/io/presets/program_parameter.h"

/// "VST Parameter": a Float that programs store and a host automates.
class CInstPreset : public ProgramParameter {
public:
    explicit CInstPreset(const Placement& placement) : ProgramParameter(placement, 0.0f) {}

    void SetParamValue(int parameter, float value) override;
    float GetParamValue(int parameter) override { return std::get<float>(m_value); }
    std::string GetParamName(int parameter) override { return ReadText(kName); }
    std::string GetParamDisplay(int parameter) override { return ReadText(kDisplay); }
    std::string GetParamLabel(int parameter) override { return ReadText(kLabel); }
    bool IsStoredInPresets() override { return IsOnUnlessDenied(kStored); }
    bool IsAutomatable() override { return IsOnUnlessDenied(kAutomatable); }

private:
    enum { kPreset, kValue, kName, kDisplay, kLabel, kAutomatable, kStored, kDefault, kRecord };

    PresetValue GetDefault() override { return In(kDefault).GetFloat(NewTriggerId()); }
    float R2L_GetFloat(int id, int out) override { return HasCurrentProgram() ? std::get<float>(m_value) : 0; }
    void L2R_Trigger(int id, int in) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void Refresh() override;

    bool m_recordFlagUnknown = false; ///< old records don't have it
};

/// "VST Preset String": a text that programs store. The host never sees it.
class CInstPresetString : public ProgramParameter {
public:
    explicit CInstPresetString(const Placement& placement) : ProgramParameter(placement, std::string()) {}

    std::string GetParamName(int parameter) override { return ReadText(kName); }
    bool IsStoredInPresets() override { return true; }
    bool IsStringParam() const override { return true; }

private:
    enum { kPreset, kValue, kName, kDefault };

    PresetValue GetDefault() override { return ReadText(kDefault); }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void L2R_Trigger(int id, int in) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
};
