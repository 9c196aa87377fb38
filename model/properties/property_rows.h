#pragma once

#include "model/roster.h"
#include "model/synth_service.h"

class CInst;
class CPropObject;
class CSynth;

/// The rows of a schematic's properties. One shows wherever a View wireless output "Properties" reaches it, and exists
/// only there: not while all such outputs belong to properties panels that are closed.
class PropertyRows : public SynthService {
public:
    explicit PropertyRows(CSynth& synth) : m_synth(synth) {}

    /// Those of live components.
    Roster<CPropObject>& Properties() { return m_properties; }

    /// After every load and edit, and when a panel opens or closes: makes and fills the rows that are to be seen, drops
    /// the others, and gives new ones a free place.
    void Follow();
    /// After the user has typed: a row that took "1,5" then shows the number that came of it.
    void Refill(const CInst& owner);
    /// After the user has moved views of rows, or changed their order.
    void KeepLayouts();

private:
    CSynth& m_synth;
    Roster<CPropObject> m_properties;
};
