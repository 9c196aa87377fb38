#pragma once

/// What a program that plays schematics does about their devices.

#include <memory>
#include <vector>

class CInstCustom;
class CLink;
class CSynth;

/// Whether the schematic has a component that plays on a sound card.
bool HasAudioOutput(CSynth& synth);

/// Gives a schematic the means to be heard and played: for the root module's audio and MIDI connectors, adds the device
/// components that the schematic doesn't have, and links them to what those connectors lead to.
void AddMissingDeviceComponents(CSynth& synth);

/// The same for a plug-in: those connectors become the host's channels, in their order, and its MIDI.
void AddPluginChannels(CSynth& synth);

/// Unless a device is selected already, starts the first there is, low-latency drivers first. Answers whether one is.
bool SelectFirstAudioDevice(CSynth& synth);

/// For the schematic whose window has gained the focus: all devices are now its own.
void TakeDevices(CSynth& synth);

/// The same means for a schematic that is being edited, and must not get components that nobody placed. They stand in a
/// module of their own, and are linked to the outside of the root module, so no file ever holds them.
class HiddenDevices {
public:
    /// The schematic must outlive them.
    explicit HiddenDevices(CSynth& synth);
    ~HiddenDevices();

    CInstCustom& Rack() const { return *m_rack; }
    /// Whether the schematic has sound for them to play.
    bool IsNeeded() const { return m_isNeeded; }

    /// After an edit. They make way for the schematic's own, and the first sound starts the first device. Answers
    /// whether that takes a compile.
    bool FollowPorts();
    /// Takes over the MIDI sources that the user has ticked for another schematic.
    void ChooseAs(const HiddenDevices& other);
    void TogglePcKeyboard();

private:
    bool Stock();

    std::unique_ptr<CInstCustom> m_rack;
    std::vector<std::unique_ptr<CLink>> m_links;
    bool m_isNeeded = false;
    bool m_hasStarted = false;
};
