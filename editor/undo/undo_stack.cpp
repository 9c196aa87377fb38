#include "editor/undo/undo_stack.h"

void UndoStack::Push(Action action)
{
    for (; m_actions.size() > m_done; m_actions.pop_back())
        Abandon(m_actions.back());
    if (m_clean > m_done)
        m_clean.reset();
    m_actions.push_back(std::move(action));
    ++m_done;
}

void UndoStack::Abandon(const Action& action)
{
    std::ranges::copy(action.Newcomers(), std::back_inserter(m_abandoned));
}

void UndoStack::DestroyAbandoned()
{
    for (const auto& inst : std::exchange(m_abandoned, {}))
        if (inst && !inst->GetParent()->Contents().Holds(*inst.Get())) // else it goes with its module
            inst->GetParent()->Contents().DeleteInst(*inst.Get());
}
