#pragma once

#include <memory>
#include <vector>

class CInstCustom;
class CLink;
class CSynth;

/// The means to be heard and played for a schematic that is being edited, and must not get components that nobody
/// placed. They stand in a module of their own, and are linked to the outside of the root module, so no file ever holds
/// them.
class HiddenDevices {
public:
    /// The schematic must outlive them.
    explicit HiddenDevices(CSynth& synth);
    ~HiddenDevices();

    CInstCustom& Rack() const { return *m_rack; }
    /// Whether the schematic has sound for them to play.
    bool IsNeeded() const { return m_isNeeded; }

    /// After an edit, or when devices have come. They make way for the schematic's own, and the first sound starts the
    /// first device. Answers whether that takes a compile.
    bool FollowPorts();
    /// Takes over the MIDI sources that the user has ticked for another schematic.
    void ChooseAs(const HiddenDevices& other);
    void TogglePcKeyboard();

private:
    bool Stock();
    bool Relink();

    std::unique_ptr<CInstCustom> m_rack;
    std::vector<std::unique_ptr<CLink>> m_links;
    bool m_isNeeded = false;
    bool m_hasStarted = false;
};
