#include "editor/undo/action.h"

#include "model/wireless/wireless.h"

namespace {

bool IsWiredAlike(const InstState& one, const InstState& other)
{
    const auto isSameLink = [](const LinkState& a, const LinkState& b) {
        return a.JoinsTheSameAs(b) && a.orders.end == b.orders.end;
    };
    const bool isOnSameChannel = one.label == other.label || !dynamic_cast<CInstWireless*>(one.inst.Get());
    return one.children == other.children && one.types == other.types && isOnSameChannel &&
           std::ranges::equal(one.links, other.links, isSameLink);
}

template <class Field>
void Replace(Field& now, Field& origin, const Field& goal)
{
    origin = std::exchange(now, goal);
}

/// Of an array or a parameter, only the entries that the edit has changed. What was played into others since stays.
void Replace(InstContent& now, InstContent& origin, const InstContent& goal)
{
    const auto withoutNumbers = [](InstContent content) {
        for (const size_t at : content.numbers)
            std::fill_n(content.record.begin() + at, 4, 0);
        return content;
    };
    const InstContent rest = withoutNumbers(now);
    if (rest != withoutNumbers(origin) || rest != withoutNumbers(goal)) {
        origin = std::exchange(now, goal);
        return;
    }
    for (const size_t at : now.numbers) {
        const auto number = [at](auto& content) { return std::span(content.record).subspan(at, 4); };
        if (!std::ranges::equal(number(origin), number(goal))) {
            std::ranges::copy(number(now), number(origin).begin());
            std::ranges::copy(number(goal), number(now).begin());
        }
    }
}

/// A component that isn't in the goal will return as it is now.
void KeepWhatLeaves(const Snapshot& now, Snapshot& origin, const Snapshot& goal)
{
    for (auto& [inst, state] : origin)
        if (!goal.contains(inst) && now.contains(inst))
            state = now.at(inst);
}

/// Only in what the edit has changed, and `origin` gets what was there.
void Replace(Snapshot& now, Snapshot& origin, const Snapshot& goal)
{
    for (const auto& entry : goal) {
        const auto [state, isReturning] = now.insert(entry);
        if (!isReturning && entry.second.inst && origin.contains(entry.first))
            entry.second.ForEachDifference(origin.at(entry.first), [&](auto field) {
                Replace(state->second.*field, origin.at(entry.first).*field, entry.second.*field);
            });
    }
}

/// What has changed beyond the goal becomes a part of the edit, so that the way back undoes it.
void AddWhatFollowed(const StateChanges& followed, Snapshot& origin, Snapshot& goal)
{
    for (const auto& [inst, before] : followed.before) {
        const auto after = followed.after.find(inst);
        if (after == followed.after.end() || origin.contains(inst) != goal.contains(inst))
            continue;
        InstState& there = origin.try_emplace(inst, before).first->second;
        InstState& here = goal.try_emplace(inst, before).first->second;
        before.ForEachDifference(after->second, [&](auto field) {
            if (there.*field == here.*field)
                there.*field = before.*field, here.*field = after->second.*field;
        });
    }
}

} // namespace

Action::Action(std::string name, CInstCustom& module, StateChanges changes)
    : m_name(std::move(name)), m_module(&module), m_states{std::move(changes.before), std::move(changes.after)},
      m_reach(changes.reach)
{
    m_rewires = std::ranges::any_of(m_states[kBefore], [&](const auto& entry) {
        const auto later = m_states[kAfter].find(entry.first);
        return later != m_states[kAfter].end() && !IsWiredAlike(entry.second, later->second);
    });
}

bool Action::IsMoreThanShown() const
{
    return std::ranges::any_of(m_states[kAfter] | std::views::values,
                               [](const InstState& state) { return state.values.empty(); });
}

std::vector<WeakRef<CInst>> Action::Newcomers() const
{
    std::vector<WeakRef<CInst>> newcomers;
    for (const auto& [inst, state] : m_states[kAfter])
        if (!m_states[kBefore].contains(inst))
            newcomers.push_back(state.inst);
    return newcomers;
}

InstList Action::FindChanged(const CInstCustom& module) const
{
    const auto isSeen = [this](const CInst* inst) {
        if (!m_states[kBefore].contains(inst) || !m_states[kAfter].contains(inst))
            return true;
        InstState state = m_states[kBefore].at(inst);
        state.content = m_states[kAfter].at(inst).content;
        return !state.values.empty() || state.ForEachDifference(m_states[kAfter].at(inst), [](auto) {});
    };
    InstList changed, unseen;
    for (const Snapshot& states : m_states)
        for (const auto& [key, state] : states) {
            CInst* inst = state.inst.Get();
            while (inst && inst->GetParent() != &module)
                inst = inst->GetParent();
            if (inst && inst->IsLive())
                (inst != key || isSeen(key) ? changed : unseen).push_back(inst);
        }
    if (changed.empty())
        changed = unseen;

    const auto before = m_states[kBefore].find(&module), after = m_states[kAfter].find(&module);
    if (before == m_states[kBefore].end() || after == m_states[kAfter].end())
        return changed;
    std::vector<LinkState> links = before->second.links; // that differ
    for (const LinkState& link : after->second.links)
        if (std::erase(links, link) == 0)
            links.push_back(link);
    for (const auto& inst : module.Insts())
        if (std::ranges::any_of(links, [&](const LinkState& link) {
                return link.start.inst == inst.get() || link.end.inst == inst.get();
            }))
            changed.push_back(inst.get());
    return changed;
}

void Action::GoTo(Side side, CInstCustom& root, Snapshot& snapshot, const Aftermath& aftermath)
{
    Snapshot &origin = m_states[side == kBefore ? kAfter : kBefore], &goal = m_states[side];
    CInstCustom& outermost = m_reach == Reach::Everything ? root : *m_module.Get();
    BringUpToDate(snapshot, outermost, m_reach);
    KeepWhatLeaves(snapshot, origin, goal);
    Replace(snapshot, origin, goal);
    Restore(outermost, snapshot, aftermath, m_reach);
    aftermath.adapt();
    AddWhatFollowed(ChangesSince(snapshot, outermost, m_reach), origin, goal);
}
