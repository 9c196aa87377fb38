#include "components/data/routing/bus_ends.h"

#include "engine/streams/stream_engine.h"
#include "model/roster.h"
#include "model/synth.h"
#include "model/wiring/can_link.h"
#include "model/wiring/muting.h"
#include "model/wiring/wire.h"

namespace {

/// A Bus Extract within a loop of buses may not hear of an edit that cuts its own.
struct BusEnds : SynthService {
    explicit BusEnds(CSynth& synth) : synth(synth) {}

    void OnCompile() override
    {
        roster.ForEach([id = synth.NewTriggerId()](CInstBusEnd& end) {
            if (end.Match())
                end.ReLinkStreams(id);
        });
    }

    CSynth& synth;
    Roster<CInstBusEnd> roster;
};

} // namespace

// ---- Bus Create -----------------------------------------------------------------------------------------------------

void CInstBusGroup::Refresh()
{
    CInstBusBox::Refresh();
    const JointCompile compile(GetSynth());
    Out(kBus).ReLink(NewTriggerId());
    Out(kBus).SetInOutType(NewTriggerId(), ConnectorType::Stream);
    if (std::exchange(m_toldNames, Names()) == Names()) // they may come over the bus itself, and so back each time
        return;
    const Muting muting(Muting::kEvents); // like a new link, a name tells of a value, and triggers nothing
    Out(kBus).SendTrigger(NewTriggerId());
}

void CInstBusGroup::OnInputLinksChanged(int in)
{
    if (in != kNames)
        FollowLinks(in - kFirstChannel);
}

void CInstBusGroup::L2R_Trigger(int id, int in)
{
    in == kNames ? Refresh() : CInstBusBox::L2R_Trigger(id, in);
}

int CInstBusGroup::FindChannel(const std::string& name)
{
    return std::ranges::find(Names(), name) - Names().begin();
}

CInstOutput* CInstBusGroup::OutputBehind(int in)
{
    const int channel = in - kFirstChannel;
    return HasChannel(channel) ? &FeedingSide(FindChannel(Names()[channel])) : nullptr;
}

void CInstBusGroup::R2L_GetChannel(int id, const std::string& name, OutputList& found, int out)
{
    if (out != kBus) // a bus within a bus
        return CInstBusBox::R2L_GetChannel(id, name, found, out);
    if (const int channel = FindChannel(name); channel < ChannelCount())
        found.push_back(&FeedingSide(channel));
}

void CInstBusGroup::R2L_AllocateOffsets(int id, DataLayout& layout, int out)
{
    ForEachChannel(out, [&](int channel) { FedSide(channel).AllocateOffsets(id, layout); });
}

// ---- Bus Extract ----------------------------------------------------------------------------------------------------

void CInstBusEnd::Register()
{
    GetSynth().Service<BusEnds>().roster.Add(*this);
}

void CInstBusEnd::Unregister()
{
    GetSynth().Service<BusEnds>().roster.Remove(*this);
    m_links.clear();
}

bool CInstBusEnd::Match()
{
    OutputList buses;
    for (int channel = 0; channel < std::max<int>(ChannelCount(), m_aerials.size()); ++channel) {
        OutputList sources;
        if (channel < ChannelCount())
            In(kBus).GetChannel(NewTriggerId(), std::string(Names()[channel]), sources);
        CInstInput& aerial = FedSide(channel);
        std::erase_if(sources, [&](auto* source) {
            if (CanLink(source->GetType(), aerial.GetType()))
                return false;
            const auto isRead = [&](auto* consumer) { return Carries(*source, *consumer); };
            Wire wire;
            wire.AddConsumersOf(FeedingSide(channel));
            return wire.copiesForConsumers || !std::ranges::all_of(wire.consumers, isRead);
        });
        LinkTo(sources, aerial, buses);
    }
    for (CInstOutput* bus : buses)
        bus->SetInOutType(NewTriggerId(), ConnectorType::Stream); // all consumers say anew what they need of it
    return !buses.empty();
}

void CInstBusEnd::LinkTo(const OutputList& sources, CInstInput& aerial, OutputList& buses)
{
    OutputList before;
    for (const CLink* link : aerial.Links())
        before.push_back(&link->Start());
    if (before == sources)
        return;
    std::erase_if(m_links, [&](const auto& link) { return !link->IsAttached() || &link->End() == &aerial; });
    for (CInstOutput* source : sources)
        m_links.push_back(std::make_unique<CLink>(*source, aerial));
    for (const OutputList& ends : {before, sources})
        for (const CInstOutput* source : ends)
            if (CInstOutput* bus = &source->GetOwner().Out(0); std::ranges::count(buses, bus) == 0)
                buses.push_back(bus);
}

void CInstBusEnd::ReLinkStreams(int id)
{
    const JointCompile compile(GetSynth());
    for (int out = 0; out < OutputCount(); ++out)
        Out(out).ReLink(id);
}

void CInstBusEnd::Refresh()
{
    CInstBusBox::Refresh();
    L2R_ReLink(NewTriggerId(), kBus);
    CInst::L2R_ReLinkAll(NewTriggerId(), kBus); // the consumers say what they need of the channels
}

void CInstBusEnd::L2R_Trigger(int id, int in)
{
    if (in >= kFirstAerial) {
        if (m_triggers[in].Enter(id))
            CInstBusBox::L2R_Trigger(id, in);
        return;
    }
    if (in == kNames)
        Refresh();
    else
        Match();
    for (int out = 0; out < ChannelCount(); ++out)
        Out(out).DelayTrigger();
    for (int out = 0; out < ChannelCount(); ++out)
        Out(out).SendTrigger(id);
}

void CInstBusEnd::L2R_ReLink(int id, int in)
{
    if (in != kBus)
        return CInstBusBox::L2R_ReLink(id, in);
    Match(); // a pull may have matched them already
    ReLinkStreams(id);
}

void CInstBusEnd::R2L_AllocateOffsets(int id, DataLayout& layout, int out)
{
    if (m_allocation.Enter(id))
        In(kBus).AllocateOffsets(id, layout);
    CInstBusBox::R2L_AllocateOffsets(id, layout, out);
}
