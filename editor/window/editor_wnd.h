#pragma once

#include "editor/canvas/panel_pane.h"
#include "editor/canvas/schematic_pane.h"
#include "editor/editing/schematic_modifier.h"
#include "editor/toolbox/toolbox.h"
#include "editor/window/command.h"
#include "editor/window/navigator.h"
#include "editor/window/tooltips.h"
#include "model/schematic_view.h"
#include "model/synth.h"

/// The module that opens with a component: itself, or the one that it refers to. Null for all others.
CInstCustom* ModuleBehind(CInst& inst);

/// The editor's window: the toolbox on the left, the navigator on top, a line of status below, and between them one
/// module, as a schematic or as its front panel. It hands the mouse and the keys to the pane that they concern.
class EditorWnd : public WindowContent, public SchematicView {
public:
    static constexpr Size kFirstSize{1280, 772}; ///< 800 with the menus
    /// The last two lay out a panel.
    enum class Face { Schematic, Panel, Layout, PropertiesLayout };

    /// The schematic must outlive the window, or its time in it.
    explicit EditorWnd(CSchematicModifier& modifier);
    ~EditorWnd();
    void Attach(CSchematicModifier& modifier);

    CSchematicModifier& Modifier() const { return *m_modifier; }
    CSynth& Synth() const { return m_modifier->GetSynth(); }
    CInstCustom& Module() const { return Synth().GetCurrentModule(); }
    SchematicPane& Schematic() { return m_schematic; }
    PanelPane& Panel() { return m_panel; }
    /// The one of the two that is shown.
    StagePane& Stage() { return m_face == Face::Schematic ? static_cast<StagePane&>(m_schematic) : m_panel; }
    Toolbox& Tools() { return m_toolbox; }
    virtual std::string GetDocumentName() const { return "Untitled"; }

    /// All that the user asks for goes through here. Whatever is being typed or dragged ends first, a Refusal is shown
    /// in the status line, and afterwards all is drawn anew.
    void Act(const std::function<void()>& act);

    /// Opens a module, and scrolls until at least one of the changed components is in sight.
    void Show(CInstCustom& module, const InstList& changed = {});
    /// A module or a reference. Throws Refusal.
    void Enter(CInst& inst);
    Face GetFace() const { return m_face; }
    bool IsLayingOut() const { return m_face >= Face::Layout; }
    void SetFace(Face face);

    /// The status line tells what can be done with the thing under the pointer. A warning stays until the next press.
    void Hint(std::string text);
    void Warn(std::string text) override;
    const std::string& GetWarning() const { return m_warning; }
    void SetSoundStatus(std::string text);
    void InvalidateStatusLine() { m_window.Invalidate(GetStatusLine()); }

    /// What was last copied here.
    struct Copy {
        Bytes clipping;
        std::vector<WeakRef<CInst>> originals;
    };
    Copy& Copied() { return m_copied; }

    void RedrawAll() override;
    void RedrawInst(const CInst& inst) override;
    void RedrawRect(const Rect& pixels) override;
    void PaintNow() override { m_window.PaintNow(); }
    Size GetSize() const override { return m_window.GetSize(); }
    Rect GetStage() const override { return m_face == Face::Schematic ? m_schematic.GetBounds() : m_panel.GetBounds(); }
    std::optional<RectF> ToWindow(const CInstCustom& module, const RectF& area) const override;
    std::optional<RectF> BodyToWindow(const CInst& inst, const RectF& area) const override;
    Point ToScreen(Point pixel) const override { return m_window.ToScreen(pixel); }
    Window& GetWindow() override { return m_window; }
    void ToggleFullScreen() override;
    /// The schematic may have changed.
    virtual void OnActed() {}
    std::shared_ptr<void> StartHandWork() override { return m_modifier->StartHandWork(); }
    void OnEditFinished(CInst& inst, const StringArray& before, std::shared_ptr<void> work) override;
    void OnChangedWithoutUndo() override;
    void UpdateNavigator() override;

    void OnPaint(Graphics& graphics, const Rect& area) override;
    void OnMouse(const MouseEvent& event) override;
    void OnKey(const KeyEvent& key) override;
    void OnResize() override;
    void OnFocusGained() override;

protected:
    /// All that have keys; the first that is enabled runs.
    virtual Commands GetKeyCommands();
    void EndGestures();

private:
    std::array<Pane*, 3> Panes() { return {&m_toolbox, &m_navigator, &Stage()}; }
    Rect GetStatusLine() const;
    void PaintStatusLine(Graphics& graphics);
    void RunKey(const KeyEvent& key);

    CSchematicModifier* m_modifier;
    Face m_face = Face::Schematic;
    std::string m_hint, m_warning, m_soundStatus;
    Copy m_copied;
    Pane* m_pressed = nullptr; ///< while a button is down
    Pane* m_hovered = nullptr;
    bool m_isPainting = false;

    Window m_window;
    Toolbox m_toolbox{*this};
    Navigator m_navigator{*this};
    SchematicPane m_schematic{*this};
    PanelPane m_panel{*this};
    Tooltip m_tooltip{m_window};
};
