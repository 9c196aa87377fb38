#include "model/wiring/midi_ways.h"

#include "model/inst.h"
#include "model/wiring/journey.h"
#include "model/wiring/wire.h"
#include "platform/scope.h"

namespace {

/// Else it is a relay's, which hands on what was followed at its source.
bool IsSource(const CInstOutput& output)
{
    Wire wire;
    wire.goesAllTheWay = true;
    wire.AddSource(output);
    return std::ranges::count(wire.sources, &output) > 0;
}

/// Else it makes notes of its own, and may end those that another has begun.
bool HearsNotes(const CInst& component)
{
    return std::ranges::any_of(component.Inputs(),
                               [](const auto& input) { return input->GetType() == ConnectorType::Midi; });
}

} // namespace

MidiWays::End::End(const Connector& end) : owner(&end.GetOwner()), connector(end.GetIndex()) {}

bool MidiWays::End::operator==(const End& other) const
{
    return owner == other.owner.Get() && connector == other.connector;
}

void MidiWays::Release(const Key& key)
{
    const Journey::Cause cause;
    const ScopedValue releasing(m_releasingCause, Journey::current.GetCauseNumber());
    const auto& [component, in] = key.consumer;
    if (component)
        component->L2R_Midi(component->NewTriggerId(), key.release, in);
}

std::vector<MidiWays::End> MidiWays::ConsumersOf(const CInstOutput& source, Branches branches)
{
    Wire wire;
    wire.goesAllTheWay = true;
    wire.onlySelected = branches == Branches::Selected;
    wire.AddConsumersOf(source);
    std::vector<End> consumers;
    for (const CInstInput* consumer : wire.consumers)
        consumers.emplace_back(*consumer);
    return consumers;
}

template <class Condition>
std::vector<MidiWays::Key> MidiWays::TakeIf(std::vector<Key>& keys, Condition condition)
{
    std::vector<Key> taken;
    std::ranges::copy_if(keys, std::back_inserter(taken), condition);
    std::erase_if(keys, condition);
    return taken;
}

template <class Condition>
void MidiWays::ReleaseIf(Condition condition)
{
    for (std::vector<Key>& keys : m_keys)
        for (const Key& key : TakeIf(keys, condition))
            Release(key);
}

bool MidiWays::Follow(const CInstOutput& output, const MidiMessage& message)
{
    if (!message.IsNote() && !message.IsSustain())
        return true;
    std::vector<Key>& keys = m_keys[IndexOf(message)];
    const End source(output);
    const auto isMoved = [&](const Key& key) {
        return key.release.IsOfSameKey(message) && key.release.port == message.port && key.source == source;
    };
    const bool isHeld = std::ranges::any_of(keys, isMoved);
    if (!isHeld && !message.IsPress())
        return !Journey::current.IsCausedBy(m_releasingCause) || !IsSource(output) || !HearsNotes(output.GetOwner());
    if (Journey::current.IsOverdue() || !IsSource(output)) // the links refuse it, or the source was followed
        return true;

    const std::vector<End> consumers = ConsumersOf(output, Branches::Selected);
    const auto isHeard = [&](const Key& key) { return std::ranges::count(consumers, key.consumer) > 0; };
    const std::vector<Key> moved =
        TakeIf(keys, [&](const Key& key) { return isMoved(key) && (isHeard(key) || !message.IsPress()); });
    if (message.IsPress())
        for (const End& consumer : consumers)
            keys.push_back({source, consumer, message.GetRelease()});
    for (const Key& key : moved)
        if (!isHeard(key))
            Release(key);
    return true;
}

std::optional<int16_t> MidiWays::FindPort(const CInstOutput& output, const MidiMessage& message) const
{
    std::optional<int16_t> port;
    for (const Key& key : m_keys[IndexOf(message)])
        if (key.source == End(output) && key.release.IsOfSameKey(message) && !message.IsPress() && port != message.port)
            port = key.release.port;
    return port;
}

bool MidiWays::HoldsKeysFor(const CInst& consumer) const
{
    return std::ranges::any_of(m_keys | std::views::join,
                               [&](const Key& key) { return key.consumer.owner.Get() == &consumer; });
}

void MidiWays::ReleaseLostKeys()
{
    ReleaseIf([](const Key& key) {
        const auto& [owner, output] = key.source;
        return !owner || output >= owner->OutputCount() ||
               std::ranges::count(ConsumersOf(owner->Out(output), Branches::All), key.consumer) == 0;
    });
}

void MidiWays::ReleaseKeysOf(const CInst& source)
{
    ReleaseIf([&](const Key& key) { return key.source.owner.Get() == &source; });
}
