#pragma once

#include "components/data/holder.h"
#include "platform/threads/timer.h"

/// "Slide": follows its target in steps, one at each tick.
class CInstFloatSmooth : public CInstHolder<float> {
public:
    using CInstHolder::CInstHolder;

private:
    enum { kTarget, kRate, kStep, kSet };

    void StartIfNeeded();
    void OnTick();

    void L2R_Trigger(int id, int in) override;
    void Refresh() override;
    void Update(const ValueRequest& request) override;
    void OnInputLinksChanged(int in) override;
    void Register() override { StartIfNeeded(); }
    void Unregister() override { m_timer.Stop(); }

    bool m_hasValue = false;
    float m_target = 0, m_step = 0;
    int m_milliseconds = 0;
    Timer m_timer{[this] { OnTick(); }};
};
