#include "engine/host/host_values.h"

#include "plugin/block.h"

bool HostValues::Set(const Transport& transport) noexcept
{
    const auto change = [](Value& value, float to) { return value.exchange(to, std::memory_order_relaxed) != to; };
    Song& song = *m_song;
    change(song.samplePosition, transport.samplePosition);
    change(song.quarterNotes, transport.quarterNotes);
    change(song.barStart, transport.barStart);
    return change(song.tempo, transport.tempo) | change(song.numerator, transport.numerator) |
           change(song.denominator, transport.denominator) | change(song.playing, transport.playing) |
           change(song.offline, transport.offline);
}

void HostValues::SetEditorOpen(bool open)
{
    m_editorOpen = open;
    Announce();
}

void HostValues::Announce()
{
    m_listeners.ForEach([](HostListener& listener) { listener.OnHostChange(); });
}
