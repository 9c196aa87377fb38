#pragma once

#include "engine/devices/audio/asio_host.h"
#include "engine/devices/audio/direct_sound.h"
#include "engine/streams/input_rings.h"
#include "model/roster.h"
#include "model/synth_service.h"

#include <atomic>

class AudioSelector;
class CInstAsioIn;
class CInstAsioOut;
class CInstDirectSoundOut;
class CSynth;
class SoundOutput;
class StreamEngine;

/// Where one schematic meets the sound card. It starts and stops the two back ends, of which at most one runs, and it
/// is where their buffers enter the engine.
///
/// All inputs hear the driver. One output of each kind has a seat here, and only that one can play.
class SynthAudio final : public SynthService, public AsioOwner, public DirectSoundOwner {
public:
    /// What a stop does to the components' choice of device.
    enum class Selection { Keep, Clear };

    explicit SynthAudio(CSynth& synth);

    void Seat(CInstAsioIn& input);
    /// A newcomer displaces another output that has a device only if it has one itself.
    void Seat(CInstAsioOut& output);
    void Seat(CInstDirectSoundOut& output);
    void Unseat(const CInstAsioIn& input);
    void Unseat(const CInstAsioOut& output);
    void Unseat(const CInstDirectSoundOut& output);

    /// The ASIO input and output share one driver. -1 when neither has one selected.
    int GetAsioDeviceIndex() const;
    bool IsAsioSelected() const { return GetAsioDeviceIndex() >= 0; }
    bool IsDirectSoundSelected() const;
    /// It plays, or waits for its device. Null for none.
    const AudioSelector* GetSelectedOutput() const;

    /// Which output has played last, or has waited for its device. While there is none, that tells why: it has been
    /// turned off, or has left the schematic with its device.
    enum class LastOutput {
        None,
        Schematic, ///< one that the user has placed
        Hidden,    ///< the editor's: see HiddenDevices
        Gone,      ///< one that has left since
    };
    LastOutput lastOutput = LastOutput::None;
    /// Before the one that is selected is turned off, and when it plays.
    void NoteLastOutput();

    /// A start takes the selection from the other back end's components. A device that isn't there, or that another
    /// program has, stays selected, and starts with the next TakeDevices that finds it free.
    void StartAsio(int driver);
    void StopAsio(Selection selection);
    void StartDirectSound();
    void StopDirectSound(Selection selection);
    /// For one that the user has just selected: takes the selection back if its start has failed.
    void DeselectIfBusy();
    /// Starts a device that may still be busy, of which the user has been told.
    void TryQuietly(const std::function<void()>& start);
    /// After an undo, which only selects and deselects devices: stops what plays if it isn't selected any more, and
    /// starts what is, unless an output of the schematic's own plays.
    void FollowSelection();

    /// What the driver hands in.
    const InputRings& Inputs() const { return m_inputs; }

    /// Zeros unless ASIO runs.
    BufferSizes GetAsioBufferSizes() const;
    /// The schematic takes on the rate of the device that runs.
    void UpdateSampleRate();

    void OnClosing() override;

private:
    template <class Component>
    void Seat(Component*& seat, Component& newcomer);
    template <class Component>
    void Vacate(Component*& seat);
    void Play(SoundOutput* output);
    void PlayNothing();
    void TakeBack(const std::function<void()>& start);

    void OnAsioOffered() override;
    void OnAsioStopped() override;
    void OnDirectSoundOffered() override;
    void OnDirectSoundStopped() override;

    // The audio thread's.
    void ProcessAsioBuffer(const AudioBlock& block) override;
    void RenderDirectSound(std::span<int16_t> interleaved) override;

    CSynth& m_synth;
    StreamEngine& m_engine;
    int m_runningDevice = -1; ///< of the back end that runs
    bool m_isBusy = false;    ///< the selected device, when it was last tried
    std::atomic<float> m_sampleRate;
    /// The audio thread's, for the last buffer. If not, the next doesn't wait for it: a note may have opened a dialog.
    bool m_hadAudioLock = true;
    InputRings m_inputs;
    Roster<CInstAsioIn> m_asioIns;

    // They change under the engine lock.
    CInstAsioOut* m_asioOut = nullptr;
    CInstDirectSoundOut* m_directSoundOut = nullptr;
};
