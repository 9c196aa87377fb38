#pragma once

#include "engine/devices/hardware.h"
#include "engine/offline/wave.h"

struct OfflineSetup {
    int sampleRate = 44'100;
    int bufferFrames = 128; ///< MIDI and timers take effect between buffers
    int outputs = 2;
    SampleType type = SampleType::Float32LSB;
    Wave input; ///< what the inputs hear; there are at least two, silent where it has nothing for them
};

/// A sound card without a clock: it plays a buffer whenever it is told to, on the caller's thread, and hands it back.
/// It has one driver, one Direct Sound device and one MIDI input, so a buffer takes the same road as a live one.
class OfflineHardware final : public Hardware {
public:
    explicit OfflineHardware(OfflineSetup setup) : m_setup(std::move(setup)) {}

    /// One buffer of the device that runs, in that device's format; silence when none does.
    Wave PlayBuffer();
    void SendMidi(ByteSpan message) const;

    std::vector<std::string> Names(DeviceKind kind) override
    {
        return kind == DeviceKind::MidiOutput ? std::vector<std::string>{} : std::vector<std::string>{"Offline"};
    }
    std::unique_ptr<AudioDriver> MakeDriver(int id) override;
    PcmError OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream) override;
    std::unique_ptr<MidiInputPort> OpenMidiInput(int id, MidiInputPort::Handler handler) override;

private:
    class Driver;
    class Stream;
    class Input;

    OfflineSetup m_setup;
    std::function<Wave()> m_runningDevice;
    MidiInputPort::Handler m_midiHandler;
};
