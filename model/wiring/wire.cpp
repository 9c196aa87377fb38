#include "model/wiring/wire.h"

#include "model/wiring/can_link.h"
#include "model/wiring/combining.h"
#include "model/wiring/stream_types.h"

namespace {

using Type = ConnectorType;

/// One of the root module's, which lead to devices. Those are chosen to suit the ports.
bool IsOutermost(const Connector& connector)
{
    return connector.GetOwner().AsModule() && !connector.GetOwner().GetParent();
}

/// That of a wireless link's end, which is none of its pins.
bool IsAerial(const CInstInput& input)
{
    return input.GetOwner().InputCount() == 0;
}

bool IsAerial(const CInstOutput& output)
{
    return output.GetOwner().OutputCount() == 0;
}

} // namespace

void Wire::AddSource(const CInstOutput& output)
{
    CallOwner<&CInst::R2L_GetSources>(output, *this);
}

void Wire::AddConsumer(const CInstInput& input)
{
    CallOwner<&CInst::L2R_GetConsumers>(input, *this);
}

void Wire::AddSourcesOf(const CInstInput& input)
{
    comesByName |= IsAerial(input);
    entersSchematic |= IsOutermost(input);
    if (!IsOutermost(input) && !IsAerial(input) && m_seen.insert(&input).second)
        for (const CLink* link : input.Links())
            AddSource(link->Start());
}

void Wire::AddConsumersOf(const CInstOutput& output)
{
    if (IsOutermost(output))
        leavesSchematic = copiesForConsumers = true;
    const bool endsHere = !goesAllTheWay && (IsOutermost(output) || IsAerial(output));
    if (!endsHere && m_seen.insert(&output).second)
        for (const CLink* link : output.Links())
            AddConsumer(link->End());
}

/// That of what feeds it, or else of what it feeds: whichever suits the most ends.
ConnectorType Wire::GetType() const
{
    std::vector<Type> candidates;
    for (const CInstOutput* source : sources)
        candidates.push_back(OpenedType(source->GetType()));
    for (const CInstInput* consumer : consumers)
        if (sources.empty())
            candidates.push_back(OpenedType(consumer->GetType()));
    if (candidates.empty()) // what comes by a name and is heard outside will be sound
        return comesByName && leavesSchematic ? Type::Stream : Type::Template;

    const auto rank = [&](Type type) {
        const bool silencesKeyboard = entersSchematic && type != Type::Midi; // where anything else is linked, too
        const auto misfits =
            std::ranges::count_if(sources, [&](auto* source) { return !CanLink(source->GetType(), type); }) +
            std::ranges::count_if(consumers, [&](auto* consumer) { return !CanLink(type, consumer->GetType()); });
        const bool isWanted =
            std::ranges::any_of(consumers, [&](auto* consumer) { return OpenedType(consumer->GetType()) == type; });
        // A text holds a number less exactly, and a trigger not at all.
        return std::tuple(silencesKeyboard, misfits, !isWanted, type == Type::Trigger, type == Type::String, type);
    };
    return std::ranges::min(candidates, {}, rank);
}

ConnectorType Wire::TypeFor(ConnectorType current) const
{
    const Type type = GetType();
    return type == OpenedType(current) ? current : type; // a stream stays as its consumers made it
}

void Wire::SettleRelays() const
{
    std::ranges::for_each(relays, &CInst::SettleType);
}
