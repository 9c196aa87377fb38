#include "app/exe_view.h"

#include "app/exe_doc.h"

CEXEView::CEXEView(CEXEDoc& document, LoadingScreen loadingScreen)
    : CSchematicWnd(document.GetPanelSize()), m_document(document), m_loadingScreen(loadingScreen)
{
}

CSynth& CEXEView::Load()
{
    CSynth& synth = m_document.LoadModule(*this, [this](int position, int total) {
        ShowProgress(float(position) / total);
        return true;
    });
    Attach(synth);
    return synth;
}

void CEXEView::ShowProgress(float done)
{
    const Rect bar = LoadingScreen::GetBar(GetWindow().GetSize());
    if ((done - m_loadingScreen.done) * bar.width < 1) // or a file of many modules would mostly be painting
        return;
    m_loadingScreen.done = done;
    GetWindow().Invalidate(bar);
    GetWindow().PaintNow();
}

void CEXEView::OnPaint(Graphics& graphics, const Rect& area)
{
    if (IsAttached())
        CSchematicWnd::OnPaint(graphics, area);
    else
        m_loadingScreen.Draw(graphics, GetWindow().GetSize());
}
