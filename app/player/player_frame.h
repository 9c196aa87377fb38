#pragma once

#include "app/player/exe_view.h"
#include "platform/threads/timer.h"

/// The application's window: the view, with a title, menus and the processor's load around it.
class CMainFrame {
public:
    /// Opens with the loading screen. The document must outlive it.
    CMainFrame(CEXEDoc& document, LoadingScreen loadingScreen);

    /// Loads the document and shows its panel. Throws ArchiveError.
    void Load();

private:
    void ShowStatus();

    CEXEDoc& m_document;
    CEXEView m_view;
    CSynth* m_synth = nullptr;
    HiddenDevices* m_devices = nullptr;
    Timer m_statusTimer{[this] { ShowStatus(); }};
};
