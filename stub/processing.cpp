// All that the stub does on the host's audio thread. It allocates nothing, and plays silence sooner than wait too long:
// only a bounce waits for a late block, or until a program that has died is started again.

#include "effect.h"
#include "platform/midi/midi_status.h"

#include <algorithm>

using namespace std::chrono_literals;
using vst::Query;

namespace {

/// A bounce must sound the same however busy the machine is.
constexpr auto kOfflinePatience = 20s;
/// Hosts cut blocks down to single frames, which must not mean that there is no time for them.
constexpr int kShortestPeriod = 128;
/// A host that plays live has a few buffers, and may have to fill them all at once.
constexpr int kMostBlocksAhead = 4;
constexpr std::chrono::duration<double> kLongestLead = 1s; ///< it never has as much

} // namespace

void Effect::TakeEvents(const VstEvents& events)
{
    for (const VstEvent* event : std::span(events.events, std::max(events.count, 0))) {
        if (event->type == VstEvent::kMidi) {
            const uint8_t* bytes = reinterpret_cast<const VstMidiEvent*>(event)->bytes;
            m_midiOfBlock.Add(event->frame, ByteSpan(bytes, midi::ShortMessageLength(bytes[0])));
        } else if (event->type == VstEvent::kSysEx) {
            const auto* sysEx = reinterpret_cast<const VstSysExEvent*>(event);
            m_midiOfBlock.Add(event->frame, ByteSpan(sysEx->bytes, std::max(sysEx->size, 0)));
        }
    }
}

void Effect::Process(float** inputs, float** outputs, int frames, Output mode)
{
    if (frames <= 0)
        return;
    Transport transport = AskForTransport();

    // Not every host says when it bounces, but none that plays live does so on an ordinary thread if it can help it, or
    // runs ahead of the clock.
    const intptr_t level = CallHost(Query::GetProcessLevel);
    const Scheduling scheduling = Scheduling::OfThisThread();
    transport.offline = level == vst::kOffline;
    const std::chrono::duration<double> period(std::max({frames, m_blockSize.load(), kShortestPeriod}) / m_sampleRate);
    const std::chrono::duration<double> lead = GetLead(frames);
    const bool isBounce = lead > kMostBlocksAhead * period || transport.offline;
    const bool hasTime = isBounce || (level != vst::kRealTime && !scheduling.IsRealTime());
    const auto patience = hasTime ? kOfflinePatience : std::chrono::round<std::chrono::nanoseconds>(period);
    if (transport.offline || lead == kLongestLead) // one that plays live and catches up must not wait for a start
        ReviveNowAndThen();

    for (int first = 0; first < frames; first += channel::kMostFrames) {
        const int count = std::min(frames - first, channel::kMostFrames);
        // A bounce may begin while a live block is late.
        const bool isIdle = GetChild().IsIdle(hasTime ? patience : 0ns);
        m_midiOfBlock.ForEach([&](int frame, ByteSpan bytes) {
            if (const int inSlice = std::clamp(frame, 0, frames - 1) - first; inSlice >= 0 && inSlice < count)
                m_midiToHandOver.Add(isIdle ? inSlice : 0, bytes);
        });
        if (isIdle)
            Shared().block.scheduling = scheduling;
        const bool played = isIdle && PlaySlice(inputs, first, count, transport.After(first, m_sampleRate), patience);

        if (played) {
            CopySound(outputs, first, count, mode);
            SendEvents(first, count);
            continue;
        }
        if (GetChild().IsDead())
            m_midiToHandOver.Clear(); // or the next would begin with all notes since
        if (mode == Output::Replace)
            for (float* output : std::span(outputs, m_identity.outputs))
                std::fill_n(output + first, count, 0.0f);
    }
    m_midiOfBlock.Clear();
    TellHostOfChanges();
}

/// By how much the host has asked for more sound than time has passed. A lead is soon forgotten when a bounce is over.
std::chrono::duration<double> Effect::GetLead(int frames)
{
    constexpr double kPaceOfForgetting = 1.25;
    const Clock::time_point now = Clock::now();
    const std::chrono::duration<double> asked(frames / m_sampleRate), passed = now - m_lastCall.exchange(now);
    return m_lead = std::clamp(m_lead + asked - kPaceOfForgetting * passed, {}, kLongestLead);
}

Transport Effect::AskForTransport()
{
    using enum VstTimeInfo::Flag;
    const auto* time = reinterpret_cast<const VstTimeInfo*>(
        CallHost(Query::GetTime, 0, kHasQuarterNotes | kHasTempo | kHasBarStart | kHasSignature));
    Transport transport;
    if (!time)
        return transport;
    transport.playing = time->flags & kPlaying;
    transport.samplePosition = time->samplePosition;
    if (time->flags & kHasQuarterNotes)
        transport.quarterNotes = time->quarterNotes;
    if (time->flags & kHasBarStart)
        transport.barStart = time->barStart;
    if (time->flags & kHasTempo && time->tempo > 0)
        transport.tempo = time->tempo;
    if (time->flags & kHasSignature && time->numerator > 0 && time->denominator > 0) {
        transport.numerator = time->numerator;
        transport.denominator = time->denominator;
    }
    return transport;
}

bool Effect::PlaySlice(float** inputs, int first, int frames, const Transport& transport,
                       std::chrono::nanoseconds patience)
{
    channel::Block& block = Shared().block;
    block.frames = frames;
    block.transport = transport;
    block.patience = patience / 4; // the rest is for the sound
    block.midiIn.Clear();
    m_midiToHandOver.ForEach([&](int frame, ByteSpan bytes) { block.midiIn.Add(frame, bytes); });
    m_midiToHandOver.Clear();
    for (int in = 0; in < m_identity.inputs; ++in)
        std::copy_n(inputs[in] + first, frames, block.inputs[in]);
    return GetChild().Play(patience);
}

void Effect::CopySound(float** outputs, int first, int frames, Output mode) const
{
    for (int out = 0; out < m_identity.outputs; ++out) {
        float* target = outputs[out] + first;
        const float* sound = Shared().block.outputs[out];
        if (mode == Output::Add)
            std::transform(sound, sound + frames, target, target, std::plus());
        else
            std::copy_n(sound, frames, target);
    }
}

/// With those of blocks that came back too late. A plug-in sends short messages only.
void Effect::SendEvents(int first, int frames)
{
    Shared().block.midiOut.ForEach([&](int frame, ByteSpan bytes) {
        VstMidiEvent message{};
        message.head.frame = first + std::clamp(frame, 0, frames - 1);
        std::copy_n(bytes.begin(), std::min<size_t>(bytes.size(), 3), message.bytes);
        VstEventList<1> list{1, 0, {&message.head}};
        CallHost(Query::ProcessEvents, 0, 0, &list);
    });
    Shared().block.midiOut.Clear();
}
