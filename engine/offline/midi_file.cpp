/*
 * Turns the bytes of a MIDI file into messages with times in seconds. Each track chunk is read
 * into one shared list of events that still count in ticks, with tempo changes among them as
 * events without bytes. Only when all tracks are in the list is it sorted and converted, because a
 * tempo change in one track governs the messages of the others. Reads go through Reader, which
 * throws as soon as a length runs past the bytes it was given.
 */
#include "engine/offline/midi_file.h"

#include "platform/files/files.h"
#include "platform/midi/midi_status.h"

#include <algorithm>
#include <utility>

namespace {

constexpr uint8_t kMetaEvent = 0xFF;
constexpr uint8_t kMetaEndOfTrack = 0x2F;
constexpr uint8_t kMetaTempo = 0x51;
constexpr uint32_t kDefaultMicrosecondsPerBeat = 500'000;
constexpr uint32_t kFormatSequential = 2;

[[noreturn]] void Refuse()
{
    throw FileError("This is not a standard MIDI file, or it is damaged.");
}

/// Big-endian numbers from a run of bytes.
class Reader {
public:
    explicit Reader(ByteSpan bytes) : m_bytes(bytes) {}

    bool AtEnd() const { return m_bytes.empty(); }
    // Reads from a copy, so the position stays where it is; at the end it refuses as Byte does.
    uint8_t Peek() const { return Reader(*this).Byte(); }
    uint8_t Byte() { return Take(1)[0]; }

    ByteSpan Take(uint32_t count)
    {
        if (count > m_bytes.size())
            Refuse();
        const ByteSpan taken = m_bytes.first(count);
        m_bytes = m_bytes.subspan(count);
        return taken;
    }

    // The first byte weighs most: 01 E0 gives 1 * 256 + 224 = 480.
    uint32_t Number(int byteCount)
    {
        uint32_t value = 0;
        for (const uint8_t byte : Take(byteCount))
            value = value << 8 | byte;
        return value;
    }

    /// Seven bits a byte, at most four bytes; the top bit says that another follows.
    uint32_t VariableNumber()
    {
        // For example 81 48: the first byte leaves 1 and asks for more, the second gives 1 * 128 +
        // 72 = 200.
        uint32_t value = 0;
        for (int i = 0; i < 4; ++i) {
            const uint8_t byte = Byte();
            value = value << 7 | (byte & 0x7F);
            if (byte < 0x80)
                return value;
        }
        Refuse();
    }

private:
    ByteSpan m_bytes;
};

/// A message or, with no bytes, a change of tempo.
struct Event {
    uint64_t tick = 0;
    Bytes bytes;
    uint32_t microsecondsPerBeat = 0;
};

Bytes ReadChannelMessage(Reader& track, uint8_t status)
{
    // Also catches a track that begins with a data byte, when the running status is still 0.
    if (!midi::IsChannelStatus(status))
        Refuse();
    Bytes message{status};
    while (std::ssize(message) < midi::ShortMessageLength(status))
        message.push_back(track.Byte() & midi::kDataMask);
    return message;
}

/// Adds a packet to the message that has begun, if any. Answers the message once it is whole.
Bytes JoinSysEx(Bytes& begun, uint8_t status, ByteSpan packet)
{
    // A new start discards a message that was never finished. A continuation without a start is
    // dropped. For example, a start packet 7E 00 and a continuation 09 01 F7 give the one message
    // F0 7E 00 09 01 F7.
    if (status == midi::kSysEx)
        begun = {midi::kSysEx};
    else if (begun.empty())
        return {};
    begun.insert(begun.end(), packet.begin(), packet.end());
    return begun.back() == midi::kEndOfSysEx ? std::exchange(begun, {}) : Bytes();
}

/// Appends the events of a track that begins at `tick`, and answers the tick at which it ends.
uint64_t ReadTrack(Reader track, uint64_t tick, std::vector<Event>& events)
{
    uint8_t runningStatus = 0;
    Bytes sysEx;
    while (!track.AtEnd()) {
        tick += track.VariableNumber();
        // A byte without the top bit is already data, so it stays unread and the status of the
        // last channel message holds.
        const uint8_t status = track.Peek() > midi::kDataMask ? track.Byte() : runningStatus;
        if (status == kMetaEvent) {
            const uint8_t type = track.Byte();
            // The payload is cut out whole, so a type that isn't handled is skipped by its length.
            Reader data(track.Take(track.VariableNumber()));
            if (type == kMetaEndOfTrack)
                break;
            if (type == kMetaTempo)
                events.push_back({tick, {}, data.Number(3)});
        } else if (status == midi::kSysEx || status == midi::kEndOfSysEx) {
            if (Bytes whole = JoinSysEx(sysEx, status, track.Take(track.VariableNumber())); !whole.empty())
                events.push_back({tick, std::move(whole)});
        } else {
            // Only channel messages are remembered, so a meta event or a system-exclusive packet
            // in between leaves the running status as it was.
            runningStatus = status;
            events.push_back({tick, ReadChannelMessage(track, status)});
        }
    }
    return tick;
}

/// The division is ticks a beat or, with its top bit set, minus the frames a second and the ticks a frame.
double SecondsPerTick(uint16_t division, uint32_t microsecondsPerBeat)
{
    // With 480 ticks a beat and 500,000 microseconds, a tick lasts 0.5 / 480 s, about 1.04 ms. For
    // E7 28 the high byte is -25 and the low one 40, so a tick lasts 1 / (25 * 40) s = 1 ms,
    // whatever the tempo.
    const bool countsFrames = division & 0x8000;
    const int ticks = countsFrames ? division & 0xFF : division;
    if (ticks == 0)
        Refuse();
    if (!countsFrames)
        return microsecondsPerBeat / 1e6 / ticks;
    const int frames = -static_cast<int8_t>(division >> 8);
    return 1 / ((frames == 29 ? 29.97 : frames) * ticks);
}

std::vector<TimedMidi> ApplyTempo(std::vector<Event> events, uint16_t division)
{
    // Must be stable: events on the same tick keep the order of their tracks, so a tempo change in
    // the first track comes before the notes there. Sorting also keeps the tick difference below
    // from going under zero.
    std::ranges::stable_sort(events, {}, &Event::tick);
    std::vector<TimedMidi> messages;
    double secondsPerTick = SecondsPerTick(division, kDefaultMicrosecondsPerBeat);
    double tempoSeconds = 0;
    uint64_t tempoTick = 0;
    for (Event& event : events) {
        // Counts from the last tempo change. At 480 ticks a beat, a change at tick 480 to 250,000
        // microseconds falls at 0.5 s, and a message at tick 960 then at 0.5 + 0.25 = 0.75 s.
        const double seconds = tempoSeconds + (event.tick - tempoTick) * secondsPerTick;
        if (event.bytes.empty()) {
            tempoSeconds = seconds;
            tempoTick = event.tick;
            secondsPerTick = SecondsPerTick(division, event.microsecondsPerBeat);
        } else {
            messages.push_back({seconds, std::move(event.bytes)});
        }
    }
    return messages;
}

} // namespace

std::vector<TimedMidi> ParseMidiFile(ByteSpan bytes)
{
    Reader file(bytes);
    if (AsText(file.Take(4)) != "MThd")
        Refuse();
    Reader header(file.Take(file.Number(4)));
    const uint32_t format = header.Number(2);
    const uint32_t trackCount = header.Number(2);
    const uint16_t division = header.Number(2);

    std::vector<Event> events;
    uint64_t lastTrackEnd = 0;
    // Only track chunks count; others are read past. A header that promises more tracks than
    // follow makes Take refuse.
    for (uint32_t tracks = 0; tracks < trackCount;) {
        const bool isTrack = AsText(file.Take(4)) == "MTrk";
        const Reader chunk(file.Take(file.Number(4)));
        if (!isTrack)
            continue;
        lastTrackEnd = ReadTrack(chunk, format == kFormatSequential ? lastTrackEnd : 0, events);
        ++tracks;
    }
    return ApplyTempo(std::move(events), division);
}
