#pragma once

#include "platform/drawing/image.h"

#include <string>

class QWidget;

/// An empty window, which foreign code fills through its X11 id. When the user closes it, it only hides.
/// It needs a display.
class GuestWindow {
public:
    explicit GuestWindow(const std::string& title);
    ~GuestWindow();

    uintptr_t GetId() const;
    /// In pixels of the screen, to whose middle it moves.
    void SetSize(Size size);

    /// In front, but the keyboard stays where it is.
    void Show();
    void Hide();
    bool IsShown() const;

    /// What it shows.
    Image Grab() const;

private:
    std::unique_ptr<QWidget> m_widget;
};
