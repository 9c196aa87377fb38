#pragma once

#include "model/roster.h"
#include "model/synth_service.h"
#include "platform/memory/low_memory.h"

#include <atomic>

class CSynth;
struct Transport;

/// A component that hands on one of the host's values as an event.
class HostListener {
public:
    /// Any of them may have changed.
    virtual void OnHostChange() = 0;

protected:
    ~HostListener() = default;
};

/// What the host says of its song. Events pull these and generated code reads them, while the audio thread writes.
class HostValues final : public SynthService {
public:
    using Value = std::atomic<float>;
    struct Song {
        Value tempo = 120, numerator = 4, denominator = 4;
        Value playing = 0, offline = 0;
        Value samplePosition = 0, quarterNotes = 0, barStart = 0;
    };

    explicit HostValues(CSynth&) {}

    float Get(Value Song::*value) const { return (*m_song.*value).load(std::memory_order_relaxed); }
    LowPtr<Value> Find(Value Song::*value) const { return m_song.Ptr().To(value); }
    /// On the audio thread. Answers whether there is something for Announce: more than the position has changed.
    bool Set(const Transport& transport) noexcept;

    bool IsEditorOpen() const { return m_editorOpen; }
    void SetEditorOpen(bool open);

    Roster<HostListener>& Listeners() { return m_listeners; }
    void Announce();

private:
    Low<Song> m_song;
    bool m_editorOpen = true; ///< as it always is without a host
    Roster<HostListener> m_listeners;
};
