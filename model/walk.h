#pragma once

#include <algorithm>
#include <vector>

/// Visits the members of a list that the visits themselves may change, for as long as they answer true.
/// A member that leaves meanwhile is skipped, and one that joins waits for the next walk.
template <class T, class Visit>
void WalkChangingList(const std::vector<T*>& list, Visit visit)
{
    if (list.size() == 1) { // the usual case needs no copy
        visit(*list.front());
        return;
    }
    const std::vector<T*> atStart = list;
    for (size_t i = 0; i < atStart.size(); ++i) {
        const bool stillThere = (i < list.size() && list[i] == atStart[i]) || std::ranges::count(list, atStart[i]) > 0;
        if (stillThere && !visit(*atStart[i]))
            return;
    }
}
