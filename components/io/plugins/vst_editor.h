#pragma once

#include "platform/threads/timer.h"
#include "platform/window/guest_window.h"

#include <optional>

class CVSTPlugin;

/// The window in which a plug-in shows its editor, and a picture of that for the schematic. It needs a display.
class CDlgVstGui {
public:
    enum class Purpose { Editing, SnapshotOnly };

    /// The plug-in must outlive it.
    CDlgVstGui(const CVSTPlugin& plugin, const std::string& title, std::function<void()> onSnapshot);
    ~CDlgVstGui();

    void Show(Purpose purpose);
    void Hide();
    bool IsOpenToUser() const { return m_purpose == Purpose::Editing && m_window.IsShown(); }
    /// Null until the editor has been shown for a moment.
    const Image& GetSnapshot() const { return m_snapshot; }

private:
    void FitWindow();
    void Idle();

    const CVSTPlugin& m_plugin;
    std::function<void()> m_onSnapshot;
    GuestWindow m_window;
    Size m_size{};
    std::optional<Purpose> m_purpose; ///< none while it is hidden
    int m_idles = 0;                  ///< since it was shown
    Image m_snapshot;
    Timer m_idleTimer{[this] { Idle(); }};
};
