#pragma once

#include "model/messages/midi_message.h"
#include "model/synth_service.h"
#include "platform/weak_ref.h"

#include <array>
#include <optional>
#include <vector>

class Connector;
class CInst;
class CInstOutput;
class CSynth;

/// The keys that are held down: by which output, and for which consumer. The end of a note reaches every component that
/// has heard it begin, even if a selector has switched since, or a link or the sending component has gone.
class MidiWays final : public SynthService {
public:
    explicit MidiWays(CSynth&) {}

    /// For every message that leaves an output, before the links carry it. Says whether they should: what a lost key
    /// sets off ends where no key is held, or each would go round every loop behind it.
    bool Follow(const CInstOutput& output, const MidiMessage& message);
    /// Where the output has begun the note that this message ends: on its own port, or else on another.
    std::optional<int16_t> FindPort(const CInstOutput& output, const MidiMessage& message) const;
    /// Whether a key is down that this component has heard.
    bool HoldsKeysFor(const CInst& consumer) const;

    /// After an edit.
    void ReleaseLostKeys();
    /// For a component that can't end its notes any more.
    void ReleaseKeysOf(const CInst& source);

private:
    struct End {
        WeakRef<CInst> owner;
        int connector;

        explicit End(const Connector& end);
        bool operator==(const End& other) const;
    };
    struct Key {
        End source, consumer;
        MidiMessage release;
    };

    enum class Branches { Selected, All };
    static std::vector<End> ConsumersOf(const CInstOutput& source, Branches branches);
    template <class Condition>
    static std::vector<Key> TakeIf(std::vector<Key>& keys, Condition condition);
    template <class Condition>
    void ReleaseIf(Condition condition);
    /// To the consumer, past all links.
    void Release(const Key& key);

    /// A few chords in a row hold thousands, and each message looks for its own: the notes stand apart.
    static constexpr size_t kNotes = 128;
    static size_t IndexOf(const MidiMessage& message) { return message.data1 % kNotes; }
    std::array<std::vector<Key>, kNotes> m_keys;
    uint64_t m_releasingCause = 0;
};
