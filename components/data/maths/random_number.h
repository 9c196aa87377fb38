#pragma once

#include "components/data/holder.h"
#include "platform/random.h"

#include <ctime>

/// "Random Number". All of them draw from one sequence.
class CInstFloatRand : public CInstRecordedHolder<int> {
public:
    explicit CInstFloatRand(const Placement& placement) : CInstRecordedHolder(placement) { m_value = s_random.Next(); }

private:
    enum { kGet, kSeed };

    void L2R_Trigger(int id, int in) override
    {
        if (in == kSeed) {
            const int seed = In(kSeed).GetInt(id);
            s_random = Random(seed != 0 ? seed : std::time(nullptr));
        } else if (m_trigger.Enter(id)) {
            m_value = s_random.Next();
            Out(0).SendTrigger(id);
        }
    }

    static inline Random s_random{1};
    OncePerId m_trigger;
};
