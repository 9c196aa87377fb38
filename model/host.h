#pragma once

#include "platform/scope.h"

#include <string>

struct MidiMessage;

/// A controller that a schematic offers to the host studio. An empty name stands for none.
struct ControllerChange {
    std::string oldName, newName;
    float value = 0;
    int index = -1;
};

/// The program that runs this one as its plug-in, and what a schematic tells it, on the user-interface thread. This
/// base class stands for no host. The other direction, sound, MIDI and the song's clock, is engine/host/host_player.h.
class Host {
public:
    enum class Type { None, Vst, Studio };

    virtual ~Host() = default;
    virtual Type GetType() const { return Type::None; }

    /// The sound is silent between these two, as while the program changes.
    virtual void OnSuspend() {}
    virtual void OnResume() {}

    virtual void SendMidi(const MidiMessage& message) {}
    /// The index counts the parameters that can be automated. `isHeld` until the user lets go of the knob.
    virtual void OnParameterChange(int index, float value, bool isHeld) {}
    /// How many programs there are, a name, or which one is current.
    virtual void OnProgramsChanged() {}
    /// The parameters were collected anew.
    virtual void OnPresetTableChanged() {}
    virtual void OnLatencyChange(int samples) {}
    /// The latency of a plug-in within the schematic.
    virtual void OnHostedLatencyChange() {}

    // Only the studio has controllers, and voices of its own.

    /// Answers the controller's index from now on; -1 when there is none.
    virtual int OnControllerChange(const ControllerChange& change) { return change.index; }
    virtual void EndVoice(int handle) {}
};

/// The host of the innermost HostScope. A process has one, since each instance of a plug-in has a process.
Host& CurrentHost();

inline bool HasHost()
{
    return CurrentHost().GetType() != Host::Type::None;
}

inline bool IsPluginMode()
{
    return CurrentHost().GetType() == Host::Type::Vst;
}

inline bool IsHostStudioMode()
{
    return CurrentHost().GetType() == Host::Type::Studio;
}

class HostScope : ScopedValue<Host*> {
public:
    explicit HostScope(Host& host);
};
