#include "app/player/player_frame.h"

#include "app/logo.h"
#include "app/menus.h"
#include "app/player/exe_doc.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kStatusPeriod = 500ms;

} // namespace

CMainFrame::CMainFrame(CEXEDoc& document, LoadingScreen loadingScreen)
    : m_document(document), m_view(document, loadingScreen)
{
    Window& window = m_view.GetWindow();
    window.SetTitle(document.GetTitle());
    window.SetIcon(MakeIcon());
    window.SetMenus({MakeZoomMenu(m_view)});
    m_view.SetZoom(std::min(m_view.GetZoom(), m_view.GetZoomThatFitsScreen()));
    window.Show();
}

void CMainFrame::Load()
{
    m_synth = &m_view.Load();

    m_devices = &m_view.ConnectDevices();
    std::vector<Menu> menus = MakeDeviceMenus([this] { return std::vector{&m_synth->Root(), &m_devices->Rack()}; });
    menus.push_back(MakeZoomMenu(m_view));
    m_view.GetWindow().SetMenus(std::move(menus));
    m_statusTimer.Start(kStatusPeriod);
    if (m_document.StartsFullScreen())
        m_view.GetWindow().SetFullScreen(true);
}

void CMainFrame::ShowStatus()
{
    m_view.LookForDevices();
    m_view.GetWindow().SetStatus(DescribeSound(*m_synth, m_devices->IsNeeded()));
}
