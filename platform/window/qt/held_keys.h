#pragma once

#include <QAbstractNativeEventFilter>
#include <QPointer>

#include <bitset>
#include <map>
#include <set>

/// A key that is held belongs to the window, the editor or the menu that got its first press. As it repeats, the letter
/// of a note would replace a text that is clicked, and the Enter that ends an editor would open the selected module.
///
/// While there is one of these, a window gets only the repeats of keys that went down there.
class HeldKeys : public QObject, QAbstractNativeEventFilter {
public:
    HeldKeys();

    /// Within a window, the keyboard passes on. No repeats of the keys that are down arrive from now on.
    static void Mute();

private:
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool IsRepeat(const QKeyEvent& press);

    std::bitset<256> m_down;
    std::set<std::pair<quint64, quint32>> m_repeats;              ///< by their time; a busy program gets to them later
    static inline std::map<quint32, QPointer<QObject>> s_windows; ///< with the latest first press of each key
};
