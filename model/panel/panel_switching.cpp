// Switching a module's box between its front panel, its properties and neither.

#include "model/module/module.h"
#include "model/panel/module_gui.h"
#include "model/wireless/matching.h"

namespace {

enum class Reach { AllModules, NotThoseWithOwnProperties };

/// Calls the components that have a row on the module's properties panel, however deep within it they lie.
void ForEachProperty(const CInstCustom& module, void (CInst::*call)(), Reach reach = Reach::AllModules)
{
    for (const auto& child : module.Insts()) {
        if (child->PropIsShown())
            (*child.*call)();
        if (const CInstCustom* inner = child->AsModule())
            if (reach == Reach::AllModules || !inner->Panels().GetGui(PanelKind::Properties))
                ForEachProperty(*inner, call, reach);
    }
}

} // namespace

void ModulePanels::PropCreateAll()
{
    ForEachProperty(m_module, &CInst::PropCreate);
}

void ModulePanels::PropWriteAll()
{
    ForEachProperty(m_module, &CInst::PropWrite);
}

void ModulePanels::OpenProperties()
{
    PropCreateAll();
    RelinkWireless(m_module.GetSynth(), kPropertiesChannel);
    PropWriteAll();
}

void ModulePanels::CloseProperties()
{
    ForEachProperty(m_module, &CInst::PropDestroy, Reach::NotThoseWithOwnProperties);
    RelinkWireless(m_module.GetSynth(), kPropertiesChannel);
}

void ModulePanels::ToggleEditPanel()
{
    m_module.Flags().propertiesPinned = false;
    if (Shows(PanelKind::Properties)) {
        CloseProperties();
        SwitchTo(m_frontPanel);
    } else if (CInstModStart* properties = GetGui(PanelKind::Properties)) {
        OpenProperties();
        SwitchTo(properties);
    }
}

void ModulePanels::ToggleFrontPanel()
{
    if (Shows(PanelKind::Properties))
        CloseProperties();
    m_frontPanel = Shows(PanelKind::Front) ? nullptr : GetGui(PanelKind::Front);
    SwitchTo(m_frontPanel);
}

void ModulePanels::SwitchTo(CInstModStart* target)
{
    m_current = target;
    UpdateShape();
}
