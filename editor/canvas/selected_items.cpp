#include "editor/canvas/selected_items.h"

#include "editor/window/editor_wnd.h"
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
    const CInstCustomContents& contents = m_editor.Module().Contents();
    Selection selection;
    for (const auto& inst : m_insts)
        if (inst && contents.Holds(*inst.Get()))
            selection.insts.push_back(inst.Get());
    std::ranges::sort(selection.insts, {}, &CInst::GetIndexInParent);
    for (const auto& link : m_links)
        if (link && link->IsAttached() && contents.Holds(link->End().GetOwner()))
            selection.links.push_back(link.Get());
    return selection;
}

void SelectedItems::Set(const InstList& insts, const LinkList& links)
{
    m_insts.assign(insts.begin(), insts.end());
    m_links.assign(links.begin(), links.end());
    m_editor.Schematic().Invalidate();
}

void SelectedItems::SetAll()
{
    Set({});
    for (const auto& inst : m_editor.Module().Insts())
        m_insts.emplace_back(inst.get());
}

void SelectedItems::Toggle(CInst& inst)
{
    ToggleIn(m_insts, inst);
    m_editor.Schematic().Invalidate();
}

void SelectedItems::Toggle(CLink& link)
{
    ToggleIn(m_links, link);
    m_editor.Schematic().Invalidate();
}
