#include "model/wiring/adaptive.h"

#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"

namespace {

using Type = ConnectorType;

enum Origin : uint8_t { kChosen = 1, kStream = 2, kBooleanStream = 4 };

/// Before it, the byte only said whether the type was chosen.
constexpr int kVersionWithFamilies = 60;

} // namespace

// The type

void CInstAdaptive::SetType(Type type)
{
    FedSide().SetType(type);
    FeedingSide().SetType(type);
}

bool CInstAdaptive::IsOpen() const
{
    return FindStreamFamily(GetType()) && (FollowsLinks() || m_isChosenOpen);
}

bool CInstAdaptive::IsFixedStream() const
{
    return FindStreamFamily(GetType()) && m_isChosen && !m_isChosenOpen;
}

void CInstAdaptive::Choose(Type type)
{
    m_isChosen = type != Type::Template;
    m_isChosenOpen = IsOpenStream(type);
    SetType(type);
    SettleType();

    Wire neighbours;
    neighbours.AddSourcesOf(FedSide());
    neighbours.AddConsumersOf(FeedingSide());
    neighbours.SettleRelays();
    FeedingSide().SetInOutType(NewTriggerId(), Type::Stream);
}

void CInstAdaptive::OnPasted()
{
    if (FollowsLinks())
        SetType(Type::Template);
    else if (m_isChosenOpen)
        SetType(OpenedType(GetType()));
}

void CInstAdaptive::LoadType(Type type, uint8_t origin, int version)
{
    SetType(type);
    m_isChosen = type != Type::Template && (version < kVersionWithFamilies ? origin != 0 : origin & kChosen);
    m_isChosenOpen = version < kVersionWithFamilies ? IsOpenStream(type) : origin & (kStream | kBooleanStream);
}

uint8_t CInstAdaptive::GetOrigin() const
{
    const bool isBoolean = OpenedType(GetType()) == Type::StreamBoolean;
    return (m_isChosen ? kChosen : 0) | (!IsOpen() ? 0 : isBoolean ? kBooleanStream : kStream);
}

void CInstAdaptive::Refresh()
{
    if (IsFixedStream())
        FedSide().SetInOutType(NewTriggerId(), GetType());
}

// Its part in a wire

void CInstAdaptive::R2L_GetSources(Wire& wire, int)
{
    const bool isRelay = FollowsLinks() || wire.goesAllTheWay;
    if (isRelay)
        wire.relays.push_back(this);
    else
        wire.sources.push_back(&FeedingSide());
    if (isRelay || IsStream(GetType())) // whatever was chosen, a stream is heard on its far side
        wire.AddSourcesOf(FedSide());
}

void CInstAdaptive::L2R_GetConsumers(Wire& wire, int)
{
    const bool isRelay = FollowsLinks() || wire.goesAllTheWay;
    if (isRelay)
        wire.relays.push_back(this);
    else
        wire.consumers.push_back(&FedSide());
    if (isRelay || IsStream(GetType()))
        wire.AddConsumersOf(FeedingSide());
}

void CInstAdaptive::SettleType()
{
    if (!FollowsLinks())
        return;
    Wire wire;
    wire.AddSourcesOf(FedSide());
    wire.AddConsumersOf(FeedingSide());
    SetType(wire.TypeFor(GetType()));
}

void CInstAdaptive::L2R_ReLinkAll(int id, int)
{
    if (!m_relinkPass.Enter(id))
        return;
    if (IsFixedStream())
        CInstAdaptive::Refresh();
    else
        FeedingSide().ReLinkAll(id);
}

void CInstAdaptive::R2L_SetInOutType(int id, Type type, int)
{
    const bool speaksForItself = IsFixedStream() && !IsOpenStream(type);
    if (speaksForItself || !m_typeRequest.Enter(id))
        return;
    if (IsOpen())
        SetType(AdaptStream(GetType(), type));
    FedSide().SetInOutType(id, type);
}
