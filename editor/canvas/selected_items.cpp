#include "editor/canvas/selected_items.h"

#include "editor/canvas/viewport.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"

namespace {

template <class T>
void ToggleIn(std::vector<WeakRef<T>>& items, T& item)
{
    if (std::erase(items, &item) == 0)
        items.emplace_back(&item);
}

} // namespace

void DrawOutlines(Graphics& graphics, const Viewport& viewport, const InstList& insts)
{
    const Graphics::SavedState saved(graphics);
    graphics.PrependTransform(Transform::Translation(viewport.Corner()));
    for (CInst* inst : insts)
        inst->DrawSymbol(graphics, viewport.zoom, inst->GetPos());
}

Selection SelectedItems::Get() const
{
    const auto isShown = [](const CInst& inst) {
        CInstCustom& shown = inst.GetSynth().GetCurrentModule();
        return inst.GetParent() == &shown && shown.Contents().Holds(inst);
    };
    Selection selection;
    for (const auto& inst : m_insts)
        if (inst && isShown(*inst.Get()))
            selection.insts.push_back(inst.Get());
    std::ranges::sort(selection.insts, {}, &CInst::GetIndexInParent);
    for (const auto& link : m_links)
        if (link && link->IsAttached() && isShown(link->End().GetOwner()))
            selection.links.push_back(link.Get());
    return selection;
}

void SelectedItems::Set(const InstList& insts, const LinkList& links)
{
    m_insts.assign(insts.begin(), insts.end());
    m_links.assign(links.begin(), links.end());
    m_changed();
}

void SelectedItems::SetAll(const CInstCustom& module)
{
    Set({});
    for (const auto& inst : module.Insts())
        m_insts.emplace_back(inst.get());
}

void SelectedItems::Toggle(CInst& inst)
{
    ToggleIn(m_insts, inst);
    m_changed();
}

void SelectedItems::Toggle(CLink& link)
{
    ToggleIn(m_links, link);
    m_changed();
}
