#include "engine/host/host_player.h"

#include "engine/devices/midi/short_message.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/host/host_channels.h"
#include "engine/host/host_values.h"
#include "engine/streams/program/stream_program.h"
#include "engine/streams/stream_engine.h"

namespace {

bool RunsOn(const Transport& expected, const Transport& now)
{
    const auto course = [](const Transport& at) {
        return std::tie(at.samplePosition, at.tempo, at.numerator, at.denominator, at.playing, at.offline);
    };
    return course(expected) == course(now);
}

} // namespace

HostPlayer::HostPlayer(CSynth& synth, std::function<void()> catchUp)
    : m_synth(synth), m_engine(StreamsOf(synth)), m_values(synth.Service<HostValues>()),
      m_inputs(synth.Service<HostInputs>()), m_catchUp(std::move(catchUp))
{
    m_message.reserve(MidiBlock::kCapacity);
}

void HostPlayer::SetSampleRate(int rate)
{
    if (m_engine.UpdateSampleRate(rate))
        Restart();
}

void HostPlayer::Restart()
{
    m_synth.ResetVoices(); // which compiles
    m_framesIntoGrid = 0;
    if (m_bounceClock.IsRunning())
        m_bounceClock.Start();
}

void HostPlayer::SendMidi(const MidiMessage& message)
{
    const midi::CShortMsg wire(message);
    if (message.sysEx.size() <= MidiBlock::kCapacity)
        m_midiOut.Push(message.sysEx.empty() ? wire.Wire() : message.sysEx);
}

void HostPlayer::Deliver()
{
    const uint32_t asked = m_deliveriesAsked;
    if (Scheduling::OfThisThread().IsRealTime()) // a loan of AwaitDelivery's
        UseAnyProcessor(ThisThread());           // or the threads that start here would all keep to this one
    KeepTime();
    m_catchUp();
    m_values.Announce();
    const auto automating = m_synth.Automating();
    for (Bytes bytes; m_midiIn.Pop(bytes);) {
        const MidiMessage message =
            bytes[0] == midi::kSysEx ? MidiMessage{.sysEx = bytes} : midi::CShortMsg(bytes).ToMessage();
        m_synth.Service<SynthMidi>().SendFromKeyboard(message); // in whose place the host stands
    }
    if (m_bounceClock.IsRunning())
        m_bounceClock.RunPendingWork(m_synth.GetSampleRate());
    m_deliveriesDone.Set(asked);
}

void HostPlayer::KeepTime()
{
    if (!m_isBouncing)
        return m_bounceClock.Stop();
    if (!m_bounceClock.IsRunning())
        m_bounceClock.Start();
    if (m_bounceBegins.exchange(false))
        Restart(); // or it would hold what timers have done until now
    m_bounceClock.CatchUp(m_synth.GetSampleRate());
}

// ---- The audio thread -----------------------------------------------------------------------------------------------

void HostPlayer::Process(const HostBlock& block) noexcept
{
    m_patience = block.patience;
    m_isBouncing = block.transport.offline;
    if (m_isBouncing && !m_expected.offline)
        m_bounceBegins = true;
    size_t position = 0;
    std::optional<MidiBlock::Event> event = block.midiIn.Read(position);
    const auto frameOfEvent = [&] { return event ? std::min(event->frame, block.frames - 1) : block.frames; };
    // A host that runs ahead of the clock may let go of a key before an earlier block's delivery has even begun.
    const bool runsAhead = m_patience > std::chrono::duration<double>(block.frames / m_synth.GetSampleRate());
    const bool isOwed = runsAhead && m_deliveriesDone.Get() != m_deliveriesAsked;

    for (int frame = 0; frame < block.frames;) {
        bool hasNews = FollowTransport(block.transport, frame) || (frame == 0 && (block.hasChanges || isOwed)) ||
                       (m_isBouncing && m_framesIntoGrid == 0 && m_bounceClock.IsDue());
        for (; frameOfEvent() <= frame; event = block.midiIn.Read(position)) {
            if (midi::IsChannelStatus(event->bytes[0]) || event->bytes[0] == midi::kSysEx)
                hasNews |= m_midiIn.Push(event->bytes);
        }
        if (hasNews)
            AwaitDelivery();
        while (m_midiOut.Pop(m_message))
            block.midiOut.Add(frame, m_message);

        const int count = std::min(frameOfEvent() - frame, kGrid - m_framesIntoGrid);
        Render(block, frame, count);
        frame += count;
    }
    m_expected = block.transport.After(block.frames, m_synth.GetSampleRate());
}

void HostPlayer::Rest() noexcept
{
    if (m_isBouncing.exchange(false))
        m_bell.Ring();
}

/// At once when it jumps, and else on the grid. Answers whether the schematic must be told.
bool HostPlayer::FollowTransport(const Transport& transport, int frame) noexcept
{
    const bool isDue = m_framesIntoGrid == 0 || (frame == 0 && !RunsOn(m_expected, transport));
    return isDue && m_values.Set(transport.After(frame, m_synth.GetSampleRate()));
}

void HostPlayer::AwaitDelivery() noexcept
{
    const uint32_t number = ++m_deliveriesAsked;
    if (ThisThread() == m_uiThread)
        return Deliver();

    const Clock::time_point start = Clock::now();
    const PriorityLoan loan(m_uiThread);
    m_bell.Ring();
    m_deliveriesDone.WaitFor(number, start + m_patience);
    m_patience -= Clock::now() - start;
}

void HostPlayer::Render(const HostBlock& block, int first, int frames) noexcept
{
    std::array<float*, StreamProgram::kMaxChannels> outputs;
    std::ranges::transform(block.outputs, outputs.begin(), [first](float* output) { return output + first; });
    const std::span channels = std::span(outputs).first(block.outputs.size());
    m_framesIntoGrid = (m_framesIntoGrid + frames) % kGrid;
    m_bounceClock.Count(frames);

    const std::unique_lock lock(m_synth.EngineLock(), block.patience);
    if (!lock) {
        for (float* channel : channels)
            std::fill_n(channel, frames, 0.0f);
        return;
    }
    const std::vector<HostInput*>& singles = m_inputs.ofPlugin.Members();
    for (size_t channel = 0; channel < std::min(singles.size(), block.inputs.size()); ++channel)
        singles[channel]->Rings().Fill(block.inputs.subspan(channel, 1), first, frames);
    if (!m_inputs.ofStudio.IsEmpty())
        m_inputs.ofStudio.Members().back()->Rings().Fill(block.inputs, first, frames);

    m_engine.RenderSamples(channels, frames);
    if (m_framesIntoGrid == 0)
        m_engine.EndBuffer();
}
