#include "model/panel/module_panels.h"

#include "model/module/module.h"
#include "model/panel/auto_wiring.h"
#include "platform/files/settings.h"

using State = AutoWiring::State;

ModulePanels::ModulePanels(CInstCustom& module) : m_module(module) {}

ModulePanels::~ModulePanels() = default;

// The GUIs

bool ModulePanels::Shows(PanelKind kind) const
{
    return m_current && m_current->GetPanelKind() == kind;
}

CInstModStart* ModulePanels::GetGui(PanelKind kind) const
{
    CInstModStart* first = nullptr;
    for (CInstModStart* gui : m_guis)
        if (gui->GetPanelKind() == kind && (!first || gui->GetIndexInParent() < first->GetIndexInParent()))
            first = gui;
    return first;
}

void ModulePanels::RegisterModStart(CInstModStart& gui)
{
    const PanelKind kind = gui.GetPanelKind();
    if (AutoWiring* wiring = GetWiring(kind); wiring && &wiring->Gui() != &gui)
        wiring->SetState(State::Suspended);

    m_guis.push_back(&gui);
    if (GetGui(kind) != &gui || (kind == PanelKind::Properties && m_current))
        return;
    if (kind == PanelKind::Front)
        m_frontPanel = &gui;
    m_current = &gui;
    m_module.RecalcSize(); // no more: by undo the panel comes back as it was, ahead of the links that shape it
}

void ModulePanels::RemoveModuleGui(CInstModStart& gui)
{
    std::erase(m_guis, &gui);
    const PanelKind kind = gui.GetPanelKind();
    if (const auto& wiring = WiringSlot(kind); wiring && &wiring->Gui() != &gui)
        if (wiring->GetState() == State::Suspended)
            EnableWiring(kind);

    if (m_current == &gui)
        m_current = nullptr;
    if (m_frontPanel == &gui)
        m_frontPanel = nullptr;
    else
        m_current = m_frontPanel;
    if (!Shows(PanelKind::Properties))
        ReturnHome();
    m_module.RecalcSize();
}

void ModulePanels::UpdateShape()
{
    if (m_current)
        m_current->ApplyEdgeAnchors();
    m_module.RecalcSize();
}

// The automatic wirings

AutoWiring* ModulePanels::GetWiring(PanelKind kind) const
{
    AutoWiring* wiring = m_wirings[static_cast<int>(kind)].get();
    return wiring && wiring->GetState() == State::On ? wiring : nullptr;
}

void ModulePanels::EnableWiring(PanelKind kind)
{
    if (GetGui(kind))
        return;
    auto& wiring = WiringSlot(kind);
    if (!wiring)
        wiring = std::make_unique<AutoWiring>(m_module, kind);
    wiring->SetState(State::On);
}

bool ModulePanels::CanToggleWiring(PanelKind kind) const
{
    return (GetWiring(kind) || !GetGui(kind)) && (!m_module.Flags().locked || GetAppSettings().advancedMode);
}

void ModulePanels::ToggleWiring(PanelKind kind)
{
    if (AutoWiring* wiring = GetWiring(kind))
        wiring->SetState(State::Off);
    else
        EnableWiring(kind);
    UpdateShape();
}

void ModulePanels::FollowModule()
{
    for (const auto& wiring : m_wirings)
        if (wiring)
            wiring->FollowModule();
}

CInst* ModulePanels::WiringInst(WiringPart part) const
{
    const AutoWiring* wiring = GetWiring(part < WiringPart::PropertiesGui ? PanelKind::Front : PanelKind::Properties);
    if (!wiring)
        return nullptr;
    switch (part) {
    case WiringPart::Gui:
    case WiringPart::PropertiesGui: return &wiring->Gui();
    case WiringPart::WirelessIn: return wiring->WirelessIn();
    case WiringPart::WirelessOut:
    case WiringPart::PropertiesOut: return &wiring->WirelessOut();
    }
    return nullptr;
}

std::optional<WiringPart> ModulePanels::PartOf(const CInst& inst) const
{
    using enum WiringPart;
    for (const WiringPart part : {Gui, WirelessIn, WirelessOut, PropertiesGui, PropertiesOut})
        if (WiringInst(part) == &inst)
            return part;
    return std::nullopt;
}
