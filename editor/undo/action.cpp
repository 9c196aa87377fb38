#include "editor/undo/action.h"

#include "model/wireless/wireless.h"

namespace {

constexpr std::tuple kFields{&InstState::pos,      &InstState::label, &InstState::content, &InstState::types,
                             &InstState::children, &InstState::links, &InstState::shownGui};

/// Calls with each field in which two states differ. Answers whether there was one.
bool ForEachDifference(const InstState& one, const InstState& other, auto visit)
{
    const auto differs = [&](auto field) { return one.*field != other.*field && (visit(field), true); };
    return std::apply([&](auto... fields) { return (int(differs(fields)) + ...) > 0; }, kFields);
}

bool IsWiredAlike(const InstState& one, const InstState& other)
{
    const auto isSameLink = [](const LinkState& a, const LinkState& b) {
        return a.JoinsTheSameAs(b) && a.orderAtEnd == b.orderAtEnd;
    };
    const bool isOnSameChannel = one.label == other.label || !dynamic_cast<CInstWireless*>(one.inst.Get());
    return one.children == other.children && one.types == other.types && isOnSameChannel &&
           std::ranges::equal(one.links, other.links, isSameLink);
}

} // namespace

Action::Action(std::string name, CInstCustom& module, const Snapshot& before, const Snapshot& after)
    : m_name(std::move(name)), m_module(&module)
{
    for (const auto& [inst, state] : before) {
        if (const auto later = after.find(inst); later != after.end()) {
            if (!ForEachDifference(state, later->second, [](auto) {}))
                continue;
            m_rewires |= !IsWiredAlike(state, later->second);
            m_states[kAfter].insert(*later);
        }
        m_states[kBefore].emplace(inst, state);
    }
    for (const auto& entry : after)
        if (!before.contains(entry.first))
            m_states[kAfter].insert(entry);
}

bool Action::IsMoreThanShown() const
{
    return std::ranges::any_of(m_states[kAfter] | std::views::values,
                               [](const InstState& state) { return state.content.values.empty(); });
}

std::vector<WeakRef<CInst>> Action::Newcomers() const
{
    std::vector<WeakRef<CInst>> newcomers;
    for (const auto& [inst, state] : m_states[kAfter])
        if (!m_states[kBefore].contains(inst))
            newcomers.push_back(state.inst);
    return newcomers;
}

void Action::GoTo(Side side, CInstCustom& root, const Aftermath& aftermath)
{
    Snapshot& left = m_states[side == kBefore ? kAfter : kBefore];
    Snapshot goal = TakeSnapshot(root);
    for (auto& [inst, state] : left)
        if (!m_states[side].contains(inst) && goal.contains(inst))
            state = goal.at(inst);
    for (const auto& entry : m_states[side]) {
        const auto [now, isReturning] = goal.insert(entry);
        if (!isReturning && left.contains(entry.first))
            ForEachDifference(entry.second, left.at(entry.first), [&](auto field) {
                left.at(entry.first).*field = std::exchange(now->second.*field, entry.second.*field);
            });
    }
    Restore(root, goal, aftermath);
}
