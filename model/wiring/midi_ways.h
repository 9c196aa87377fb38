#pragma once

#include "model/messages/held_keys.h"
#include "model/synth_service.h"
#include "platform/weak_ref.h"

class Connector;
class CInst;
class CInstOutput;
class CSynth;

/// Who holds down which keys for whom. An edit can cut the way in between, and a note whose end can't arrive any more
/// would sound for ever.
class MidiWays final : public SynthService {
public:
    explicit MidiWays(CSynth&) {}

    /// Hears every message that leaves an output.
    void Follow(const CInstOutput& output, const MidiMessage& message);
    /// After an edit.
    void ReleaseLostKeys();

private:
    struct End {
        WeakRef<CInst> owner;
        int connector;

        explicit End(const Connector& end);
        bool operator==(const End& other) const;
    };
    struct Way {
        End source, consumer;
        HeldKeys keys;
    };

    static std::vector<End> ConsumersOf(const CInstOutput& source);

    std::vector<Way> m_ways; ///< those that carry a held key
};
