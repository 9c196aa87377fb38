#include "model/wireless/wireless_out.h"

#include "catalogue/kinds.h"
#include "model/file/record_context.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "platform/files/archive.h"
#include "platform/messages.h"
#include "platform/text/text.h"

#include <unordered_set>

namespace {

constexpr int kVersionWithStoredOrder = 101;

/// The labels of the modules around it, the outermost first, and its own.
std::string FullLabel(const CInst& inst)
{
    return inst.GetParent() ? FullLabel(*inst.GetParent()) + '\\' + inst.GetLabel() : inst.GetLabel();
}

} // namespace

bool CInstWirelessOut::IsModuleWireless() const
{
    return GetKind() == Kind::ModuleWirelessOutput;
}

CInstCustom* CInstWirelessOut::GetBase() const
{
    return IsModuleWireless() ? GetParent()->GetParent() : GetParent();
}

// Connections

CInstWirelessOut::Ins CInstWirelessOut::MatchedIns() const
{
    Ins ins;
    for (const CLink* link : m_aerial.Links())
        ins.push_back(&static_cast<CInstWirelessIn&>(link->End().GetOwner()));
    return ins;
}

void CInstWirelessOut::Append(CInstWirelessIn& in)
{
    m_links.push_back(std::make_unique<CLink>(m_aerial, in.m_aerial));
}

void CInstWirelessOut::ConnectTo(Ins ins)
{
    const bool isView = GetType() == ConnectorType::View;
    if (isView)
        std::ranges::stable_sort(ins, {}, &CInstWirelessIn::GetOrderIndex);
    m_storedOrder.reset();
    DisconnectAll();
    for (CInstWirelessIn* in : ins)
        Append(*in);
    if (isView)
        RenumberOrder();
}

void CInstWirelessOut::InsertIn(CInstWirelessIn& in, int position)
{
    RemoveIn(in);
    const int last = m_aerial.Links().size();
    Append(in);
    m_aerial.MoveLink(last, std::clamp(position, 0, last));
}

void CInstWirelessOut::RemoveIn(CInstWirelessIn& in)
{
    std::erase_if(m_links, [&](const auto& link) { return !link->IsAttached() || &link->End() == &in.m_aerial; });
}

void CInstWirelessOut::DisconnectAll()
{
    while (!m_links.empty()) // from the back, where a connector finds its links soonest
        m_links.pop_back();
}

bool CInstWirelessOut::ResolveStoredOrder()
{
    const auto paths = std::exchange(m_storedOrder, {});
    if (!paths || !GetBase())
        return false;
    DisconnectAll();
    std::unordered_set<CInstWirelessIn*> connected;
    for (const IndexPath& path : *paths) {
        CInstWirelessIn* in = Resolve(path);
        if (!in)
            return false;
        if (connected.insert(in).second)
            Append(*in);
    }
    return true;
}

CInstWirelessIn* CInstWirelessOut::Resolve(const IndexPath& path) const
{
    CInstRef found;
    if (!found.SetFromIndexPath(CInstRef(GetBase()), path)) {
        ShowMessage("Error: loading wireless - could not find wireless input" +
                    (GetLabel().empty() ? "" : " for " + FullLabel(*this)));
        return nullptr;
    }
    auto* in = dynamic_cast<CInstWirelessIn*>(found.Get());
    if (!in)
        ShowMessage(Format("Error: loading wireless - found non wireless in - Type=%d, ", found.GetKindId()) +
                    found.GetParentRef().GetLabel());
    return in;
}

// The order of View inputs

bool CInstWirelessOut::IsFirstInOrder(const CInstWirelessIn& in) const
{
    return in.GetOrderIndex() == 0;
}

bool CInstWirelessOut::IsLastInOrder(const CInstWirelessIn& in) const
{
    return in.GetOrderIndex() == std::ssize(m_aerial.Links()) - 1;
}

void CInstWirelessOut::SetInOrder(const CInstWirelessIn& in, int position)
{
    const Ins ins = MatchedIns();
    m_aerial.MoveLink(std::ranges::find(ins, &in) - ins.begin(), position);
    RenumberOrder();
}

void CInstWirelessOut::RenumberOrder()
{
    for (int position = 0; CInstWirelessIn * in : MatchedIns())
        in->SetOrderIndex(position++);
}

// Life

void CInstWirelessOut::Register()
{
    WirelessOutputsOf(GetSynth()).Add(*this);
}

void CInstWirelessOut::Unregister()
{
    WirelessOutputsOf(GetSynth()).Remove(*this);
    DisconnectAll();
}

void CInstWirelessOut::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(static_cast<int>(GetType()));
    SaveOrigin(archive);
    // Undo connects by the rule. The record would else change with every panel that opens.
    const Ins ins = IsFor(RecordContext::Purpose::Undo, archive) ? Ins{} : MatchedIns();
    archive.WriteI32(ins.size());
    for (CInstWirelessIn* in : ins)
        WriteIndexPath(archive, CInstRef(in), CInstRef(GetBase()));
}

void CInstWirelessOut::LoadExtra(ArchiveReader& archive, int version)
{
    LoadType(archive.ReadI32(), archive, version);
    if (version < kVersionWithStoredOrder)
        return;
    m_storedOrder.emplace();
    for (int count = archive.ReadCount(sizeof(int32_t)); count > 0; --count)
        if (IndexPath path = ReadIndexPath(archive); !path.empty())
            m_storedOrder->push_back(std::move(path));
}

void CInstWirelessOut::OnInputLinksChanged(int)
{
    if (In(0).IsLinked())
        NameAfter(In(0).Links().front()->Start().GetOwner());
}

// Views

template <class Call>
void CInstWirelessOut::FromTheTop(Call call)
{
    const LinkList& links = m_aerial.Links(); // a call may relink them
    for (size_t i = links.size(); i-- > 0;)
        if (i < links.size() && links[i]->Carry([&] { return call(links[i]->End().GetOwner().Out(0)); }))
            return;
}

void CInstWirelessOut::L2R_MouseEvent(int id, CMouseMsg& message, int)
{
    // Past the aerial, whose links would forget a drag's capture whenever they are made anew.
    FromTheTop([&](CInstOutput& output) {
        output.MouseEvent(id, message);
        return false;
    });
}

std::optional<int> CInstWirelessOut::L2R_GetMouseCursor(int id, PointF point, int)
{
    std::optional<int> cursor;
    FromTheTop([&](CInstOutput& output) { return (cursor = output.GetMouseCursor(id, point)).has_value(); });
    return cursor;
}

void CInstWirelessOut::L2R_GetWirelessOuts(int id, InstList& found, int)
{
    if (m_collection.Enter(id))
        found.push_back(this);
}
