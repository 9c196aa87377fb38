#include "app/player/exe_view.h"

#include "app/player/exe_doc.h"
#include "app/saving.h"
#include "engine/devices/devices.h"
#include "model/module/module.h"
#include "platform/drawing/graphics.h"

namespace {

void SayThatThereIsNoPanel(Graphics& graphics, Size window)
{
    constexpr Colour kLettering{0xFFA9AFBA};
    graphics.Clear(kWindowColour);
    graphics.DrawString("This module has no front panel.", {.size = 12}, kLettering,
                        ToRectF({0, 0, window.width, window.height}), kCentredText);
}

} // namespace

CEXEView::CEXEView(CEXEDoc& document, LoadingScreen loadingScreen)
    : CSchematicWnd(document.GetPanelSize()), m_document(document), m_loadingScreen(loadingScreen)
{
}

CSynth& CEXEView::Load()
{
    CSynth& synth = m_document.LoadModule([this](int position, int total) {
        ShowProgress(float(position) / total);
        return true;
    });
    m_lacksPanel = !synth.Root().Panels().Current();
    Attach(synth);
    m_document.Start();
    return synth;
}

HiddenDevices& CEXEView::ConnectDevices()
{
    CSynth& synth = m_document.GetSynth();
    FollowDevices(synth);
    m_devices.emplace(synth);
    if (m_devices->FollowPorts())
        synth.Compile();
    SelectFirstAudioDevice(synth.Root());
    return *m_devices;
}

void CEXEView::LookForDevices()
{
    if (FollowDevices(m_document.GetSynth()))
        m_devices->FollowPorts();
}

bool CEXEView::CanClose()
{
    const auto save = [this] {
        const Replacing answer = MayReplace(GetWindow(), m_document.GetFile(), "Keep It");
        return answer == Replacing::Otherwise || (answer == Replacing::Yes && m_document.Save());
    };
    return !m_document.HasChanges() || MayDiscard(GetWindow(), m_document.GetTitle(), save);
}

void CEXEView::RunKeyCommand(const KeyEvent& key)
{
    const bool isControl = key.modifiers == Modifiers{.control = true};
    if (isControl && key.virtualKey == 'Q')
        GetWindow().AskToClose();
    else if (isControl && key.virtualKey == 'K' && m_devices)
        m_devices->TogglePcKeyboard();
    else
        CSchematicWnd::RunKeyCommand(key);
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
    if (!IsAttached())
        m_loadingScreen.Draw(graphics, GetWindow().GetSize());
    else if (m_lacksPanel)
        SayThatThereIsNoPanel(graphics, GetWindow().GetSize());
    else
        CSchematicWnd::OnPaint(graphics, area);
}
