/*
 * Plays a schematic by asking the offline hardware for one buffer after another and gathering the
 * sound until there is enough. The constructor first drops the choices of other devices, then adds
 * what is missing and selects the offline devices, and last settles the format that all later
 * buffers must have. Play alternates between sending due MIDI, running the pending user-interface
 * work and playing a buffer. Frames beyond the requested length stay in m_unclaimed and open the
 * next call.
 */
#include "engine/offline/offline_player.h"

#include "catalogue/kinds.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/device_selector.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "platform/text/text.h"
#include "platform/threads/ui_thread.h"

#include <cmath>

namespace {

/// Memory must hold the sound, and then its file.
constexpr double kMostBytes = 512 << 20;
constexpr double kSecondsToRingOn = 2;

// Called while the members are being built, so a bad setup throws before the synth has been
// touched.
const OfflineSetup& Checked(const OfflineSetup& setup)
{
    const auto check = [](const char* what, int value, int least, int most) {
        if (value < least || value > most)
            throw std::runtime_error(Format("The %s must be from %d to %d.", what, least, most));
    };
    check("sample rate", setup.sampleRate, 1'000, 768'000);
    check("buffer size", setup.bufferFrames, 1, 65'536);
    check("number of channels", setup.outputs, 1, kMaxAsioChannels - 1);
    if (setup.input.channels > 0 && setup.input.sampleRate != setup.sampleRate)
        throw std::runtime_error(
            Format("The input is sampled at %d Hz, not %d.", setup.input.sampleRate, setup.sampleRate));
    return setup;
}

/// The components made their lists, and their choices, on other hardware.
void ForgetOtherDevices(CInstCustom& module)
{
    for (const auto& inst : module.Insts()) {
        auto* selector = dynamic_cast<DeviceSelector*>(inst.get());
        if (!selector)
            continue;
        // The options of a MIDI In below its first device don't stand for devices, so they stay
        // selected.
        const int firstDevice = dynamic_cast<CInstXMidiIn*>(selector) ? CInstXMidiIn::OptionOf(0) : 0;
        for (const int option : selector->SelectedOptions())
            if (option >= firstDevice)
                selector->Deselect(option);
        selector->FillOptions();
    }
}

} // namespace

OfflinePlayer::OfflinePlayer(CSynth& synth, const OfflineSetup& setup)
    : m_hardware(Checked(setup)), m_sampleRate(setup.sampleRate)
{
    synth.Root().ForEachModule(ForgetOtherDevices);
    AddMissingDeviceComponents(synth);
    if (auto* midiIn = static_cast<CInstXMidiIn*>(synth.Root().FindInstByKind(Kind::MidiIn)))
        midiIn->SelectAt(CInstXMidiIn::OptionOf(0), CInstXMidiIn::Notify::Yes);
    if (!SelectFirstAudioDevice(synth.Root()))
        throw std::runtime_error("The schematic has no audio output.");
    if (synth.GetSampleRate() != m_sampleRate)
        throw std::runtime_error("The schematic plays through Direct Sound, which runs at 44100 Hz only.");
    // Still without data, this fixes the format against which PlayBuffer checks what it gets.
    if (synth.Service<SynthAudio>().IsDirectSoundSelected())
        m_unclaimed = {kDirectSoundRate, kDirectSoundChannels, SampleType::Int16LSB};
    else
        m_unclaimed = {setup.sampleRate, setup.outputs, setup.type};
}

Wave OfflinePlayer::Play(double seconds, std::span<const TimedMidi> midi)
{
    const double frames = std::round(seconds * m_sampleRate);
    // Written as a negation so that NaN is refused too. For stereo floats, 8 bytes a frame, the
    // limit is 67,108,864 frames, about 25 minutes at 44,100 Hz. It also keeps the count within an
    // int for TakeFront.
    if (!(frames >= 0 && frames * m_unclaimed.BytesPerFrame() <= kMostBytes))
        throw std::runtime_error("That much sound doesn't fit into memory.");

    const auto sendUpTo = [&](double frame) {
        // Stops at the first message that is not yet due, so the messages must come in order of
        // time. With buffers of 128 frames, one due at frame 130 waits for the buffer that begins
        // at 256.
        for (; !midi.empty() && std::round(midi.front().seconds * m_sampleRate) <= frame; midi = midi.subspan(1))
            m_hardware.SendMidi(midi.front().bytes);
        RunPendingUiWork();
    };
    // Frames left from the last call count first: after 100 frames out of a buffer of 128, the
    // next call begins with the 28 that remain.
    while (m_unclaimed.Frames() < frames) {
        sendUpTo(m_unclaimed.Frames());
        PlayBuffer();
    }
    // Messages due after the start of the last buffer go out now and are heard in the next call.
    // Those later than the end are not sent.
    sendUpTo(frames);
    return m_unclaimed.TakeFront(frames);
}

void OfflinePlayer::PlayBuffer()
{
    const Wave buffer = m_hardware.PlayBuffer();
    if (buffer.type != m_unclaimed.type || buffer.channels != m_unclaimed.channels)
        throw std::runtime_error("The schematic changed its audio device while it played.");
    m_unclaimed.data.insert(m_unclaimed.data.end(), buffer.data.begin(), buffer.data.end());

    m_framesPlayed += buffer.Frames();
    // Takes the total, not the length of this buffer, so rounding can't add up over a long run.
    m_time.AdvanceTo(m_framesPlayed, m_sampleRate);
}

double SecondsToHearAll(const Wave& input, std::span<const TimedMidi> midi)
{
    // The last message is taken for the latest, so these too must be in order of time.
    const double inputSeconds = static_cast<double>(input.Frames()) / input.sampleRate;
    return std::max(inputSeconds, midi.empty() ? 0 : midi.back().seconds) + kSecondsToRingOn;
}
