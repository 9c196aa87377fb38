#include "app/main_frame.h"

#include "app/exe_doc.h"
#include "app/logo.h"
#include "app/menus.h"
#include "engine/devices/devices.h"
#include "engine/streams/stream_engine.h"
#include "platform/text/text.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kStatusPeriod = 500ms;

/// What it costs, or why there is none.
std::string DescribeSound(CSynth& synth)
{
    const StreamEngine& engine = StreamsOf(synth);
    if (const float percent = engine.GetCpuLoad(); percent != CpuLoad::kUnknown)
        return Format("CPU %.1f %%", percent);
    return HasAudioOutput(synth) && !engine.GetRunningOutput() ? "Audio is off" : "";
}

} // namespace

CMainFrame::CMainFrame(CEXEDoc& document, LoadingScreen loadingScreen)
    : m_document(document), m_view(document, loadingScreen)
{
    Window& window = m_view.GetWindow();
    window.SetTitle(document.GetTitle());
    window.SetIcon(MakeIcon());
    window.SetMenus({MakeZoomMenu(m_view)});
    window.Show();
}

void CMainFrame::Load()
{
    m_synth = &m_view.Load();

    if (IsApplicationMode()) {
        std::vector<Menu> menus = MakeDeviceMenus(m_synth->Root());
        menus.push_back(MakeZoomMenu(m_view));
        m_view.GetWindow().SetMenus(std::move(menus));
        m_statusTimer.Start(kStatusPeriod);
    }
    if (m_document.StartsFullScreen())
        m_view.GetWindow().SetFullScreen(true);
}

void CMainFrame::ShowStatus()
{
    m_view.GetWindow().SetStatus(DescribeSound(*m_synth));
}
