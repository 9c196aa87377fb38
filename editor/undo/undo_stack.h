#pragma once

#include "editor/undo/action.h"

/// The actions in their order, and how many of them are done.
class UndoStack {
public:
    /// Takes one that has just been done, and drops those that could have been redone.
    void Push(Action action);

    /// Null at either end.
    const Action* NextToUndo() const { return m_done > 0 ? &m_actions[m_done - 1] : nullptr; }
    const Action* NextToRedo() const { return m_done < m_actions.size() ? &m_actions[m_done] : nullptr; }
    /// Both answer the one that they step over.
    Action& StepBack() { return m_actions[--m_done]; }
    Action& StepOn() { return m_actions[m_done++]; }

    /// Whether the schematic is as it was last saved.
    bool IsClean() const { return m_clean == m_done; }
    void SetClean(bool clean) { m_clean = clean ? std::optional(m_done) : std::nullopt; }

    /// What an action brought that will never be done again.
    void Abandon(const Action& action);
    /// Destroys those. Running code may have to be replaced for it, so this waits for an action that compiles anyway.
    void DestroyAbandoned();

private:
    std::vector<Action> m_actions;
    size_t m_done = 0;
    std::optional<size_t> m_clean = 0;
    std::vector<WeakRef<CInst>> m_abandoned;
};
