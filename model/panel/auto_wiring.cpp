#include "model/panel/auto_wiring.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/module/module.h"
#include "platform/files/archive.h"

namespace {

// The first versions that have:
constexpr int kVersionWithOrderIndex = 61;
constexpr int kVersionWithWirelessOut = 101;

template <class T>
std::unique_ptr<T> Build(Kind kind, CInstCustom& module)
{
    return std::make_unique<T>(Placement{module.GetSynth(), &module, *GetSymbol(kind), {}});
}

} // namespace

AutoWiring::AutoWiring(CInstCustom& module, PanelKind kind)
    : m_module(module), m_wirelessOut(Build<CInstWirelessOut>(Kind::WirelessOutput, module))
{
    if (kind == PanelKind::Front) {
        m_gui = Build<CInstModStart>(Kind::ModuleGui, module);
        m_wirelessIn = Build<CInstWirelessIn>(Kind::WirelessInput, module);
        m_wirelessIn->SetOutputType(0, ConnectorType::View);
        m_links.push_back(std::make_unique<CLink>(m_wirelessIn->Out(0), m_gui->In(0)));
    } else {
        m_gui = Build<CInstModStartProps>(Kind::ModulePropertiesGui, module);
        m_wirelessOut->SetLabel(std::string(kPropertiesChannel.label));
    }
    m_gui->SetMouseMovesByDefault(true);
    m_wirelessOut->SetInputType(0, ConnectorType::View);
    m_links.push_back(std::make_unique<CLink>(m_gui->Out(0), m_wirelessOut->In(0)));
}

AutoWiring::~AutoWiring() = default;

InstList AutoWiring::Parts() const
{
    InstList parts{m_gui.get(), m_wirelessIn.get(), m_wirelessOut.get()};
    std::erase(parts, nullptr);
    return parts;
}

void AutoWiring::SetState(State state)
{
    const bool wasOn = std::exchange(m_state, state) == State::On, isOn = state == State::On;
    if (isOn == wasOn)
        return;
    FollowModule();
    for (CInst* part : Parts())
        isOn ? part->OnEnterModule() : part->OnLeaveModule();
}

void AutoWiring::FollowModule()
{
    for (CInst* part : Parts())
        part->SetLive(m_state == State::On && m_module.IsLive());
}

void AutoWiring::SaveBin(ArchiveWriter& archive)
{
    m_gui->SaveExtra(archive);
    if (m_wirelessIn)
        archive.WriteI16(m_wirelessIn->GetOrderIndex());
    m_wirelessOut->SaveExtra(archive);
}

void AutoWiring::LoadBin(ArchiveReader& archive, int version)
{
    m_gui->LoadExtra(archive, version);
    if (m_wirelessIn && version >= kVersionWithOrderIndex)
        m_wirelessIn->SetOrderIndex(archive.ReadI16());
    if (version >= kVersionWithWirelessOut)
        m_wirelessOut->LoadExtra(archive, version);
}
