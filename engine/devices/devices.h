#pragma once

/// What a program that plays schematics does about their devices.

class CSynth;

/// Whether the schematic has a component that plays on a sound card.
bool HasAudioOutput(CSynth& synth);

/// Gives a schematic the means to be heard and played: for the root module's audio and MIDI connectors, adds the device
/// components that the schematic doesn't have, and links them to what those connectors lead to.
void AddMissingDeviceComponents(CSynth& synth);

/// Unless a device is selected already, starts the first there is, low-latency drivers first. Answers whether one is.
bool SelectFirstAudioDevice(CSynth& synth);

/// For the schematic whose window has gained the focus: all devices are now its own.
void TakeDevices(CSynth& synth);
