#include "components/gui/properties/row_layout.h"

#include "model/module/module.h"
#include "model/panel/module_gui.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "platform/files/archive.h"

#include <cmath>

namespace {

// The first versions that have:
constexpr int kVersionWithAreas = 55;
constexpr int kVersionWithWirelessOrder = 58;
constexpr int kVersionWithCounts = 61;

constexpr size_t kShortestViewRecord = 16;

std::vector<CInstWirelessIn*> InputsOf(CInstCustom& row)
{
    return FindWirelessIns(row, kPropertiesChannel);
}

std::vector<CInstGuiObject*> ViewsOf(CInstCustom& row)
{
    InstList found;
    for (const CInstWirelessIn* input : InputsOf(row))
        input->Out(0).GetGuiInsts(row.NewTriggerId(), found);
    std::vector<CInstGuiObject*> views;
    for (CInst* inst : found)
        views.push_back(static_cast<CInstGuiObject*>(inst));
    return views;
}

} // namespace

RowLayout RowLayout::Of(CInstCustom& row)
{
    RowLayout layout;
    for (const CInstGuiObject* view : ViewsOf(row))
        layout.views.push_back({view->GetGuiArea().TopLeft(), view->Layout().GetBox(), view->GetArea().GetSize()});
    for (const CInstWirelessIn* input : InputsOf(row))
        layout.wirelessOrder.push_back(input->GetOrderIndex());
    return layout;
}

void RowLayout::ApplyTo(CInstCustom& row) const
{
    const auto targets = ViewsOf(row);
    for (size_t i = 0; i < std::min(views.size(), targets.size()); ++i) {
        CInstGuiObject& target = *targets[i];
        target.MoveViewBy(-target.GetGuiArea().TopLeft()); // in two steps, which leave no rounding
        target.MoveViewBy(views[i].position);
        target.SetBox(views[i].box);
        const RectF area = target.GetArea();
        const SizeF size = views[i].area == SizeF{} ? area.GetSize() : views[i].area;
        target.SetArea({area.x, area.y, size.width, size.height}, CInstGuiObject::Anchors::Recompute);
    }
    const auto inputs = InputsOf(row);
    for (size_t i = 0; i < std::min(wirelessOrder.size(), inputs.size()); ++i)
        inputs[i]->SetOrderIndex(wirelessOrder[i]);
}

void RowLayout::Save(ArchiveWriter& archive) const
{
    archive.WriteI32(views.size());
    for (const auto& [position, box, area] : views) {
        archive.WriteFloat(position.x);
        archive.WriteFloat(position.y);
        archive.WriteI32(box.width);
        archive.WriteI32(box.height);
        archive.WriteFloat(area.width);
        archive.WriteFloat(area.height);
    }
    archive.WriteI32(wirelessOrder.size());
    for (const int16_t position : wirelessOrder)
        archive.WriteI16(position);
}

RowLayout RowLayout::Load(ArchiveReader& archive, int version, int oldCount)
{
    const auto count = [&](size_t bytesEach) {
        return version >= kVersionWithCounts ? archive.ReadCount(bytesEach) : oldCount;
    };
    RowLayout layout;
    layout.views.resize(count(kShortestViewRecord));
    for (View& view : layout.views) {
        view = {{archive.ReadFloat(), archive.ReadFloat()}, {archive.ReadI32(), archive.ReadI32()}};
        if (version >= kVersionWithAreas)
            view.area = {archive.ReadFloat(), archive.ReadFloat()};
    }
    if (version >= kVersionWithWirelessOrder)
        layout.wirelessOrder.resize(count(sizeof(int16_t)));
    for (int16_t& position : layout.wirelessOrder)
        position = archive.ReadI16();
    return layout;
}

void PlaceBelowTheOthers(CInstCustom& row, CInstCustom& home)
{
    const auto own = InputsOf(row);
    float bottom = 0;
    for (const CInstWirelessIn* input : FindWirelessIns(home, kPropertiesChannel))
        if (std::ranges::count(own, input) == 0)
            bottom = std::max(bottom, input->GetDownstreamGuiBounds().Bottom());

    for (CInstGuiObject* view : ViewsOf(row))
        view->MoveViewBy({0, bottom});
    GrowPanelToItsRows(home);
}

void GrowPanelToItsRows(CInstCustom& home)
{
    CInstModStart* panel = home.Panels().GetGui(PanelKind::Properties);
    for (const CInstGuiObject* view : ViewsOf(home))
        if (panel && view->GetGuiArea().Bottom() > panel->GetArea().height)
            panel->SetSize({panel->GetArea().width, std::ceil(view->GetGuiArea().Bottom())});
}
