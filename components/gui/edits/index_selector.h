#pragma once

#include "model/bases/option_selector.h"
#include "model/properties/property.h"

/// A list of options from a text, of which one is always selected. As a property it is a drop list.
class CInstIndexSelector : public WithProperty<CInstOptionSelector> {
public:
    explicit CInstIndexSelector(const Placement& placement);
    bool KeepsWhenUnlinked() const override { return false; }

private:
    enum Input { kList, kSort, kSet };
    enum Output { kIndex, kName };

    int R2L_GetInt(int id, int out) override;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void L2R_Trigger(int id, int in) override;
    void Refresh() override { FillOptions(); }

    /// The selection's index.
    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override { return {std::to_string(GetSelection())}; }
    void PropReadRow(int id) override;

    // Undo brings the options back in the order that they had, for Sort may have changed since. A file has only the
    // selection's index.
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void FillOptions() override;
    /// On loading, another that is refreshed before it may ask first.
    void FillOptionsOnce();
    void SelectAt(int option, Notify notify) override;
    void Deselect(int option) override {}
    int GetListRows() const override;
    void Draw(Graphics& graphics, float zoom) override;
    void OnSchematicClick(CMouseMsg& message) override;

    std::string JoinOptions() const;
    void SelectByName(const std::string& name);
    void SendSelection(int id);

    bool m_awaitsRefresh;
    std::string m_listText;
    OncePerId m_trigger;
};
