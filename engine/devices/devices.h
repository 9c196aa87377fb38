#pragma once

/// What a program that plays schematics does about their devices.

#include <utility>
#include <vector>

class CInst;
class CInstAllIn;
class CInstAllOut;
class CInstCustom;
class Connector;
class CSynth;
class DeviceSelector;

/// The connectors of a root module that lead to devices.
bool IsAudio(const Connector& connector);
bool IsMidi(const Connector& connector);

/// Those of a root module's ports that have one of these types, each with its channel of a device component. All MIDI
/// shares the first.
template <class Port>
using DeviceChannels = std::vector<std::pair<int, Port*>>;

template <class Port>
DeviceChannels<Port> ChannelsOf(const std::vector<Port*>& ports, bool (*type)(const Connector&))
{
    DeviceChannels<Port> channels;
    for (Port* port : ports)
        if (type(port->Outside()))
            channels.emplace_back(type == IsMidi ? 0 : channels.size(), port);
    if (std::is_same_v<Port, CInstAllOut> && type == IsAudio && channels.size() == 1)
        channels.emplace_back(1, channels[0].second); // for both ears
    return channels;
}

/// Whether an output's inputs are linked. Where its listing goes makes no sound.
bool HasSoundToPlay(const CInst* output);
/// The components within a module that play on a sound card: those that have something to play first, and of these the
/// low-latency ones.
std::vector<DeviceSelector*> AudioOutputsOf(CInstCustom& module);
/// Whether the schematic has one that has something to play.
bool HasAudioOutput(CSynth& synth);

/// Gives a schematic the means to be heard and played: for the root module's audio and MIDI connectors, adds the device
/// components that the schematic doesn't have, and links them to what those connectors lead to.
void AddMissingDeviceComponents(CSynth& synth);

/// The same for a plug-in: those connectors become the host's channels, in their order, and its MIDI.
void AddPluginChannels(CSynth& synth);

/// Unless a device is playing already, starts the first that a module's outputs offer, low-latency drivers first.
/// Answers whether one is, and tells in one message of those that couldn't be opened. Where there is none, the first to
/// come will be.
bool SelectFirstAudioDevice(CInstCustom& module);

/// For the schematic whose window has gained the focus: all devices are now its own.
void TakeDevices(CSynth& synth);

/// To be called now and then for that schematic, since devices come and go. Answers whether any has.
bool FollowDevices(CSynth& synth);
