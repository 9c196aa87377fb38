#pragma once

/// What an upper floor keeps for each schematic: the stream engine, the devices, the keyboard's listeners.
/// CSynth::Service makes one at first need, from a CSynth&, and from then on tells it the following.
class SynthService {
public:
    virtual ~SynthService() = default;

    /// The stream wiring has changed.
    virtual void OnCompile() {}
    virtual void OnResetVoices() {}
    /// Components that are no longer live are about to be destroyed.
    virtual void OnDeleting() {}
    /// A load has ended, and the schematic is compiled.
    virtual void OnLoaded() {}
    /// The schematic is about to be destroyed, and is still whole: the time to stop whatever runs.
    virtual void OnClosing() {}
};
