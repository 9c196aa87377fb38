#include "app/main_frame.h"

#include "app/exe_doc.h"
#include "app/logo.h"
#include "app/menus.h"
#include "engine/stream_engine.h"
#include "platform/text.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kCpuLoadPeriod = 500ms;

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
        m_cpuLoadTimer.Start(kCpuLoadPeriod);
    }
    if (m_document.StartsFullScreen())
        m_view.GetWindow().SetFullScreen(true);
}

void CMainFrame::ShowCpuLoad()
{
    const float percent = StreamsOf(*m_synth).GetCpuLoad();
    m_view.GetWindow().SetStatus(percent == CpuLoad::kUnknown ? "" : Format("CPU %.1f %%", percent));
}
