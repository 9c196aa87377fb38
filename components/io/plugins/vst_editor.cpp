#include "components/io/plugins/vst_editor.h"

#include "components/io/plugins/vst_plugin.h"

#include <utility>

using namespace std::chrono_literals;
using vst::Command;

namespace {

constexpr auto kIdlePeriod = 33ms;
/// An editor is blank when it has just been opened.
constexpr int kIdlesBeforeSnapshot = 15;

/// A snapshot may lack what another window covers, so those of a schematic that has been loaded take turns.
const CDlgVstGui* posing = nullptr;

} // namespace

CDlgVstGui::CDlgVstGui(const CVSTPlugin& plugin, const std::string& title, std::function<void()> onSnapshot)
    : m_plugin(plugin), m_onSnapshot(std::move(onSnapshot)), m_window(title)
{
    if (!plugin.Has(AEffect::kHasEditor))
        return;
    const KeepNumbersPlain numbers;
    plugin.Dispatch(Command::EditOpen, 0, 0, reinterpret_cast<void*>(m_window.GetId()));
    plugin.Dispatch(Command::EditTop);
    FitWindow();
    m_idleTimer.Start(kIdlePeriod);
}

CDlgVstGui::~CDlgVstGui()
{
    Hide();
    if (m_plugin.Has(AEffect::kHasEditor))
        m_plugin.Dispatch(Command::EditClose);
}

void CDlgVstGui::Show(Purpose purpose)
{
    m_purpose = purpose;
    m_idles = 0;
    if (purpose == Purpose::Editing)
        m_window.Show();
}

void CDlgVstGui::Hide()
{
    m_purpose.reset();
    m_window.Hide();
    if (posing == this)
        posing = nullptr;
}

/// Some learn their size only once they are open.
void CDlgVstGui::FitWindow()
{
    const ERect* rect = nullptr;
    m_plugin.Dispatch(Command::EditGetRect, 0, 0, &rect);
    const Size size = rect ? Size{rect->right - rect->left, rect->bottom - rect->top} : m_size;
    if (size.width > 0 && size.height > 0 && std::exchange(m_size, size) != size)
        m_window.SetSize(size);
}

void CDlgVstGui::Idle()
{
    const KeepNumbersPlain numbers;
    m_plugin.Dispatch(Command::EditIdle);
    if (m_purpose == Purpose::SnapshotOnly && (!posing || posing == this)) {
        posing = this;
        m_window.Show();         // again and again, since the schematic's own window may just be opening
    } else if (posing == this) { // the user has stepped in
        posing = nullptr;
    }
    if (!m_window.IsShown() || !m_snapshot.IsNull())
        return;
    FitWindow();
    if (++m_idles < kIdlesBeforeSnapshot)
        return;
    m_snapshot = m_window.Grab();
    if (m_purpose == Purpose::SnapshotOnly)
        Hide();
    m_onSnapshot();
}
