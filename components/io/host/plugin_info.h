/// What a schematic says of itself as a plug-in, and asks about its place.
#pragma once

#include "components/data/triggers/after_load.h"
#include "components/io/host/studio_help.h"

/// VST Plugin Info: what the export proposes. An input without a link leaves that to the export.
class CInstVSTPluginInfo final : public CInst {
public:
    using CInst::CInst;

    bool IsTypeLinked() const { return In(kType).IsLinked(); }
    bool IsEffect() const { return In(kType).GetInt(NewTriggerId()) == 0; }
    std::string GetPluginName() const { return GetText(kName); }
    std::string GetVendorName() const { return GetText(kVendor); }
    std::string GetVersionNumber() const;
    std::string GetTargetFolder() const { return GetText(kFolder); }
    std::string GetPluginId() const { return GetText(kId); }

private:
    enum Input { kType, kName, kVendor, kVersion, kFolder, kId };

    std::string GetText(Input in) const { return In(in).GetString(NewTriggerId()); }
};

class CInstVSTDelayCompensation final : public HelpsInStudio<CInst> {
public:
    using HelpsInStudio::HelpsInStudio;

    void L2R_Trigger(int id, int in) override { CurrentHost().OnLatencyChange(In(0).GetInt(id)); }
    void Refresh() override { L2R_Trigger(NewTriggerId(), 0); }
};

class CInstPluginFolder final : public SpeaksAfterLoad {
public:
    using SpeaksAfterLoad::SpeaksAfterLoad;

    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
};

/// Internal Controller: a named value that the studio can route to its own controls.
class CInstDPController final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    void Refresh() override;
    void Unregister() override { TellHost(m_name, {}); }
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    enum Input { kName, kValue };

    void Rename(int id);
    void TellHost(const std::string& oldName, const std::string& newName);

    std::string m_name;
    float m_value = 0;
    int m_index = -1; ///< the host's
};
