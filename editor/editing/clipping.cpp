#include "editor/editing/clipping.h"

#include "editor/editing/placing.h"
#include "model/file/record_context.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "model/wiring/muting.h"
#include "model/wiring/stream_types.h"

namespace {

/// A link that comes from outside is written too, with an index that none of them has: the copy is to know that it has
/// lost it.
void WriteLinks(ArchiveWriter& archive, const InstList& insts)
{
    const auto indexOf = [&](const Connector& end) {
        return std::ranges::find(insts, &end.GetOwner()) - insts.begin();
    };
    LinkList links = insts.front()->GetParent()->Contents().Links();
    std::erase_if(links, [&](const CLink* link) { return indexOf(link->End()) == std::ssize(insts); });
    archive.WriteU16(links.size());
    for (const CLink* link : links) {
        for (const Connector* end : std::initializer_list<const Connector*>{&link->Start(), &link->End()}) {
            archive.WriteU8(indexOf(*end));
            archive.WriteU8(end->GetIndex());
        }
        archive.WriteU16(link->GetOrders().start);
        archive.WriteU16(link->GetOrders().end);
        archive.WriteU8(link->BendPoints().GetCount());
        for (const Point bend : link->BendPoints().All()) {
            archive.WriteU8(bend.x);
            archive.WriteU8(bend.y);
        }
    }
}

CInst& ReadInst(ArchiveReader& archive, CInstCustom& module, int version)
{
    CInst& inst = PlaceOrRefuse(module, Kind{archive.ReadU16()}, {});
    inst.LoadBin(archive, version);
    return inst;
}

struct Pasted {
    InstList insts;
    std::vector<std::pair<CInst*, int>> lostInputs; ///< whose originals are linked from outside
};

/// Tells neither end, like a file's. Null for one from outside.
CLink* ReadLink(ArchiveReader& archive, Pasted& pasted)
{
    const InstList& insts = pasted.insts;
    const size_t from = archive.ReadU8(), out = archive.ReadU8(), to = archive.ReadU8(), in = archive.ReadU8();
    if (from > insts.size() || to >= insts.size())
        throw ArchiveError("A link leads nowhere.");
    const CLink::Orders orders{archive.ReadU16(), archive.ReadU16()};
    std::vector<Point> bends(archive.ReadU8());
    for (Point& bend : bends)
        bend = {archive.ReadU8(), archive.ReadU8()};

    if (from == insts.size()) {
        pasted.lostInputs.emplace_back(insts[to], in);
        return nullptr;
    }
    CInstInput* end = insts[to]->GetInput(in);
    CInstOutput* start = insts[from]->GetOutput(out);
    CLink* link = start && end ? insts[to]->GetParent()->Contents().AddLink(*start, *end) : nullptr;
    if (link)
        link->Arrange(orders, bends);
    return link;
}

Pasted Read(ArchiveReader clipping, CInstCustom& module, Point at)
{
    const int version = clipping.ReadU16();
    if (version > GetSchematicVersion())
        throw ArchiveError("It comes from a later version.");
    RecordContext context;
    context.pictures.LoadBin(clipping);
    ArchiveReader archive(clipping.ReadBytes(clipping.BytesLeft()), &context);
    std::vector<Point> taken;
    for (const auto& inst : module.Insts())
        taken.push_back(inst->GetPos());
    Pasted pasted{InstList(archive.ReadU8())};
    if (pasted.insts.empty())
        throw ArchiveError("It holds no components.");
    for (CInst*& inst : pasted.insts) {
        inst = &ReadInst(archive, module, version);
        if (dynamic_cast<CInstAllIn*>(inst)) // its links outside are those of another module
            pasted.lostInputs.emplace_back(inst, 0);
    }

    std::vector<WeakRef<CLink>> links;
    for (int count = archive.ReadU16(); count > 0; --count)
        links.emplace_back(ReadLink(archive, pasted));
    if (archive.BytesLeft() > 0)
        throw ArchiveError("It goes on behind its end.");
    // One that lies exactly on an older component, such as an earlier copy, would hide that.
    const auto isOnAnother = [&](const CInst* inst) { return std::ranges::count(taken, inst->GetPos()) > 0; };
    BringTo(at, pasted.insts);
    for (const int step : {2, -2}) // back again from where the paper ends
        for (int aside = step; std::ranges::any_of(pasted.insts, isOnAnother) && std::abs(aside) < kGrid.width;
             aside += step)
            BringTo(at + Point{aside, aside}, pasted.insts);

    // Types that came with links to the outside go, and those within are settled anew.
    for (CInst* inst : pasted.insts)
        inst->OnPasted();
    CLink::NotifyEndsOf(links);
    module.GetSynth().RunAfterLoadQueue();
    return pasted;
}

/// Without another link, a component keeps what its record says, but those that it feeds may now get another value.
void TellOfLostLinks(const Pasted& pasted)
{
    const Muting muting(Muting::kEvents);
    for (const auto& [inst, in] : pasted.lostInputs) {
        if (in < inst->InputCount() && (inst->AsModule() || inst->In(in).IsLinked()))
            inst->In(in).OnLinkChanged();
        for (const auto& output : inst->Outputs())
            if (HasTriggers(output->GetType()) && output->GetType() != ConnectorType::Trigger)
                output->SendTrigger(inst->NewTriggerId());
    }
}

} // namespace

Bytes MakeClipping(const InstList& insts)
{
    if (insts.empty())
        throw Refusal("Select some components first.");
    try {
        RecordContext context;
        ArchiveWriter records(&context), clipping;
        records.WriteU8(insts.size());
        for (CInst* inst : insts)
            inst->SaveBin(records);
        WriteLinks(records, insts);

        clipping.WriteU16(GetSchematicVersion());
        context.pictures.SaveBin(clipping);
        WriteRecords(clipping, records.Written(), context.attachments);
        return clipping.Written();
    } catch (const ArchiveError& error) {
        throw Refusal(error.what());
    }
}

InstList PasteClipping(CInstCustom& module, ByteSpan clipping, Point at)
{
    CSynth& synth = module.GetSynth();
    try {
        Pasted pasted;
        {
            const auto loading = synth.Loading();
            const auto rewiring = synth.Rewiring();
            pasted = Read(ArchiveReader(clipping), module, at);
        }
        module.RecalcSize(); // no box grows while something loads
        TellOfLostLinks(pasted);
        return pasted.insts;
    } catch (const ArchiveError& error) {
        throw Refusal(std::string("What the clipboard holds is damaged. ") + error.what());
    }
}

Rect BoundsOfPositions(const InstList& insts)
{
    std::optional<Rect> bounds;
    for (const CInst* inst : insts) {
        const Rect spot{inst->GetPos().x, inst->GetPos().y, 0, 0};
        bounds = bounds.value_or(spot).United(spot);
    }
    return bounds.value_or(Rect{});
}

LinkList LinksBetween(const InstList& insts)
{
    const auto isOneOfThem = [&](const Connector& end) { return std::ranges::count(insts, &end.GetOwner()) > 0; };
    LinkList links = insts.front()->GetParent()->Contents().Links();
    std::erase_if(links, [&](CLink* link) { return !isOneOfThem(link->Start()) || !isOneOfThem(link->End()); });
    return links;
}

void BringTo(Point at, const InstList& insts)
{
    for (CInst* inst : insts)
        if (CInstCustom* module = inst->AsModule())
            module->Panels().ReturnHome(); // else it would move when its properties close
    const Rect bounds = BoundsOfPositions(insts);
    const Point corner{std::clamp(at.x, 0, kGrid.width - bounds.width),
                       std::clamp(at.y, 0, kGrid.height - bounds.height)};
    const Point shift = corner - bounds.TopLeft();
    for (CInst* inst : insts)
        inst->MoveBy(shift);
    for (CLink* link : LinksBetween(insts)) {
        const std::vector<Point> bends = link->BendPoints().All();
        link->BendPoints().Clear();
        for (const Point bend : bends)
            if (kGrid.Contains(bend + shift))
                link->BendPoints().Add(bend + shift);
    }
}
