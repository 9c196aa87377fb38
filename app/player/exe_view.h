#pragma once

#include "app/player/loading_screen.h"
#include "editor/player_wnd.h"
#include "engine/devices/hidden_devices.h"

class CEXEDoc;

/// The schematic window of the application's document. Until that is loaded, it shows how far the load has come.
class CEXEView final : public CSchematicWnd {
public:
    /// The document must outlive its view.
    explicit CEXEView(CEXEDoc& document, LoadingScreen loadingScreen = {});

    /// Throws ArchiveError.
    CSynth& Load();
    /// From now on it is heard and played.
    HiddenDevices& ConnectDevices();
    /// They come and go.
    void LookForDevices();

    void OnPaint(Graphics& graphics, const Rect& area) override;
    bool CanClose() override;

private:
    void RunKeyCommand(const KeyEvent& key) override;
    void ShowProgress(float done);

    CEXEDoc& m_document;
    LoadingScreen m_loadingScreen;
    bool m_lacksPanel = false;
    std::optional<HiddenDevices> m_devices;
};
