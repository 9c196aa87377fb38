#pragma once

#include "catalogue/kind.h"
#include "engine/devices/device_follower.h"

#include <memory>
#include <vector>

class CInst;
class CInstCustom;
class CInstInput;
class CInstOutput;
class CLink;
class CSynth;
class DeviceSelector;

/// The means to be heard and played for a schematic that is being edited, and must not get components that the user
/// didn't place. They stand in a module of their own, and are linked to the outside of the root module, so no file ever
/// holds them.
class HiddenDevices final : DeviceFollower {
public:
    /// The schematic must outlive them.
    explicit HiddenDevices(CSynth& synth);
    ~HiddenDevices();

    CInstCustom& Rack() const { return *m_rack; }
    /// Whether the schematic has sound for them to play.
    bool IsNeeded() const;

    /// After an edit, or when devices have come. They make way for the schematic's own once those have something to do,
    /// and the first sound starts the first device. Answers whether that takes a compile.
    bool FollowPorts();
    /// After an edit that rewires nothing, but may have moved a port past another. The outputs stay selected as they
    /// are: one may be ticked that isn't linked yet. Answers whether a link came or went.
    bool Relink();
    /// When the user comes back from another program: that may have kept the first device busy. If none opens now, the
    /// user isn't told again.
    void TryAgain();
    void TogglePcKeyboard();

private:
    void FollowDevices() override { m_hasTried = false; }
    void FollowDriver() override;

    using Ends = std::pair<CInstOutput*, CInstInput*>;

    DeviceSelector& Make(Kind kind, std::string label = {}) const;
    bool IsWanted(const DeviceSelector& device) const;
    std::vector<Ends> WantedLinks() const;
    void MoveSound();
    void ChooseAs(HiddenDevices& other);

    std::unique_ptr<CInstCustom> m_rack;
    /// Each is in the rack while the schematic needs it, and else put aside, with its selection.
    DeviceSelector &m_midiIn, &m_midiOut, &m_asioIn, &m_asioOut, &m_directSoundOut;
    std::vector<std::unique_ptr<CLink>> m_links;
    bool m_playsSound = true;                        ///< else components of the schematic do it
    DeviceSelector* m_lastHiddenOutput = &m_asioOut; ///< the one that played last
    int m_lastDevice = -1;                           ///< none before one has played
    bool m_hasTried = false;                         ///< to start the first device, which edits don't repeat
};

/// Whether a component is one of these. What the schematic's own components select, it leaves to them.
bool IsHidden(const CInst& device);
