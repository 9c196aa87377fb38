#include "platform/window/dirty_areas.h"

#include <utility>

void DirtyAreas::Add(Rect area)
{
    if (area.IsEmpty())
        return;

    const bool isFull = m_areas.size() == kMostAreas;
    const auto joins = [&](const Rect& other) { return !area.Intersected(other).IsEmpty(); };
    const bool joinsAll = isFull && std::ranges::none_of(m_areas, joins);

    // What has grown may reach an area that it missed before, hence the fresh search each time.
    while (!m_areas.empty()) {
        const auto other = joinsAll ? m_areas.begin() : std::ranges::find_if(m_areas, joins);
        if (other == m_areas.end())
            break;
        area = area.United(*other);
        m_areas.erase(other);
    }
    m_areas.push_back(area);
}

std::vector<Rect> DirtyAreas::Take()
{
    return std::exchange(m_areas, {});
}
