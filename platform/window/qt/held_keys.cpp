#include "platform/window/qt/held_keys.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QTimer>

#include <xcb/xcb.h>

#include <X11/XKBlib.h> // last, for its many macros

#undef KeyPress // which the toolkit calls its event, too

namespace {

Display* GetDisplay()
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->display() : nullptr;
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
    if (key.response_type == XCB_KEY_RELEASE)
        m_down.erase(key.detail);
    else if (key.response_type == XCB_KEY_PRESS && !m_down.insert(key.detail).second)
        m_repeats.emplace(key.time, key.detail);
    return false;
}

bool HeldKeys::IsRepeat(const QKeyEvent& press)
{
    m_repeats.erase(m_repeats.begin(), m_repeats.lower_bound({press.timestamp(), 0}));
    return m_repeats.contains({press.timestamp(), press.nativeScanCode()});
}

/// Some go up unseen, while another program has the keyboard.
void HeldKeys::ForgetReleasedKeys()
{
    char keys[32] = {}; // a bit for each
    if (Display* const display = GetDisplay())
        XQueryKeymap(display, keys);
    std::erase_if(m_down, [&](quint32 key) { return !(keys[key / 8] >> key % 8 & 1); });
}

bool HeldKeys::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() == QEvent::ApplicationActivate)
        QTimer::singleShot(0, this, &HeldKeys::ForgetReleasedKeys); // repeats may still be waiting
    if (event->type() != QEvent::KeyPress || !receiver->isWindowType())
        return false; // a widget gets it from its window
    const auto& press = static_cast<const QKeyEvent&>(*event);
    QPointer<QObject>& window = s_windows[press.nativeScanCode()];
    if (IsRepeat(press))
        return window != receiver;
    if (press.key() == Qt::Key_Control || press.key() == Qt::Key_Alt)
        Mute(); // the letter of a note would be a command, such as Ctrl+Q
    window = receiver;
    return false;
}
