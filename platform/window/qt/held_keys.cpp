#include "platform/window/qt/held_keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

#include <xcb/xcb.h>

#include <X11/XKBlib.h> // last, for its many macros

#undef KeyPress // which the toolkit calls its event, too

namespace {

Display* GetDisplay()
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->display() : nullptr;
}

/// Has the X server say which keys are down whenever the window gets the keyboard: some go down or up while another
/// program has it, such as the desktop with a file dialog of its own.
void FollowKeyboard(const QWindow& window)
{
    Display* const display = GetDisplay();
    XWindowAttributes now;
    if (display && XGetWindowAttributes(display, window.winId(), &now))
        XSelectInput(display, window.winId(), now.your_event_mask | KeymapStateMask);
}

/// The list that completes a file's name opens and closes while that is typed, and hands each key on to the field.
QObject* FindTarget(QObject* receiver)
{
    const QWidget* const popup = QApplication::activePopupWidget();
    const QWidget* const field = popup ? popup->focusProxy() : nullptr;
    return field ? field->window()->windowHandle() : receiver;
}

} // namespace

HeldKeys::HeldKeys()
{
    // By default X11 sends a release before each repeat, which the toolkit only mostly tells from a real one: a held
    // note would stutter.
    if (Display* const display = GetDisplay())
        XkbSetDetectableAutoRepeat(display, True, nullptr);
    qApp->installNativeEventFilter(this);
    qApp->installEventFilter(this);
}

void HeldKeys::Mute()
{
    for (auto& [key, window] : s_windows)
        window = nullptr;
}

/// Each key event as it comes from the X server. The toolkit itself can't tell repeats: it drops the releases for a
/// window behind a dialog, and for a menu that has closed.
bool HeldKeys::nativeEventFilter(const QByteArray&, void* message, qintptr*)
{
    const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
    switch (key.response_type) {
    case XCB_KEY_PRESS:
        if (m_down.test(key.detail))
            m_repeats.emplace(key.time, key.detail);
        m_down.set(key.detail);
        break;
    case XCB_KEY_RELEASE:
        m_down.reset(key.detail);
        break;
    case XCB_KEYMAP_NOTIFY: // a bit for each key, and the type in place of the first eight
        for (size_t each = 8; each < m_down.size(); ++each)
            m_down[each] = static_cast<const quint8*>(message)[each / 8] >> each % 8 & 1;
    }
    return false;
}

bool HeldKeys::IsRepeat(const QKeyEvent& press)
{
    m_repeats.erase(m_repeats.begin(), m_repeats.lower_bound({press.timestamp(), 0}));
    return m_repeats.contains({press.timestamp(), press.nativeScanCode()});
}

bool HeldKeys::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() == QEvent::Show && receiver->isWindowType())
        FollowKeyboard(static_cast<const QWindow&>(*receiver));
    if (event->type() != QEvent::KeyPress || !receiver->isWindowType())
        return false; // a widget gets it from its window
    const auto& press = static_cast<const QKeyEvent&>(*event);
    QPointer<QObject>& window = s_windows[press.nativeScanCode()];
    if (IsRepeat(press))
        return window != FindTarget(receiver);
    if (press.key() == Qt::Key_Control || press.key() == Qt::Key_Alt)
        Mute(); // the letter of a note would be a command, such as Ctrl+Q
    window = FindTarget(receiver);
    return false;
}
