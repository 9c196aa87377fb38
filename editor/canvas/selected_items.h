#pragma once

#include "editor/editing/sync.h"

struct Viewport;

/// As selected components have them.
void DrawOutlines(Graphics& graphics, const Viewport& viewport, const InstList& insts);

/// The components and links that the user has picked. Those that leave the module that is shown drop out by themselves.
class SelectedItems {
public:
    explicit SelectedItems(std::function<void()> changed) : m_changed(std::move(changed)) {}

    /// The components come in their module's order.
    Selection Get() const;
    bool Has(const CInst& inst) const { return std::ranges::count(m_insts, &inst, &WeakRef<CInst>::Get) > 0; }
    bool Has(const CLink& link) const { return std::ranges::count(m_links, &link, &WeakRef<CLink>::Get) > 0; }

    void Set(const InstList& insts, const LinkList& links = {});
    void SetAll(const CInstCustom& module);
    void Toggle(CInst& inst);
    void Toggle(CLink& link);

private:
    std::function<void()> m_changed;
    std::vector<WeakRef<CInst>> m_insts;
    std::vector<WeakRef<CLink>> m_links;
};
