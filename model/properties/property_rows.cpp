#include "model/properties/property_rows.h"

#include "model/module/module.h"
#include "model/panel/module_gui.h"
#include "model/properties/prop_object.h"
#include "model/synth.h"
#include "model/wireless/matching.h"

#include <cmath>
#include <map>

namespace {

using Outs = std::vector<CInstWirelessOut*>;

struct Property {
    CPropObject* row;
    const Outs* panels; ///< that it reaches
};

/// Null for an output that doesn't belong to a properties panel.
CInstModStart* PanelOf(const CInstWirelessOut& out)
{
    CInstModStart* panel = out.GetParent()->Panels().GetGui(PanelKind::Properties);
    InstList outs;
    if (panel)
        panel->Out(0).GetWirelessOuts(out.NewTriggerId(), outs);
    return std::ranges::count(outs, &out) > 0 ? panel : nullptr;
}

bool IsInSight(CInstWirelessOut* out)
{
    const CInstModStart* panel = PanelOf(*out);
    return !panel || panel == out->GetParent()->Panels().Current();
}

void GrowToHold(CInstModStart& panel, const std::vector<RectF>& places)
{
    for (const RectF& place : places)
        if (place.Bottom() > panel.GetArea().height)
            panel.SetSize({panel.GetArea().width, std::ceil(place.Bottom())});
}

/// What the rows on each panel cover.
class TakenPlaces {
public:
    void Add(const Property& property)
    {
        for (CInstWirelessOut* panel : *property.panels)
            std::ranges::copy(property.row->GetLayout().GetPlaces(), std::back_inserter(m_places[panel]));
    }

    std::vector<RectF> Around(const Property& property) const
    {
        std::vector<RectF> places;
        for (CInstWirelessOut* panel : *property.panels)
            if (const auto found = m_places.find(panel); found != m_places.end())
                std::ranges::copy(found->second, std::back_inserter(places));
        return places;
    }

private:
    std::map<CInstWirelessOut*, std::vector<RectF>> m_places;
};

/// No two rows on a panel lie on each other afterwards, so a load finds nothing to move, whatever their order.
void Settle(std::vector<Property> properties)
{
    std::ranges::stable_partition(properties, [](const Property& each) { return !each.row->GetLayout().IsEmpty(); });
    TakenPlaces taken;
    for (const Property& property : properties) {
        if (property.panels->empty())
            continue;
        const bool isElsewhere = property.row->FindPlace(taken.Around(property));
        taken.Add(property);
        for (CInstWirelessOut* out : *property.panels)
            if (CInstModStart* panel = PanelOf(*out); panel && isElsewhere)
                GrowToHold(*panel, property.row->GetLayout().GetPlaces());
    }
}

} // namespace

void PropertyRows::Follow()
{
    const auto outs = FindWirelessOuts(m_synth, kPropertiesChannel);
    std::vector<Property> properties;
    for (CPropObject* row : m_properties.Members())
        if (const auto found = outs.find(row->GetOwner().GetParent()); found != outs.end())
            properties.push_back({row, &found->second});

    Settle(properties);
    for (const auto& [row, panels] : properties)
        std::ranges::any_of(*panels, IsInSight) ? row->CreateTarget() : row->DestroyTarget();
    RelinkWireless(m_synth, kPropertiesChannel);
    for (const auto& [row, panels] : properties)
        row->FillTarget();
}

void PropertyRows::Refill(const CInst& owner)
{
    m_properties.ForEach([&](CPropObject& row) {
        if (&row.GetOwner() == &owner)
            row.FillTarget();
    });
}

void PropertyRows::KeepLayouts()
{
    std::ranges::for_each(m_properties.Members(), &CPropObject::KeepLayout);
}
