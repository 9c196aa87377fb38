#pragma once

#include "editor/window/pane.h"
#include "platform/threads/timer.h"

class CInst;
class CSymbol;
struct PinRef;

/// Also for the few kinds that have no name of their own.
std::string TitleOf(const CSymbol& symbol);

Tip TipFor(const CSymbol& symbol);
Tip TipFor(CInst& inst);
Tip TipFor(const PinRef& pin);

/// The plate that appears beside a pointer that rests.
class Tooltip {
public:
    explicit Tooltip(Window& window) : m_window(window) {}

    /// One that is shown gives way to the next at once, so that a row of pins can be read.
    void Offer(Tip tip, Point pointer);
    void Hide();
    void Paint(Graphics& graphics) const;

private:
    void Show();

    Window& m_window;
    Tip m_tip;
    Point m_pointer;
    Rect m_plate; ///< empty while it is hidden
    Timer m_delay{[this] { Show(); }};
};
