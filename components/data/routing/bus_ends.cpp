#include "components/data/routing/bus_ends.h"

#include "asm/engine_dialect.h"
#include "model/wiring/data_layout.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"

using Type = ConnectorType;

// ---- Bus Create -----------------------------------------------------------------------------------------------------

CInstInput* CInstBusGroup::FindChannel(BusName bus)
{
    const std::vector<int> channels = ChannelsNamed(bus);
    return channels.empty() ? nullptr : &Channel(channels.front());
}

void CInstBusGroup::L2R_GetConsumers(Wire& wire, int in)
{
    if (in == kNames)
        return CInstBusBox::L2R_GetConsumers(wire, in);
    wire.relays.push_back(this);
    wire.copiesForConsumers = true;
}

void CInstBusGroup::OnInputLinksChanged(int in)
{
    if (in != kNames)
        FollowLinks(in - kFirstChannel);
}

void CInstBusGroup::L2R_Trigger(int id, int in)
{
    if (in == kNames) {
        Refresh();
        Compile();
    } else if (IsChannel(in)) {
        Out(0).BusTriggerId(Names()[in - kFirstChannel], id);
    }
}

// Values: the channel is pulled with an id of its own.

void CInstBusGroup::R2L_BusGetNames(int, StringArray& names, int)
{
    std::ranges::copy(Names(), std::back_inserter(names));
}

std::string CInstBusGroup::R2L_BusGetString(BusName bus, int, int)
{
    CInstInput* channel = FindChannel(bus);
    return channel ? channel->GetString(NewTriggerId()) : "";
}

#define BUS_VALUE(X, Result, parameters, arguments)                                                                    \
    Result CInstBusGroup::R2L_BusGet##X(BusName bus, WITHOUT_BRACKETS parameters, int)                                 \
    {                                                                                                                  \
        id = NewTriggerId();                                                                                           \
        CInstInput* channel = FindChannel(bus);                                                                        \
        return channel ? channel->Get##X arguments : std::type_identity_t<Result>();                                   \
    }
#include "components/data/routing/bus_values.def"

// Streams

void CInstBusGroup::R2L_SetInOutType(int id, Type type, int)
{
    for (const std::string& name : StringArray(Names()))
        R2L_BusSetInOutType(name, id, type, 0);
}

void CInstBusGroup::R2L_BusSetInOutType(BusName bus, int id, Type type, int)
{
    for (const int channel : ChannelsNamed(bus)) {
        Channel(channel).SetType(AdaptStream(Channel(channel).GetType(), type));
        Channel(channel).SetInOutType(id, type);
    }
}

void CInstBusGroup::R2L_BusAllocateOffsets(BusName bus, int id, DataLayout& layout, int)
{
    for (const int channel : ChannelsNamedOrAll(bus))
        Channel(channel).AllocateOffsets(id, layout);
}

int CInstBusGroup::R2L_BusGetOffset(BusName bus, int)
{
    CInstInput* channel = FindChannel(bus);
    return channel ? channel->GetOffset() : 0;
}

void CInstBusGroup::R2L_BusCompile(BusName bus, int id, int stage, CodeBuffer& code, int)
{
    for (const int channel : ChannelsNamed(bus))
        Channel(channel).Compile(id, stage, code);
}

void CInstBusGroup::R2L_BusInitData(BusName bus, int id, CPolySection& section, int)
{
    for (const int channel : ChannelsNamed(bus))
        Channel(channel).InitData(id, section);
}

void CInstBusGroup::R2L_BusInitSound(BusName bus, int id, CSoundProcess& process, int lane, int)
{
    for (const int channel : ChannelsNamed(bus))
        Channel(channel).InitSound(id, process, lane);
}

void CInstBusGroup::R2L_BusGetCompileInsts(BusName bus, int id, InstList& found, int)
{
    for (const int channel : ChannelsNamedOrAll(bus))
        Channel(channel).GetStreamCompileInsts(id, found);
}

void CInstBusGroup::L2R_GetCompileInsts(int id, InstList& found, int in)
{
    if (IsChannel(in))
        Out(0).L2R_BusGetCompileInsts({}, id, found);
}

void CInstBusGroup::L2R_ReLink(int id, int in)
{
    if (IsChannel(in) && m_relink.Enter(id))
        Out(0).BusReLink(In(in).GetName(), id);
}

// ---- Bus Extract ----------------------------------------------------------------------------------------------------

std::optional<std::string> CInstBusEnd::NameOf(int out)
{
    return out < ChannelCount() ? std::optional(Names()[out]) : std::nullopt;
}

std::optional<std::string> CInstBusEnd::StreamNameOf(int out)
{
    return out < std::ssize(m_slots) ? NameOf(out) : std::nullopt;
}

CInstBusEnd::Guards& CInstBusEnd::GuardsOf(int out)
{
    m_guards.resize(std::max<size_t>(m_guards.size(), out + 1));
    return m_guards[out];
}

void CInstBusEnd::R2L_GetSources(Wire& wire, int)
{
    wire.relays.push_back(this);
    wire.comesByName = wire.copiesSources = true;
}

void CInstBusEnd::L2R_Trigger(int id, int in)
{
    if (in == kNames)
        Refresh();
    for (int out = 0; out < ChannelCount(); ++out)
        Out(out).SendTrigger(id);

    const auto mayBeStream = [](const auto& out) { return IsStream(out->GetType()) || !IsSettled(out->GetType()); };
    if (in == kNames && std::ranges::any_of(Outputs(), mayBeStream))
        Compile();
}

void CInstBusEnd::L2R_BusTriggerId(BusName bus, int id, int)
{
    for (const int out : ChannelsNamed(bus))
        if (out < ChannelCount() && GuardsOf(out).trigger.Enter(id))
            Out(out).SendTrigger(id);
}

// Values

std::string CInstBusEnd::R2L_GetString(int id, CInstReference*, int out)
{
    const auto name = NameOf(out);
    return name ? Bus().BusGetString(*name, id) : "";
}

#define BUS_VALUE(X, Result, parameters, arguments)                                                                    \
    Result CInstBusEnd::R2L_Get##X(WITHOUT_BRACKETS parameters, int out)                                               \
    {                                                                                                                  \
        const auto name = NameOf(out);                                                                                 \
        return name ? Bus().BusGet##X(*name, WITHOUT_BRACKETS arguments) : std::type_identity_t<Result>();             \
    }
#include "components/data/routing/bus_values.def"

// Streams

void CInstBusEnd::R2L_SetInOutType(int id, Type type, int out)
{
    // Once for each output, since one consumer may well read several.
    if (const auto name = NameOf(out); name && GuardsOf(out).typeRequest.Enter(id)) {
        Out(out).SetType(AdaptStream(Out(out).GetType(), type));
        Bus().BusSetInOutType(*name, id, type);
    }
}

void CInstBusEnd::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (!m_allocation.Enter(id))
        return;
    m_slots.resize(ChannelCount());
    for (int& slot : m_slots)
        slot = layout.Allocate(*this);
    Bus().BusAllocateOffsets({}, id, layout);
}

void CInstBusEnd::R2L_Compile(int id, int stage, CodeBuffer& code, int out)
{
    const auto name = StreamNameOf(out);
    if (!name || !GuardsOf(out).stages[stage].Enter(id))
        return;
    Bus().BusCompile(*name, id, stage, code);
    if (stage == kStage1)
        AssembleCopy(Bus().BusGetOffset(*name), m_slots[out], code);
}

void CInstBusEnd::R2L_InitData(int id, CPolySection& section, int out)
{
    if (const auto name = StreamNameOf(out); name && GuardsOf(out).gather.Enter(id))
        Bus().BusInitData(*name, id, section);
}

void CInstBusEnd::R2L_InitSound(int id, CSoundProcess& process, int lane, int out)
{
    if (const auto name = StreamNameOf(out); name && GuardsOf(out).lanes[lane].Enter(id))
        Bus().BusInitSound(*name, id, process, lane);
}

void CInstBusEnd::R2L_GetCompileInsts(int id, InstList& found, int out)
{
    if (const auto name = NameOf(out); name && GuardsOf(out).collection.Enter(id))
        Bus().R2L_BusGetCompileInsts(*name, id, found);
}

void CInstBusEnd::L2R_BusGetCompileInsts(BusName bus, int id, InstList& found, int)
{
    for (const int out : ChannelsNamedOrAll(bus))
        Out(out).L2R_GetCompileInsts(id, found);
}

void CInstBusEnd::L2R_BusReLink(BusName, int id, int)
{
    for (int out = 0; out < OutputCount(); ++out)
        if (IsStream(Out(out).GetType()))
            Out(out).ReLink(id);
}
