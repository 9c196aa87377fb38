#include "model/module/module.h"

#include "catalogue/kinds.h"
#include "model/factory.h"
#include "model/host.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <cmath>

namespace {

constexpr float kSmallestZoom = 1, kLargestZoom = 256;
constexpr float kFarthestScroll = 1e6;

int RowOfConnector(int index)
{
    return 2 * index + 2;
}

/// Ports that lie on one spot keep the order of their module's children, which a file keeps too.
bool LiesBefore(const CInst* port, const CInst* other)
{
    const auto place = [](const CInst* inst) {
        const Rect rect = inst->GetRect(1);
        return std::tuple(rect.y, rect.x, inst->GetIndexInParent());
    };
    return place(port) < place(other);
}

CInst* FindOwnPresetComponent(const CInstCustom& module)
{
    const auto& insts = module.Insts();
    const auto last = std::find_if(insts.rbegin(), insts.rend(),
                                   [](const auto& inst) { return inst->GetKind() == Kind::PresetManager; });
    return last != insts.rend() ? last->get() : nullptr;
}

bool CarriesAudio(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Mono || connector.GetType() == ConnectorType::Stream;
}

} // namespace

CInstCustom::CInstCustom(const Placement& placement)
    : CInstRelay(placement), m_zoom(GetAppSettings().defaultZoom), m_recordedVersion(GetSchematicVersion())
{
}

CInstCustom::~CInstCustom() = default;

CInstCustom* CInstCustom::GetEnclosing() const
{
    return m_rowOwner && m_rowOwner->PropIsShown() ? m_rowOwner->GetParent() : GetParent();
}

// What is inside

CInst* CInstCustom::AddInst(Kind kind, Point at)
{
    if (RefusesSecond(kind))
        return nullptr;
    auto inst = GetSynth().Factory().Create(kind, *this, at);
    if (inst && inst->AsModule() && Depth() >= kDeepestNesting)
        return nullptr;
    return m_contents.AddInst(std::move(inst));
}

bool CInstCustom::RefusesSecond(Kind kind) const
{
    const bool single = kind == Kind::ExternalMidiIn || kind == Kind::ExternalLeftOut || kind == Kind::ExternalRightOut;
    return single && GetSynth().Root().FindInstByKind(kind);
}

CLink* CInstCustom::Connect(CInstOutput& start, CInstInput& end)
{
    CLink* link = m_contents.AddLink(start, end);
    if (link)
        link->NotifyEnds();
    return link;
}

int CInstCustom::Depth() const
{
    return GetParent() ? GetParent()->Depth() + 1 : 0;
}

void CInstCustom::ForEachModule(const std::function<void(CInstCustom&)>& visit)
{
    visit(*this);
    for (const auto& child : Insts())
        if (CInstCustom* module = child->AsModule())
            module->ForEachModule(visit);
}

void CInstCustom::ForEachChild(void (CInst::*call)())
{
    for (size_t i = 0; i < Insts().size(); ++i)
        (*Insts()[i].*call)();
}

CInst* CInstCustom::FindInstByKind(Kind kind) const
{
    for (const auto& child : Insts()) {
        if (child->GetKind() == kind)
            return child.get();
        if (const CInstCustom* module = child->AsModule())
            if (CInst* found = module->FindInstByKind(kind))
                return found;
    }
    return nullptr;
}

CInst* CInstCustom::FindChildByKind(Kind kind) const
{
    const auto found = std::ranges::find(Insts(), kind, &CInst::GetKind);
    return found != Insts().end() ? found->get() : nullptr;
}

int CInstCustom::CountComponents()
{
    int count = 1;
    ForEachModule([&](CInstCustom& module) { count += module.Insts().size(); });
    return count;
}

CInst* CInstCustom::GetPresetComponent() const
{
    if (CInst* own = FindOwnPresetComponent(*this))
        return own;
    for (const auto& child : Insts())
        if (const CInstCustom* module = child->AsModule())
            if (CInst* found = module->GetPresetComponent())
                return found;
    return nullptr;
}

void CInstCustom::UpdatePresetTable()
{
    if (CInst* manager = GetPresetComponent())
        manager->CollectParameters();
    CurrentHost().OnPresetTableChanged();
}

void CInstCustom::CollectPresetInsts(InstList& found) const
{
    for (const auto& child : Insts()) {
        if (child->GetKind() == Kind::ToParentManager)
            found.push_back(child.get());
        else if (const CInstCustom* module = child->AsModule(); module && !FindOwnPresetComponent(*module))
            module->CollectPresetInsts(found);
    }
}

std::string CInstCustom::GetHelpText() const
{
    const CInst* help = FindChildByKind(Kind::TooltipHelp);
    return help ? ReplaceAll(help->In(0).GetString(NewTriggerId()), "\\n", "\n") : "";
}

// Its connectors

CInstInput* CInstCustom::InputBehind(int out)
{
    return out < std::ssize(m_allOuts) ? &m_allOuts[out]->In(0) : nullptr;
}

CInstOutput* CInstCustom::OutputBehind(int in)
{
    return in < std::ssize(m_allIns) ? &m_allIns[in]->Out(0) : nullptr;
}

void CInstCustom::AddModuleIn(CInstAllIn& port, std::unique_ptr<CInstInput> outside)
{
    m_allIns.push_back(&port);
    AddInput(std::move(outside));
    RecalcSize();
}

void CInstCustom::AddModuleOut(CInstAllOut& port, std::unique_ptr<CInstOutput> outside)
{
    m_allOuts.push_back(&port);
    AddOutput(std::move(outside));
    RecalcSize();
}

std::unique_ptr<CInstInput> CInstCustom::RemoveModuleIn(CInstAllIn& port)
{
    std::erase(m_allIns, &port);
    auto outside = TakeInput(port.Outside().GetIndex());
    RecalcSize();
    return outside;
}

std::unique_ptr<CInstOutput> CInstCustom::RemoveModuleOut(CInstAllOut& port)
{
    std::erase(m_allOuts, &port);
    auto outside = TakeOutput(port.Outside().GetIndex());
    RecalcSize();
    return outside;
}

void CInstCustom::RecalcSize()
{
    // Each connector goes to the end of its list in turn.
    if (!std::ranges::is_sorted(m_allIns, LiesBefore)) {
        std::ranges::sort(m_allIns, LiesBefore);
        for (CInstAllIn* port : m_allIns)
            AddInput(TakeInput(port->Outside().GetIndex()));
    }
    if (!std::ranges::is_sorted(m_allOuts, LiesBefore)) {
        std::ranges::sort(m_allOuts, LiesBefore);
        for (CInstAllOut* port : m_allOuts)
            AddOutput(TakeOutput(port->Outside().GetIndex()));
    }

    const Rect body = GetBody();
    for (const auto& input : Inputs())
        input->SetPinOffset({body.x, RowOfConnector(input->GetIndex())});
    for (const auto& output : Outputs())
        output->SetPinOffset({body.Right(), RowOfConnector(output->GetIndex())});
    if (body.height < HeightForConnectors() && !GetSynth().IsLoading()) // then it isn't known yet which panel it shows
        SetBodySize({body.width, HeightForConnectors()});
}

int CInstCustom::HeightForConnectors() const
{
    return RowOfConnector(std::max(InputCount(), OutputCount()));
}

bool CInstCustom::HasOnlyAudioMidiPins() const
{
    const auto fits = [](const auto& pin) { return CarriesAudio(*pin) || pin->GetType() == ConnectorType::Midi; };
    return InputCount() > 0 && OutputCount() > 0 && std::ranges::all_of(Inputs(), fits) &&
           std::ranges::all_of(Outputs(), fits);
}

bool CInstCustom::HasInstrumentPins() const
{
    return InputCount() == 1 && In(0).GetType() == ConnectorType::Midi && OutputCount() == 2 && CarriesAudio(Out(0)) &&
           CarriesAudio(Out(1));
}

// The ports settle the types of both their sides.

void CInstCustom::R2L_GetSources(Wire& wire, int out)
{
    m_allOuts[out]->R2L_GetSources(wire, 0);
}

void CInstCustom::L2R_GetConsumers(Wire& wire, int in)
{
    m_allIns[in]->L2R_GetConsumers(wire, 0);
}

void CInstCustom::L2R_ReLinkAll(int id, int in)
{
    m_allIns[in]->L2R_ReLinkAll(id, 0);
}

void CInstCustom::R2L_SetInOutType(int id, ConnectorType type, int out)
{
    m_allOuts[out]->R2L_SetInOutType(id, type, 0);
}

// The view of its schematic

void CInstCustom::SetZoom(float zoom)
{
    m_zoom = std::isnan(zoom) ? GetAppSettings().defaultZoom : std::clamp(zoom, kSmallestZoom, kLargestZoom);
}

void CInstCustom::SetViewOrigin(PointF origin)
{
    const auto sane = [](float scroll) { return std::abs(scroll) <= kFarthestScroll ? scroll : 0; };
    m_viewOrigin = {sane(origin.x), sane(origin.y)};
}

bool CInstCustom::IsHighLevel() const
{
    return !FindChildByKind(Kind::Developer) && CInst::IsHighLevel();
}

// Synchronised copies

int CInstCustom::CountOtherCopies() const
{
    if (m_syncId < 1 || m_syncId > kLargestSyncId)
        return 0;
    const auto isWithinThis = [&](const CInstCustom* module) {
        while (module && module != this)
            module = module->GetParent();
        return module == this;
    };
    int count = 0;
    GetSynth().Root().ForEachModule(
        [&](const CInstCustom& module) { count += module.m_syncId == m_syncId && !isWithinThis(&module); });
    return count;
}

int CInstCustom::GetSyncCount() const
{
    if (m_syncId < 1 || m_syncId > kLargestSyncId)
        return 0;
    return m_flags.syncSuspended ? 1 : 1 + CountOtherCopies();
}

void CInstCustom::ClearSyncIds()
{
    ForEachModule([](CInstCustom& module) { module.m_syncId = 0; });
}

// What happens to a module happens to all within it.

void CInstCustom::Register()
{
    for (const auto& child : Insts())
        child->SetLive(true);
    m_panels.FollowModule();
}

void CInstCustom::Unregister()
{
    for (const auto& child : Insts())
        child->SetLive(false);
    m_panels.FollowModule();
}

void CInstCustom::OnPasted()
{
    for (const auto& input : Inputs()) // what was linked there stays with the original
        input->OnLinkChanged();
    for (const auto& output : Outputs())
        output->OnLinkChanged();
}

void CInstCustom::OnModuleLoaded()
{
    ForEachChild(&CInst::OnModuleLoaded);
}

void CInstCustom::OnSampleRateChange()
{
    ForEachChild(&CInst::OnSampleRateChange);
    for (const auto& removed : m_contents.RemovedInsts()) // undo may bring them back
        removed->OnSampleRateChange();
}
