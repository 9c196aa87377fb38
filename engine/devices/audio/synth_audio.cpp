#include "engine/devices/audio/synth_audio.h"

#include "engine/devices/audio/asio_in.h"
#include "engine/devices/audio/asio_out.h"
#include "engine/devices/audio/direct_sound_out.h"
#include "engine/devices/devices.h"
#include "engine/devices/hardware.h"
#include "engine/devices/hidden_devices.h"
#include "engine/streams/stream_engine.h"
#include "model/host.h"
#include "model/synth.h"
#include "platform/messages.h"
#include "platform/threads/clock.h"

namespace {

/// Both locks, for one buffer. Without the engine lock within half of its time it is better to play silence; without
/// the audio lock, only the layers of a note begin apart.
class BufferLocks {
public:
    BufferLocks(CSynth& synth, int frames, float sampleRate, bool& hadAudioLock)
        : m_audio(synth.AudioLock(), std::defer_lock)
    {
        const std::chrono::nanoseconds patience(static_cast<int64_t>(0.5e9 * frames / sampleRate));
        const Clock::time_point deadline = Clock::now() + patience;
        hadAudioLock = m_audio.try_lock_for(hadAudioLock ? patience * 3 / 4 : patience * 0);
        m_engine = std::unique_lock(synth.EngineLock(), deadline - Clock::now());
    }

    explicit operator bool() const { return m_engine.owns_lock(); }

private:
    std::unique_lock<RecursiveLock> m_audio, m_engine;
};

} // namespace

SynthAudio::SynthAudio(CSynth& synth)
    : m_synth(synth), m_engine(StreamsOf(synth)), m_sampleRate(synth.GetSampleRate()),
      m_inputs(m_engine, kMaxAsioChannels)
{
}

void SynthAudio::OnClosing()
{
    ReleaseAsioSynth(*this);
    ReleaseDirectSoundSynth(*this);
}

// Seats

template <class Component>
void SynthAudio::Seat(Component*& seat, Component& newcomer)
{
    if (seat && seat != &newcomer && seat->HasDevice()) {
        if (!newcomer.HasDevice())
            return;
        seat->CloseDevice();
    }
    const std::scoped_lock lock(m_synth.EngineLock());
    seat = &newcomer;
}

template <class Component>
void SynthAudio::Vacate(Component*& seat)
{
    const std::scoped_lock lock(m_synth.EngineLock());
    seat = nullptr;
}

void SynthAudio::Seat(CInstAsioIn& input)
{
    m_asioIns.Add(input);
}

void SynthAudio::Seat(CInstAsioOut& output)
{
    Seat(m_asioOut, output);
}

void SynthAudio::Seat(CInstDirectSoundOut& output)
{
    Seat(m_directSoundOut, output);
}

void SynthAudio::Unseat(const CInstAsioIn& input)
{
    m_asioIns.Remove(input);
    if (!IsAsioSelected())
        StopAsio(Selection::Keep);
}

void SynthAudio::Unseat(const CInstAsioOut& output)
{
    if (m_asioOut != &output)
        return;
    if (m_asioOut->HasDevice())
        lastOutput = LastOutput::Gone;
    Vacate(m_asioOut);
    if (!IsAsioSelected())
        StopAsio(Selection::Keep);
    else if (AsioRunsFor(*this))
        PlayNothing();
}

void SynthAudio::Unseat(const CInstDirectSoundOut& output)
{
    if (m_directSoundOut != &output)
        return;
    if (IsDirectSoundSelected())
        lastOutput = LastOutput::Gone;
    StopDirectSound(Selection::Keep);
    Vacate(m_directSoundOut);
}

int SynthAudio::GetAsioDeviceIndex() const
{
    if (m_asioOut && m_asioOut->HasDevice())
        return m_asioOut->GetSelection();
    const auto selected = std::ranges::find_if(m_asioIns.Members(), &CInstAsioIn::HasDevice);
    return selected != m_asioIns.Members().end() ? (*selected)->GetSelection() : CInstOptionSelector::kNone;
}

const AudioSelector* SynthAudio::GetSelectedOutput() const
{
    if (m_asioOut && m_asioOut->HasDevice())
        return m_asioOut;
    return IsDirectSoundSelected() ? m_directSoundOut : nullptr;
}

void SynthAudio::NoteLastOutput()
{
    if (const AudioSelector* output = GetSelectedOutput())
        lastOutput = IsHidden(*output) ? LastOutput::Hidden : LastOutput::Schematic;
}

bool SynthAudio::IsDirectSoundSelected() const
{
    return m_directSoundOut && m_directSoundOut->HasDevice();
}

// Starting and stopping

void SynthAudio::StartAsio(int driver)
{
    if (HasHost() || !CurrentHardware().IsThere(DeviceKind::Driver, driver))
        return;
    StopDirectSound(Selection::Clear);
    SetDirectSoundSynth(nullptr); // it may play for another schematic
    if (driver != m_runningDevice)
        AsioStop();
    m_isBusy = !AsioStart(*this, driver);
    if (m_isBusy)
        return UpdateSampleRate();

    m_runningDevice = driver;
    // If an input has started it, the output that played last plays, or another if that one has no sound.
    const auto hasSound = [](const CInstAsioOut* output) { return output && HasSoundToPlay(output); };
    for (DeviceFollower* each : m_synth.Service<DeviceFollowers>().Members())
        if (auto* output = dynamic_cast<CInstAsioOut*>(each); hasSound(output) && !hasSound(m_asioOut))
            Seat(*output);
    m_asioIns.ForEach([&](CInstAsioIn& input) { input.SelectDevice(driver); });
    if (m_asioOut)
        m_asioOut->SelectDevice(driver);
    Play(m_asioOut ? &m_asioOut->Sound() : nullptr);
}

void SynthAudio::StopAsio(Selection selection)
{
    m_isBusy &= IsDirectSoundSelected(); // which may be waiting for its device
    ReleaseAsioSynth(*this);
    if (selection == Selection::Clear)
        m_asioIns.ForEach([](CInstAsioIn& input) { input.CloseDevice(); });
    if (selection == Selection::Clear && m_asioOut)
        m_asioOut->CloseDevice();
    UpdateSampleRate();
}

void SynthAudio::StartDirectSound()
{
    if (HasHost() || !IsDirectSoundSelected() || !m_directSoundOut->IsThere(m_directSoundOut->GetSelection()))
        return;
    StopAsio(Selection::Clear);
    SetAsioSynth(nullptr); // it may play for another schematic
    const int device = m_directSoundOut->GetSelection();
    if (device != m_runningDevice)
        CDXLMain::StopDirectSound();
    m_isBusy = !CDXLMain::StartDirectSound(*this, device);
    if (m_isBusy)
        return;

    m_runningDevice = device;
    Play(&m_directSoundOut->Sound());
}

void SynthAudio::StopDirectSound(Selection selection)
{
    m_isBusy &= IsAsioSelected(); // which may be waiting for its driver
    ReleaseDirectSoundSynth(*this);
    if (selection == Selection::Clear && m_directSoundOut)
        m_directSoundOut->CloseDevice();
}

void SynthAudio::DeselectIfBusy()
{
    if (!m_isBusy)
        return;
    StopAsio(Selection::Clear);
    StopDirectSound(Selection::Clear);
}

void SynthAudio::TryQuietly(const std::function<void()>& start)
{
    const std::string faults = CollectMessages(start);
    if (m_engine.GetRunningOutput() && !faults.empty()) // also of the streams, which are compiled only now
        ShowMessage(faults);
}

void SynthAudio::FollowSelection()
{
    // An ASIO In that is ticked says nothing of the output: another may have played in between.
    const int asioDevice = m_asioOut ? m_asioOut->GetSelection() : GetAsioDeviceIndex();
    if (AsioRunsFor(*this) && asioDevice != m_runningDevice)
        StopAsio(Selection::Keep);
    if (DirectSoundRunsFor(*this) && (!m_directSoundOut || m_directSoundOut->GetSelection() != m_runningDevice))
        StopDirectSound(Selection::Keep);
    if (m_isBusy) // no undo tries it again
        return;
    for (DeviceSelector* output : AudioOutputsOf(m_synth.Root()))
        if (const SoundOutput* playing = m_engine.GetRunningOutput();
            output->GetSelectionCount() > 0 && (!playing || IsHidden(playing->GetOwner())))
            output->SelectAt(output->GetSelection(), DeviceSelector::Notify::No);
    if (!m_engine.GetRunningOutput() && IsAsioSelected())
        SetAsioSynth(this); // for an input
    // A record from before the driver ran has taken channels away.
    m_synth.Service<DeviceFollowers>().ForEach([](DeviceFollower& component) { component.FollowDriver(); });
}

void SynthAudio::Play(SoundOutput* output)
{
    NoteLastOutput();
    m_synth.Service<DeviceFollowers>().ForEach([](DeviceFollower& component) { component.FollowDriver(); });
    UpdateSampleRate();
    if (output)
        output->ReLinkAll(m_synth.NewTriggerId());
    const bool plays = m_engine.GetRunningOutput(); // the device has gone on, and so do the voices
    m_engine.SetRunningOutput(output);
    plays ? m_synth.Compile() : m_synth.ResetVoices();
}

void SynthAudio::PlayNothing()
{
    m_engine.SetRunningOutput(nullptr);
    m_engine.ResetCpuLoad();
}

void SynthAudio::TakeBack(const std::function<void()>& start)
{
    m_isBusy ? TryQuietly(start) : start();
}

void SynthAudio::OnAsioOffered()
{
    if (IsAsioSelected())
        TakeBack([this] { StartAsio(GetAsioDeviceIndex()); });
}

void SynthAudio::OnDirectSoundOffered()
{
    TakeBack([this] { StartDirectSound(); });
}

void SynthAudio::OnAsioStopped()
{
    m_runningDevice = CInstOptionSelector::kNone;
    PlayNothing();
    m_inputs.Empty(); // or another device would play the last samples over and over
}

void SynthAudio::OnDirectSoundStopped()
{
    m_runningDevice = CInstOptionSelector::kNone;
    PlayNothing();
}

BufferSizes SynthAudio::GetAsioBufferSizes() const
{
    return AsioRunsFor(*this) ? AsioGetBufferSizes() : BufferSizes{};
}

void SynthAudio::UpdateSampleRate()
{
    const float deviceRate = AsioRunsFor(*this)          ? AsioGetSampleRate()
                             : DirectSoundRunsFor(*this) ? DirectSoundGetSampleRate()
                                                         : 0;
    m_sampleRate = deviceRate > 0 ? deviceRate : CSynth::kDefaultSampleRate;
    if (!m_synth.IsClosing() && !HasHost())
        m_engine.UpdateSampleRate(m_sampleRate);
}

// The audio thread

void SynthAudio::ProcessAsioBuffer(const AudioBlock& block)
{
    const BufferLocks locks(m_synth, block.frames, m_sampleRate, m_hadAudioLock);
    if (!locks || !m_asioOut)
        return block.Silence();
    for (int first = 0; first < block.frames; first += InputRings::kFrames) {
        const int frames = std::min(block.frames - first, InputRings::kFrames);
        m_inputs.Fill(block.inputs, first, frames);
        m_asioOut->Process(block.outputs, first, frames);
    }
}

void SynthAudio::RenderDirectSound(std::span<int16_t> interleaved)
{
    const BufferLocks locks(m_synth, interleaved.size() / kDirectSoundChannels, m_sampleRate, m_hadAudioLock);
    if (locks)
        m_directSoundOut->Render(interleaved);
    else
        std::ranges::fill(interleaved, 0);
}
