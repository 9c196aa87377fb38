#pragma once

#include "platform/window/pointer.h"

#include <optional>

class CInst;
struct CMouseMsg;

/// A component's hold on the mouse, from a press to its release. The component's first input is its Mouse.
class Drag {
public:
    /// As a "curs" input gives it. Other numbers only hide.
    enum class Cursor { Show, HideAndHold, Hide };

    explicit Drag(CInst& owner) : m_owner(owner) {}

    bool IsUnderWay() const;

    enum class Step { None, Press, Move, Release };
    /// What the message means for the drag. A press takes the mouse, a release lets go of it, and all three are
    /// handled.
    Step Follow(CMouseMsg& message);
    /// For a component that leaves the schematic.
    void Cancel();

    // The pointer on the screen

    /// After the press. At the release it returns, if it is held to where it was pressed.
    void SetCursor(int mode);
    Cursor GetCursor() const { return m_cursor; }

    /// After the press, for a drag that goes on past the edge of the screen.
    void FreePointer();
    bool IsPastScreenEdge(const CMouseMsg& message) const;

private:
    void TakeMouse(const CMouseMsg& press);
    void LetGo();
    /// None without a window.
    std::optional<Point> OnScreen(const CMouseMsg& message) const;

    CInst& m_owner;
    std::optional<Point> m_press; ///< on the screen
    Cursor m_cursor = Cursor::Show;
    std::optional<HiddenPointer> m_hidden;
    std::shared_ptr<void> m_free;
};
