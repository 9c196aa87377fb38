#pragma once

#include "editor/undo/snapshot.h"
#include "platform/threads/ui_thread.h"

#include <unordered_set>

/// Takes over into a snapshot what timers and other threads change, a MIDI port for one. Then it differs from the
/// living components only by what the user has done. One that both have changed is the user's.
class BackgroundFollower : BackgroundListener {
public:
    /// Brings the snapshot up to date.
    BackgroundFollower(Snapshot& snapshot, CInstCustom& module, Reach reach = Reach::Everything);
    ~BackgroundFollower();

private:
    void OnBackgroundStarts() override;
    void OnBackgroundEnds() override;
    void BeforeChange(CInst& inst);

    Snapshot& m_snapshot;
    std::unordered_set<const CInst*> m_changing;
};
