#pragma once

#include "platform/drawing/colour.h"
#include "platform/window/input.h"
#include "platform/window/menu.h"

#include <memory>

class Graphics;
class Image;
class QWidget;

/// That of the menu bar, for whatever is to be of one piece with it.
inline constexpr Colour kWindowColour{0xFF16181C};

enum class Cursor { Arrow, Hand, Text, Cross, Resize, Grab };

/// What fills a window: it draws the picture and hears of the mouse and the keys.
class WindowContent {
public:
    /// Draws `area` into the back buffer; no pixel outside it changes. The window's size must be left alone meanwhile.
    virtual void OnPaint(Graphics& graphics, const Rect& area) = 0;

    virtual void OnMouse(const MouseEvent& event) {}
    virtual void OnKey(const KeyEvent& event) {}
    virtual void OnFocusGained() {}
    /// Only for a window that the user may resize.
    virtual void OnResize() {}
    /// The user wants the window closed.
    virtual bool CanClose() { return true; }

protected:
    ~WindowContent() = default;
};

/// A window on the desktop: a title, a menu bar, and below them one picture, to which all sizes and points refer.
///
/// The picture lives in a back buffer. Parts that are out of date are collected, and drawn when the event loop next
/// turns; the screen only ever gets copies. A window that loses the keyboard or is closed first lets go of the keys and
/// buttons that are down, so no note and no drag is left hanging. The mouse is never grabbed without a pressed button.
class Window {
public:
    /// Hidden until shown, but it can be drawn all the same.
    Window(WindowContent& content, Size size);
    ~Window();

    void Show();
    /// In the top left corner of another program's window, which is given by its X11 id. It has no full screen there.
    void ShowInside(uintptr_t parent);
    void Close();
    /// As by its button: the content may refuse.
    void AskToClose();

    void SetTitle(const std::string& title);
    void SetIcon(const Image& icon);
    void SetMenus(std::vector<Menu> menus);
    void SetCursor(Cursor cursor);

    /// A few words at the far end of the menu bar.
    void SetStatus(const std::string& text);

    Size GetSize() const;

    /// The picture becomes wider than asked where the menus need it. In full screen, this is the size to go back to.
    void SetSize(Size size);

    /// From now on the size is the user's to choose.
    void LetUserResize(Size smallest);
    /// The largest size at which the window, with its frame and menus, fits its screen.
    Size GetLargestSize() const;

    bool IsFullScreen() const;
    void SetFullScreen(bool fullScreen);

    Point ToScreen(Point point) const;

    /// May be called at any time, also while drawing.
    void Invalidate(const Rect& area);
    void Invalidate();

    /// Brings the screen up to date without turning the event loop: for long work that shows its progress.
    void PaintNow();

    /// The back buffer, up to date.
    const Image& GetPicture();

    /// For the widgets that open over the picture.
    QWidget& GetSurface();

private:
    class Frame;
    std::unique_ptr<Frame> m_frame;
};
