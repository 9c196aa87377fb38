#pragma once

#include "model/walk.h"

/// The components that play some role. Each joins in its Register and leaves in its Unregister.
template <class T>
class Roster {
public:
    void Add(T& member)
    {
        if (!Contains(member))
            m_members.push_back(&member);
    }
    void Remove(const T& member) { std::erase(m_members, &member); }
    bool Contains(const T& member) const { return std::ranges::find(m_members, &member) != m_members.end(); }
    bool IsEmpty() const { return m_members.empty(); }

    /// In the order of joining, for loops that change nothing.
    const std::vector<T*>& Members() const { return m_members; }

    /// For calls that may set off anything: a member that leaves meanwhile is skipped, one that joins waits for the
    /// next round.
    template <class Call>
    void ForEach(Call call) const
    {
        WalkChangingList(m_members, [&](T& member) {
            call(member);
            return true;
        });
    }

private:
    std::vector<T*> m_members;
};
