#pragma once

#include "engine/devices/hidden_devices.h"
#include "engine/devices/midi/device_tables.h"
#include "model/synth_service.h"

#include <map>

class CInstMidiExtIn;
class CInstXMidiIn;
class CInstXMidiOut;
class CSynth;
struct MidiMessage;

/// Which component holds which device. One of the schematic's can hold it, and one of the hidden devices, which is only
/// served while none of the schematic's holds it.
template <class Component>
class DeviceHolders {
public:
    /// The component that the device serves, or null.
    Component* Of(int deviceId) const
    {
        Component* const own = Find({deviceId, false});
        return own ? own : Find({deviceId, true});
    }
    bool Holds(int deviceId, const Component& component) const
    {
        return Find(PlaceOf(deviceId, component)) == &component;
    }
    bool IsHeldByAnother(int deviceId, const Component& asker) const
    {
        return Find(PlaceOf(deviceId, asker)) && !Holds(deviceId, asker);
    }

    void Claim(int deviceId, Component& holder) { m_holders[PlaceOf(deviceId, holder)] = &holder; }
    void Release(int deviceId, const Component& holder)
    {
        if (Holds(deviceId, holder))
            m_holders.erase(PlaceOf(deviceId, holder));
    }

private:
    struct Place {
        int deviceId;
        bool isHidden;
        auto operator<=>(const Place&) const = default;
    };

    static Place PlaceOf(int deviceId, const Component& holder) { return {deviceId, IsHidden(holder)}; }
    Component* Find(Place place) const { return m_holders.contains(place) ? m_holders.at(place) : nullptr; }

    std::map<Place, Component*> m_holders;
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
