#pragma once

#include "editor/undo/snapshot.h"

/// One edit by the user, as the states that its components had before and after it.
///
/// An edit doesn't say what it changes, for it can't know: a new link overwrites a value three modules away. The
/// schematic is compared instead. Only what differed is kept and put back, and what has become of it since, by a MIDI
/// controller or a host, returns when it is done again.
class Action {
public:
    enum Side { kBefore, kAfter };

    /// The module is the one in which the edit is seen. One that reached only a module's children is seen there.
    Action(std::string name, CInstCustom& module, StateChanges changes);

    const std::string& GetName() const { return m_name; }
    CInstCustom* GetModule() const { return m_module.Get(); }
    Reach GetReach() const { return m_reach; }
    bool IsEmpty() const { return m_states[kBefore].empty(); }
    /// Whether it changed more than boxes. Those show what has come over a link, as they do while a schematic plays,
    /// unless the user has typed into one.
    bool IsMoreThanShown() const;
    /// Whether the streams must be compiled anew.
    bool Rewires() const { return m_rewires; }
    /// Those that weren't in the schematic before.
    std::vector<WeakRef<CInst>> Newcomers() const;
    /// The components directly in this module that the edit changes, also by their links or by what is within them.
    /// Those that only keep what has come over a link show nothing of it, unless a module does on its panel, and count
    /// if there are no others.
    InstList FindChanged(const CInstCustom& module) const;

    /// Undoes or redoes it. What leaves the schematic will return as it is now. The snapshot may be an old one, and is
    /// then of what has been gone to.
    void GoTo(Side side, CInstCustom& root, Snapshot& snapshot, const Aftermath& aftermath);

private:
    std::string m_name;
    WeakRef<CInstCustom> m_module;
    Snapshot m_states[2];
    Reach m_reach;
    bool m_rewires = false;
};
