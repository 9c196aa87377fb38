#include "model/wiring/midi_ways.h"

#include "model/inst.h"
#include "model/wiring/wire.h"

MidiWays::End::End(const Connector& end) : owner(&end.GetOwner()), connector(end.GetIndex()) {}

bool MidiWays::End::operator==(const End& other) const
{
    return owner == other.owner.Get() && connector == other.connector;
}

std::vector<MidiWays::End> MidiWays::ConsumersOf(const CInstOutput& source)
{
    Wire wire;
    wire.goesAllTheWay = true;
    wire.AddConsumersOf(source);
    std::vector<End> consumers;
    for (const CInstInput* consumer : wire.consumers)
        consumers.emplace_back(*consumer);
    return consumers;
}

void MidiWays::Follow(const CInstOutput& output, const MidiMessage& message)
{
    if (!HeldKeys::AreMovedBy(message))
        return;
    Wire wire;
    wire.goesAllTheWay = true;
    wire.AddSource(output);
    if (std::ranges::count(wire.sources, &output) == 0) // a relay, which only hands on what has been seen here
        return;

    const End source(output);
    for (const End& consumer : ConsumersOf(output))
        if (std::ranges::none_of(m_ways,
                                 [&](const Way& way) { return way.source == source && way.consumer == consumer; }))
            m_ways.push_back({source, consumer, {}});
    for (Way& way : m_ways)
        if (way.source == source)
            way.keys.Follow(message);
    std::erase_if(m_ways, [](const Way& way) { return way.keys.AreNone(); });
}

void MidiWays::ReleaseLostKeys()
{
    const auto isCut = [](const Way& way) {
        const auto& [owner, output] = way.source;
        return !owner || output >= owner->OutputCount() ||
               std::ranges::count(ConsumersOf(owner->Out(output)), way.consumer) == 0;
    };
    std::vector<Way> cut;
    std::ranges::copy_if(m_ways, std::back_inserter(cut), isCut);
    std::erase_if(m_ways, isCut);
    for (Way& way : cut)
        for (const MidiMessage& ending : way.keys.TakeEndings())
            if (CInst* consumer = way.consumer.owner.Get())
                consumer->L2R_Midi(consumer->NewTriggerId(), ending, way.consumer.connector);
}
