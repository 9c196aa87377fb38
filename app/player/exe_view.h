#pragma once

#include "app/player/loading_screen.h"
#include "editor/player_wnd.h"

class CEXEDoc;

/// The schematic window of the application's document. Until that is loaded, it shows how far the load has come.
class CEXEView final : public CSchematicWnd {
public:
    /// The document must outlive its view.
    explicit CEXEView(CEXEDoc& document, LoadingScreen loadingScreen = {});

    /// Throws ArchiveError.
    CSynth& Load();

    void OnPaint(Graphics& graphics, const Rect& area) override;

private:
    void ShowProgress(float done);

    CEXEDoc& m_document;
    LoadingScreen m_loadingScreen;
    bool m_lacksPanel = false;
};
