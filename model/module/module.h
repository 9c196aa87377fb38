#pragma once

#include "model/contents/contents.h"
#include "model/panel/module_panels.h"
#include "model/wiring/relay.h"

#include <functional>

class CInstAllIn;
class CInstAllOut;

struct ModuleFlags {
    bool propertiesPinned = false;
    bool leftOutOfExports = false;
    bool syncSuspended = false;
    bool locked = false;
};

/// A module: the component that holds a schematic of its own.
///
/// Each of its connectors is the outside of a port within, and whatever reaches one side comes out of the other. The
/// connectors stand in the order in which their ports lie on the grid, from top to bottom.
class CInstCustom : public CInstRelay {
public:
    static constexpr int kLargestSyncId = 32'767;
    /// So deep can modules lie within each other and still be walked on any stack.
    static constexpr int kDeepestNesting = 200;
    int Depth() const;

    explicit CInstCustom(const Placement& placement);
    ~CInstCustom() override;

    CInstCustom* AsModule() override { return this; }

    /// A component's row on a properties panel is a module without a parent. Null for any other module.
    CInst* GetRowOwner() const { return m_rowOwner; }
    void SetRowOwner(CInst& owner) { m_rowOwner = &owner; }
    /// The module that it is seen in: its parent, or that of its owner while the row is shown.
    CInstCustom* GetEnclosing() const;

    // What is inside

    CInstCustomContents& Contents() { return m_contents; }
    const std::vector<std::unique_ptr<CInst>>& Insts() const { return m_contents.Insts(); }

    /// Builds a component and adds it. Null when there is no such kind, or the module refuses it or is full.
    CInst* AddInst(Kind kind, Point at);
    /// Whether the kind is one of which a schematic has one at the most, and this one has it.
    bool RefusesSecond(Kind kind) const;

    /// Links two of its components and tells them. Null when the link can't be made.
    CLink* Connect(CInstOutput& start, CInstInput& end);

    /// This module and all within it, outer ones first.
    void ForEachModule(const std::function<void(CInstCustom&)>& visit);
    /// Depth first, and among the direct children only.
    CInst* FindInstByKind(Kind kind) const;
    CInst* FindChildByKind(Kind kind) const;
    /// All within it, and itself.
    int CountComponents();

    /// The last of its own preset managers, or else the first that a module within it has.
    CInst* GetPresetComponent() const;
    void UpdatePresetTable();
    /// The "To Parent Manager" components that look to this module for their manager.
    void CollectPresetInsts(InstList& found) const;

    /// What its "Tooltip Help" says; empty without one.
    std::string GetHelpText() const;

    // Its connectors

    const std::vector<CInstAllIn*>& InPorts() const { return m_allIns; }
    const std::vector<CInstAllOut*>& OutPorts() const { return m_allOuts; }

    /// Puts the connectors in order and in place, and makes the body tall enough for them.
    virtual void RecalcSize();

    /// What a plug-in's connectors must be, and what an instrument's.
    bool HasOnlyAudioMidiPins() const;
    bool HasInstrumentPins() const;

    // Its body, and the view of its schematic

    ModulePanels& Panels() { return m_panels; }
    const ModulePanels& Panels() const { return m_panels; }

    /// Its box, in grid squares from its position. A panel brings a size of its own.
    Rect GetBody() const;
    /// The connectors follow at the next RecalcSize.
    void SetBodySize(Size size);
    /// For a reference to it: the box at another position, without the pins.
    void DrawInPlaceOf(Graphics& graphics, float zoom, PointF at, CInstReference* reference);
    /// Its schematic, at its own zoom and scroll position.
    void DrawContents(Graphics& graphics, const ContentsLook& look);

    float GetZoom() const { return m_zoom; }
    void SetZoom(float zoom);
    PointF GetViewOrigin() const { return m_viewOrigin; }
    void SetViewOrigin(PointF origin);

    ModuleFlags& Flags() { return m_flags; }
    const ModuleFlags& Flags() const { return m_flags; }
    int GetRecordedVersion() const { return m_recordedVersion; }

    // Modules with the same id are copies that the editor keeps alike

    int GetSyncId() const { return m_syncId; }
    void SetSyncId(uint16_t id) { m_syncId = id; }
    bool IsSynced() const { return CountOtherCopies() > 0; }
    /// The modules that an edit of this one reaches: 0 without an id.
    int GetSyncCount() const;
    /// Its own and those of all within it.
    void ClearSyncIds();

    // As a component

    bool IsHighLevel() const override;
    void Draw(Graphics& graphics, float zoom) override;
    void DrawSymbol(Graphics& graphics, float zoom, Point at) override;
    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    bool IsClickArea(PointF at) override;
    void OnSchematicClick(CMouseMsg& message) override;
    std::optional<int> HitTestEdit(PointF at) override;

    void Register() override;
    void Unregister() override;
    void SaveBin(ArchiveWriter& archive) override;
    void LoadBin(ArchiveReader& archive, int version) override;
    /// What follows its contents in the record: its box, its panels and its flags.
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void OnPasted() override;
    void OnModuleLoaded() override;
    void OnSampleRateChange() override;

    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;
    void L2R_ReLinkAll(int id, int in) override;
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;

protected:
    CInstInput* InputBehind(int out) override;
    CInstOutput* OutputBehind(int in) override;

private:
    // A port brings its outside when it enters, and takes it along when it leaves.
    friend class CInstAllIn;
    friend class CInstAllOut;
    void AddModuleIn(CInstAllIn& port, std::unique_ptr<CInstInput> outside);
    void AddModuleOut(CInstAllOut& port, std::unique_ptr<CInstOutput> outside);
    std::unique_ptr<CInstInput> RemoveModuleIn(CInstAllIn& port);
    std::unique_ptr<CInstOutput> RemoveModuleOut(CInstAllOut& port);

    /// By index, since the call may add and remove children.
    void ForEachChild(void (CInst::*call)());
    int HeightForConnectors() const;
    int CountOtherCopies() const;

    std::vector<CInstAllIn*> m_allIns;
    std::vector<CInstAllOut*> m_allOuts;
    CInstCustomContents m_contents{*this};
    ModulePanels m_panels{*this};
    CInst* m_rowOwner = nullptr;

    static constexpr Size kPlainBox{6, 3};
    Size m_size = kPlainBox; ///< while it shows no panel
    float m_zoom;
    PointF m_viewOrigin;
    ModuleFlags m_flags;
    uint16_t m_syncId = 0;
    int m_recordedVersion;
};
