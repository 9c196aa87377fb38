#pragma once

#include "platform/window/window.h"

class EditorWnd;

/// What a tooltip says.
struct Tip {
    std::string title, text;
    bool operator==(const Tip&) const = default;
};

/// A part of the editor's window. All pixels are the window's.
class Pane {
public:
    explicit Pane(EditorWnd& editor) : m_editor(editor) {}
    virtual ~Pane() = default;

    const Rect& GetBounds() const { return m_bounds; }
    void SetBounds(const Rect& bounds) { m_bounds = bounds; }
    void Invalidate() const;

    virtual void Paint(Graphics& graphics) = 0;
    /// The pane in which a button went down gets all events until it is up. It also gets the first move beyond it.
    virtual void OnMouse(const MouseEvent& event) = 0;
    virtual Tip GetTip(Point pixel) { return {}; }

protected:
    EditorWnd& m_editor;

private:
    Rect m_bounds;
};
