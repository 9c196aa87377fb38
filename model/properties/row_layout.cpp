#include "model/properties/row_layout.h"

#include "model/module/module.h"
#include "model/panel/module_gui.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "platform/files/archive.h"

#include <cmath>
#include <functional>
#include <set>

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
    ApplyOrderTo(row);
}

void RowLayout::ApplyOrderTo(CInstCustom& row) const
{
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
    const auto length = [&] {
        const float read = archive.ReadFloat();
        return std::abs(read) <= PanelLayout::kLargestSide ? read : 0;
    };
    RowLayout layout;
    layout.views.resize(count(kShortestViewRecord));
    for (View& view : layout.views) {
        view = {{length(), length()}, {archive.ReadI32(), archive.ReadI32()}};
        if (version >= kVersionWithAreas)
            view.area = {length(), length()};
    }
    if (version >= kVersionWithWirelessOrder)
        layout.wirelessOrder.resize(count(sizeof(int16_t)));
    for (int16_t& position : layout.wirelessOrder)
        position = archive.ReadI16();
    return layout;
}

// Its place

bool RowLayout::IsComplete() const
{
    return !IsEmpty() && std::ranges::none_of(views, [](const View& view) { return view.area == SizeF{}; });
}

std::vector<RectF> RowLayout::GetPlaces() const
{
    std::vector<RectF> places;
    for (const View& view : views)
        places.push_back({view.position.x, view.position.y, view.area.width, view.area.height});
    return places;
}

bool RowLayout::MoveClearOf(const std::vector<RectF>& taken)
{
    constexpr float kGap = 0.5f;
    const auto places = GetPlaces();
    const auto collides = [&](float down, auto areInTheWay) {
        return std::ranges::any_of(places, [&](const RectF& place) {
            return std::ranges::any_of(taken, std::bind_front(areInTheWay, place.Moved({0, down})));
        });
    };
    // The user may have made two rows touch.
    const auto isCovered = [](const RectF& one, const RectF& other) {
        return one.Contains(other.Centre()) || other.Contains(one.Centre());
    };
    if (!collides(0, isCovered))
        return false;

    const float top = std::ranges::min(places, {}, &RectF::y).y;
    std::set<float> ways{kGap - top};
    for (const RectF& place : taken)
        ways.insert(place.Bottom() + kGap - top);
    const auto isFree = [&](float down) {
        return !collides(down, [](const RectF& one, const RectF& other) { return !one.Intersected(other).IsEmpty(); });
    };
    const float down = *std::ranges::find_if(ways, isFree); // at the latest below all others
    for (View& view : views)
        view.position.y += down;
    return true;
}
