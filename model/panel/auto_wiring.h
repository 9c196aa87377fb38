#pragma once

#include "model/panel/module_gui.h"
#include "model/wireless/wireless_in.h"
#include "model/wireless/wireless_out.h"

/// Gives a module a panel without a Module GUI of the user's. Its parts don't appear in any schematic.
///
///     a front panel:        Wireless Input -> Module GUI -> Wireless Output
///     a properties panel:   Module Properties GUI -> Wireless Output "Properties"
///
/// So the panels of the modules within appear on it, and a front panel in turn appears on that of the module outside.
class AutoWiring {
public:
    /// Suspended: it has made way for a GUI of the user's, and returns when that goes.
    enum class State { Off, On, Suspended };

    /// Starts off.
    AutoWiring(CInstCustom& module, PanelKind kind);
    ~AutoWiring();

    State GetState() const { return m_state; }
    void SetState(State state);
    /// Its parts are live while it is on and the module is.
    void FollowModule();

    CInstModStart& Gui() const { return *m_gui; }
    /// Null for a properties panel.
    CInstWirelessIn* WirelessIn() const { return m_wirelessIn.get(); }
    CInstWirelessOut& WirelessOut() const { return *m_wirelessOut; }

    void SaveBin(ArchiveWriter& archive);
    void LoadBin(ArchiveReader& archive, int version);

private:
    InstList Parts() const;

    CInstCustom& m_module;
    std::unique_ptr<CInstModStart> m_gui;
    std::unique_ptr<CInstWirelessIn> m_wirelessIn;
    std::unique_ptr<CInstWirelessOut> m_wirelessOut;
    std::vector<std::unique_ptr<CLink>> m_links;
    State m_state = State::Off;
};
