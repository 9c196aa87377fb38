// The record of a module's contents: its components' records, then its links, which name their ends by position.

#include "catalogue/kinds.h"
#include "model/factory.h"
#include "model/file/record_context.h"
#include "model/module/host_kinds.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/files/archive.h"
#include "platform/messages.h"
#include "platform/text/text.h"

namespace {

/// In the place of a kind: a module was left out here. It keeps its position, so that the links' numbers hold.
constexpr uint16_t kPlaceholder = 0xFFFF;

// The first versions that have:
constexpr int kVersionWithBendPoints = 2;
constexpr int kRecordedVersionWithBendPoints = 3;
constexpr int kVersionWithLinkOrders = 62;
constexpr int kVersionWithWideLinkCount = 78;

void SaveEnd(ArchiveWriter& archive, const Connector& connector)
{
    if (connector.GetIndex() > UINT8_MAX)
        throw ArchiveError("A component has more connectors than a schematic file can name.");
    archive.WriteI16(connector.GetOwner().GetIndexInParent());
    archive.WriteU8(connector.GetIndex());
}

void SaveLink(ArchiveWriter& archive, const CLink& link)
{
    archive.WriteU8(link.BendPoints().GetCount());
    for (const Point point : link.BendPoints().All()) {
        archive.WriteU8(point.x);
        archive.WriteU8(point.y);
    }
    SaveEnd(archive, link.Start());
    SaveEnd(archive, link.End());
    const CLink::Orders orders = link.GetOrders();
    archive.WriteU8(std::min(orders.start, UINT8_MAX));
    archive.WriteU8(std::min(orders.end, UINT8_MAX));
}

struct LinkRecord {
    struct End {
        int position, connector;
    };

    CLinkPoints bendPoints;
    End start, end;
    CLink::Orders orders; ///< all alike in old records, which leaves the links in the order of the file
};

LinkRecord ReadLink(ArchiveReader& archive, int version, int recordedVersion)
{
    LinkRecord link;
    if (version >= kVersionWithBendPoints || recordedVersion >= kRecordedVersionWithBendPoints) {
        for (int count = archive.ReadU8(); count > 0; --count)
            link.bendPoints.Add({archive.ReadU8(), archive.ReadU8()});
    } else {
        archive.ReadU16();
    }
    link.start = {archive.ReadI16(), archive.ReadU8()};
    link.end = {archive.ReadI16(), archive.ReadU8()};
    if (version >= kVersionWithLinkOrders)
        link.orders = {archive.ReadU8(), archive.ReadU8()};
    return link;
}

constexpr char kTypeNotFound[] = "Schematic Load: Type not found";

/// Records have no length, so the load can't go on behind one of an unknown kind.
CInst& Build(CInstCustom& module, Kind kind, Point at)
{
    CInst* inst = module.AddInst(kind, at);
    if (!inst)
        throw ArchiveError(kind == Kind::Module
                               ? Format("Schematic Load: Modules lie more than %d deep within each other",
                                        CInstCustom::kDeepestNesting)
                               : kTypeNotFound);
    return *inst;
}

} // namespace

bool IsLeftOut(CInst& inst, bool isExport)
{
    const CInstCustom* module = isExport ? inst.AsModule() : nullptr;
    return module && module->Flags().leftOutOfExports;
}

void CInstCustomContents::SaveBin(ArchiveWriter& archive)
{
    const bool isExport = IsFor(RecordContext::Purpose::Export, archive);
    archive.WriteU8(m_insts.size());
    for (const auto& inst : m_insts) {
        if (IsLeftOut(*inst, isExport))
            archive.WriteU16(kPlaceholder);
        else
            inst->SaveBin(archive);
    }

    LinkList links = Links();
    std::erase_if(links, [&](CLink* link) {
        return IsLeftOut(link->Start().GetOwner(), isExport) || IsLeftOut(link->End().GetOwner(), isExport);
    });
    archive.WriteU16(links.size());
    for (const CLink* link : links)
        SaveLink(archive, *link);
}

void CInstCustomContents::LoadBin(ArchiveReader& archive, int version)
{
    InstList byPosition(archive.ReadU8()), standIns;
    std::vector<std::unique_ptr<CInst>> refused; // they take their links with them
    for (CInst*& inst : byPosition)
        inst = LoadInst(archive, version, standIns, refused);

    for (int count = version >= kVersionWithWideLinkCount ? archive.ReadU16() : archive.ReadU8(); count > 0; --count)
        LoadLink(archive, version, byPosition);
    refused.clear();

    for (const auto& inst : m_insts) {
        for (const auto& input : inst->Inputs())
            input->SortLinks();
        for (const auto& output : inst->Outputs())
            output->SortLinks();
    }
    FeedVoiceStandIns(m_owner, standIns);
}

/// Null where the position stays empty.
CInst* CInstCustomContents::LoadInst(ArchiveReader& archive, int version, InstList& standIns,
                                     std::vector<std::unique_ptr<CInst>>& refused)
{
    const uint16_t number = archive.ReadU16();
    if (number == kPlaceholder)
        return nullptr;

    const Kind kind{number};
    if (m_owner.RefusesSecond(kind)) {
        ShowMessage(kTypeNotFound);
        refused.push_back(m_owner.GetSynth().Factory().Create(kind, m_owner, {}));
        refused.back()->LoadBin(archive, version);
        return refused.back().get();
    }
    CInst& inst = Build(m_owner, kind, {});
    inst.LoadBin(archive, version);
    const std::optional<Kind> standIn = StandInFor(kind);
    if (!standIn)
        return &inst;

    const Point at = inst.GetPos();
    DeleteInst(inst);
    standIns.push_back(&Build(m_owner, *standIn, at));
    PrepareStandIn(*standIns.back());
    return standIns.back();
}

void CInstCustomContents::LoadLink(ArchiveReader& archive, int version, const InstList& byPosition)
{
    LinkRecord record = ReadLink(archive, version, m_owner.GetRecordedVersion());

    const auto exists = [&](LinkRecord::End end) { return end.position >= 0 && end.position < std::ssize(byPosition); };
    if (!exists(record.start) || !exists(record.end))
        return ShowMessage(Format("Could not create link inside module %s. Please report to the software support team.",
                                  m_owner.GetLabel().c_str()));

    CInst* from = byPosition[record.start.position];
    CInst* to = byPosition[record.end.position];
    if (!from)
        return ShowMessage(Format("CLink::LoadBin> pStart==NULL startArrayPosition=%d", record.start.position));
    if (!to)
        return ShowMessage(Format("CLink::LoadBin> pEnd==NULL startCaption=%s endArrayPosition=%d",
                                  from->GetLabel().c_str(), record.end.position));

    CInstInput* end = to->GetInput(record.end.connector);
    CInstOutput* start = from->GetOutput(record.start.connector);
    if (!start || !end)
        return;
    CLink& link = *m_links.emplace_back(std::make_unique<CLink>(*start, *end, record.orders));
    const bool isExported = IsFor(RecordContext::Purpose::Export, archive);
    if (!isExported || !m_owner.GetSynth().IsPlayer()) // an exported player never shows its links
        link.BendPoints() = std::move(record.bendPoints);
}
