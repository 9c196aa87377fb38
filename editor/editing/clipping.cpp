#include "editor/editing/clipping.h"

#include "editor/editing/placing.h"
#include "model/file/record_context.h"
#include "model/synth.h"
#include "model/wiring/link.h"

namespace {

void WriteLinks(ArchiveWriter& archive, const InstList& insts)
{
    const auto indexOf = [&](const Connector& end) {
        return std::ranges::find(insts, &end.GetOwner()) - insts.begin();
    };
    const LinkList links = LinksBetween(insts);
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

/// Tells neither end, like a file's.
CLink* ReadLink(ArchiveReader& archive, const InstList& insts)
{
    const auto readOwner = [&]() -> CInst& {
        if (const size_t index = archive.ReadU8(); index < insts.size())
            return *insts[index];
        throw ArchiveError("A link leads nowhere.");
    };
    CInst& from = readOwner();
    const int out = archive.ReadU8();
    CInstInput* end = readOwner().GetInput(archive.ReadU8());
    CInstOutput* start = from.GetOutput(out);
    const CLink::Orders orders{archive.ReadU16(), archive.ReadU16()};
    std::vector<Point> bends(archive.ReadU8());
    for (Point& bend : bends)
        bend = {archive.ReadU8(), archive.ReadU8()};

    CLink* link = start && end ? from.GetParent()->Contents().AddLink(*start, *end) : nullptr;
    if (link)
        link->Arrange(orders, bends);
    return link;
}

InstList Read(ArchiveReader clipping, CInstCustom& module, Point at)
{
    const int version = clipping.ReadU16();
    if (version > GetSchematicVersion())
        throw ArchiveError("It comes from a later version.");
    RecordContext context;
    context.pictures.LoadBin(clipping);
    ArchiveReader archive(clipping.ReadBytes(clipping.BytesLeft()), &context);
    InstList insts(archive.ReadU8());
    for (CInst*& inst : insts)
        inst = &ReadInst(archive, module, version);

    std::vector<WeakRef<CLink>> links;
    for (int count = archive.ReadU16(); count > 0; --count)
        links.emplace_back(ReadLink(archive, insts));
    if (archive.BytesLeft() > 0)
        throw ArchiveError("It goes on behind its end.");
    BringTo(at, insts);

    // Types that came with links to the outside go, and those within are settled anew.
    for (CInst* inst : insts)
        inst->OnPasted();
    CLink::NotifyEndsOf(links);
    return insts;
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
        clipping.WriteBytes(records.Written());
        return clipping.Written();
    } catch (const ArchiveError& error) {
        throw Refusal(error.what());
    }
}

InstList PasteClipping(CInstCustom& module, ByteSpan clipping, Point at)
{
    CSynth& synth = module.GetSynth();
    const auto loading = synth.Loading();
    const auto rewiring = synth.Rewiring();
    try {
        const InstList insts = Read(ArchiveReader(clipping), module, at);
        synth.RunAfterLoadQueue();
        return insts;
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
