#pragma once

#include "engine/devices/midi/device_tables.h"
#include "model/synth_service.h"

#include <map>

class CInstMidiExtIn;
class CInstXMidiIn;
class CInstXMidiOut;
class CSynth;
struct MidiMessage;

/// Which component holds which device. A device has one holder at the most.
template <class Component>
class DeviceHolders {
public:
    Component* Of(int deviceId) const { return m_holders.contains(deviceId) ? m_holders.at(deviceId) : nullptr; }
    bool IsHeldByAnother(int deviceId, const Component& asker) const { return Of(deviceId) && Of(deviceId) != &asker; }

    void Claim(int deviceId, Component& holder) { m_holders[deviceId] = &holder; }
    void Release(int deviceId, const Component& holder)
    {
        if (Of(deviceId) == &holder)
            m_holders.erase(deviceId);
    }

private:
    std::map<int, Component*> m_holders;
};

/// Where MIDI enters one schematic: it takes each message to the component that holds its device.
class SynthMidi final : public SynthService, public MidiOwner {
public:
    /// Among the inputs, the computer's keyboard has this id.
    static constexpr int kPcKeyboard = -1;

    explicit SynthMidi(CSynth& synth) : m_synth(synth) {}
    ~SynthMidi() override { ReleaseMidiSynth(*this); }

    DeviceHolders<CInstXMidiIn>& Inputs() { return m_inputs; }
    DeviceHolders<CInstXMidiOut>& Outputs() { return m_outputs; }
    DeviceHolders<CInstMidiExtIn>& ExternalInputs() { return m_externalInputs; } ///< of the keyboard only

    void SendFromKeyboard(const MidiMessage& message);
    /// Ticks "PC Keyboard" on the first MIDI In, or unticks it where it is ticked.
    void ToggleFirstMidiInDevice();

    void OnMidiInShort(int deviceId, int status, int channel, int data1, int data2) override;
    void OnMidiInLong(int deviceId, ByteSpan sysEx) override;
    bool UsesMidiIn(int deviceId) const override { return m_inputs.Of(deviceId); }
    bool UsesMidiOut(int deviceId) const override { return m_outputs.Of(deviceId); }
    void OnMidiOutLost(int deviceId) override;

private:
    CSynth& m_synth;
    DeviceHolders<CInstXMidiIn> m_inputs;
    DeviceHolders<CInstXMidiOut> m_outputs;
    DeviceHolders<CInstMidiExtIn> m_externalInputs;
};
