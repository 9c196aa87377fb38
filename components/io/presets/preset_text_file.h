#pragma once

#include "model/inst.h"

struct PresetTable;

/// "Preset Text File": writes the programs of the parameters below it to a file, and reads them back by their names.
class CInstPresetSave : public CInst {
public:
    using CInst::CInst;

private:
    enum { kPath, kSave, kLoad, kCurrentOnly, kWithOrder, kNames };
    enum { kPresets, kNamesOut, kBefore, kAfter };

    std::string R2L_GetString(int id, CInstReference*, int out) override { return out == kNamesOut ? m_names : ""; }
    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; }

    void Save(const std::string& path);
    void Load(const std::string& path, int id);
    void Apply(const PresetTable& table, int id);
    bool IsOn(int in) { return In(in).GetBoolean(NewTriggerId()); }

    std::string m_names; ///< of the programs in the last table that was loaded
};
