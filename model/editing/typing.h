#pragma once

#include "model/editing/user_edit.h"
#include "platform/widgets/in_place_editor.h"

/// A component's in-place editor while it is open. All that is typed into it is one UserEdit, and Tab goes on to the
/// next edit box of the module. The owner calls End when it leaves the schematic.
class Typing {
public:
    explicit Typing(CInst& owner) : m_owner(owner) {}

    bool IsOpen() const { return m_editor != nullptr; }
    /// One line, or with a page several. Does nothing while it is open.
    void Open(TextEdit edit, std::optional<TextPage> page = {});
    void End();
    /// For a text that came from elsewhere.
    void Show(const std::string& text);

private:
    /// Called at the first change and not at the opening, which may be a part of another edit.
    void BeginEdit();
    void StepOn(EditEnd how) const;

    CInst& m_owner;
    std::optional<UserEdit> m_edit;
    std::unique_ptr<InPlaceEditor> m_editor;
};

/// Where an editor lies over a field that covers these pixels: one pixel within.
Rect EditorArea(const RectF& pixels);

/// The pixels of a field, given in grid squares from a component's position; none while the body isn't in sight.
std::optional<RectF> FindInWindow(const CInst& inst, const RectF& field);
/// As much of those as the window shows: a body may be scrolled half away.
Rect OnStage(const CInst& inst, const Rect& pixels);
