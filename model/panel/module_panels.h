#pragma once

#include "model/inst.h"

class AutoWiring;
class CInstModStart;

/// A module has a face for playing, and may have a second one for its settings.
enum class PanelKind { Front, Properties };

/// The parts of a module's automatic wirings. In this order they follow its children, where a path must name one.
enum class WiringPart { Gui, WirelessIn, WirelessOut, PropertiesGui, PropertiesOut };

/// A module's panels: the GUIs that it has, the one that its box shows, and the wirings that stand in for missing ones.
class ModulePanels {
public:
    explicit ModulePanels(CInstCustom& module);
    ~ModulePanels();

    // The GUIs

    /// The one that the box shows; null for a plain box.
    CInstModStart* Current() const { return m_current; }
    bool Shows(PanelKind kind) const;
    /// The first of its kind, or null.
    CInstModStart* GetGui(PanelKind kind) const;

    /// The first of its kind is shown at once, unless it is for properties and the box has a panel already.
    void RegisterModStart(CInstModStart& gui);
    void RemoveModuleGui(CInstModStart& gui);

    // Switching. The box glides to its new size.

    /// Shows the properties, or what the box showed before them.
    void ToggleEditPanel();
    /// Shows the front panel, or a plain box.
    void ToggleFrontPanel();

    /// Where the module stands while its properties are closed. To open within the window, they may have moved it.
    Point GetHome() const;
    void SetHome(Point at);
    void ReturnHome();

    /// While the front panel is being laid out, its controls are picked up instead of worked.
    bool IsBeingEdited() const { return m_beingEdited; }
    void SetBeingEdited(bool edited) { m_beingEdited = edited; }

    // The automatic wirings

    /// Null unless it is on.
    AutoWiring* GetWiring(PanelKind kind) const;
    /// Does nothing where the user has placed a GUI of the kind.
    void EnableWiring(PanelKind kind);
    bool CanToggleWiring(PanelKind kind) const;
    void ToggleWiring(PanelKind kind);
    /// The module has become live, or stopped being so.
    void FollowModule();

    /// Null unless its wiring is on.
    CInst* WiringInst(WiringPart part) const;
    std::optional<WiringPart> PartOf(const CInst& inst) const;

    // Their part of the module's record: before its flags, and after them

    void SaveGuis(ArchiveWriter& archive) const;
    void LoadGuis(ArchiveReader& archive, int version);
    void SaveShift(ArchiveWriter& archive) const;
    void LoadShift(ArchiveReader& archive, int version);

private:
    std::unique_ptr<AutoWiring>& WiringSlot(PanelKind kind) { return m_wirings[static_cast<int>(kind)]; }
    void LoadOldArea(ArchiveReader& archive);
    void LoadWiring(PanelKind kind, ArchiveReader& archive, int version);

    void SwitchTo(CInstModStart* target);
    void ShiftIntoWindow();
    void ShiftBack(int most);
    /// Fits the panel to the box, and the connectors too.
    void UpdateShape();

    CInstCustom& m_module;
    std::vector<CInstModStart*> m_guis; ///< in the order of their coming
    CInstModStart* m_current = nullptr;
    CInstModStart* m_frontPanel = nullptr; ///< what the box returns to when the properties close
    std::unique_ptr<AutoWiring> m_wirings[2];
    Point m_shift; ///< how far the module moved left and up, to keep its properties in the window
    bool m_beingEdited = false;
};
