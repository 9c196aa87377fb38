#include "model/panel/child_guis.h"

#include "catalogue/kinds.h"
#include "model/module/module.h"
#include "model/panel/module_gui.h"

namespace {

/// A module with a "To Child MGUIs" of its own sees to those within it.
void CollectChildViews(const CInstCustom& parent, std::vector<CInstOutput*>& views)
{
    for (const auto& child : parent.Insts()) {
        const CInstCustom* module = child->PropIsShown() ? child->PropGetDialog() : child->AsModule();
        if (!module)
            continue;
        if (const CInstModStart* gui = module->Panels().GetGui(PanelKind::Front))
            views.push_back(&gui->Out(0));
        if (!module->FindChildByKind(Kind::ToChildGuis))
            CollectChildViews(*module, views);
    }
}

} // namespace

std::vector<CInstOutput*> CInstViewChildren::ChildViews() const
{
    std::vector<CInstOutput*> views;
    CollectChildViews(*GetParent(), views);
    return views;
}

void CInstViewChildren::L2R_Draw(int id, const DrawRequest& request, int in)
{
    for (CInstOutput* view : ChildViews())
        view->Draw(id, request);
}

void CInstViewChildren::L2R_MouseEvent(int id, CMouseMsg& message, int in)
{
    const std::vector<CInstOutput*> views = ChildViews();
    std::for_each(views.rbegin(), views.rend(), [&](CInstOutput* view) { view->MouseEvent(id, message); });
}

bool CInstViewChildren::L2R_HitTest(int id, PointF point, int in)
{
    return std::ranges::any_of(ChildViews(), [&](CInstOutput* view) { return view->HitTest(id, point); });
}

void CInstViewChildren::L2R_GetGuiInsts(int id, InstList& found, int in)
{
    for (CInstOutput* view : ChildViews())
        view->GetGuiInsts(id, found);
}

CInstInput* CInstViewInParent::InputBehind(int out)
{
    for (const CInstCustom* outer = GetParent()->GetEnclosing(); outer; outer = outer->GetEnclosing())
        if (const CInstModStart* gui = outer->Panels().GetGui(PanelKind::Front))
            if (const CInst* children = gui->GetLinkedViewChildren())
                return &children->In(0);
    return nullptr;
}
