#pragma once

#include <utility>

/// Lets a pass through once, however many ways lead here.
class OncePerId {
public:
    /// True for the first call with an id, false for those that repeat it.
    bool Enter(int id) { return std::exchange(m_last, id) != id; }
    bool HasSeen(int id) const { return m_last == id; }

private:
    int m_last = -1; ///< no pass has this id
};
