#pragma once

#include "components/data/holder.h"

struct CSMachTransition {
    int event, target;
};

struct CSMachState {
    int number;
    std::vector<CSMachTransition> transitions;
};

/// Its map lists the states, each followed by the events that lead out of it, and where to:
///
///     s1; 5 -> 2;
///     s2; 5 -> 1; 7 -> 3;
///     s3;
///
/// Its value is a state's number. That may be one which the map lacks: the machine then stays where it was.
class CInstStateMachine : public CInstHolder<int> {
public:
    explicit CInstStateMachine(const Placement& placement);
    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }

private:
    enum Input { kControl, kMap, kInit };
    enum Output { kState, kMapCorrect };

    /// What stands before a mistake holds.
    void ParseMap(std::string text);
    void Step(int id);
    void SetCurrentState(int number);

    bool CanRelink(int in) const override { return in != kControl; }
    void L2R_Trigger(int id, int in) override;
    void Refresh() override { L2R_Trigger(NewTriggerId(), kMap); }
    void OnInputLinksChanged(int in) override;
    // Undo brings back the map and the state that were in force. A file has only what is linked to Map.
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    bool R2L_GetBoolean(int id, int out) override { return m_mapCorrect; }

    std::string m_map;
    std::vector<CSMachState> m_states; ///< as the map lists them
    int m_current = 0;                 ///< its position among them
    bool m_mapCorrect = false;
};
