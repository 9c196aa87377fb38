#pragma once

#include "platform/scope.h"

/// Held while a component says on loading what no file can know: which devices there are, say. Then even those listen
/// who have got their values from their records.
class News {
public:
    static bool IsTold() { return s_told; }

private:
    static inline bool s_told = false;
    ScopedValue<bool> m_scope{s_told, true};
};
