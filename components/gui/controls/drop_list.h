#pragma once

#include "model/inst.h"

struct MenuItem;

/// "Drop List Control": opens a menu at a point of a view, and draws nothing itself.
///
/// In its list, "<<" and ">>" enclose the submenu of the item before them. Indexes count only the items that can be
/// chosen, the leaves.
class CInstGuiDropList : public CInst {
public:
    using CInst::CInst;
    bool RecordHolds(int in) const override { return in == kCheck; }

private:
    enum Input { kView, kX, kY, kList, kOpen, kCheck, kStyle };
    enum Output { kText, kIndex, kCount };

    struct Item {
        std::string text;
        int depth;
    };

    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    int R2L_GetInt(int id, int out) override;
    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return in != kOpen; }
    void Refresh() override;

    /// The index, as if it had been chosen.
    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override { return {std::to_string(m_selected)}; }
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void ParseList();
    bool IsHeader(size_t item) const;
    /// None without a link, or for what is no item.
    std::optional<int> ReadCheck() const;

    void ShowList();
    std::vector<MenuItem> BuildMenu();
    void OnMenuChoice(int leaf);
    void Choose(int leaf);

    int m_selected = 0;
    std::vector<Item> m_items;
    std::vector<size_t> m_leaves; ///< indexes of items
};
