#pragma once

#include "components/data/holder.h"

/// Counts its triggers, from 0.
class CInstCounter : public CInstRecordedHolder<int, 75> {
    using CInstRecordedHolder::CInstRecordedHolder;
    enum { kIncrement, kReset };

    void L2R_Trigger(int id, int in) override
    {
        m_value = in == kReset ? 0 : std::max(m_value + 1, 0);
        Out(0).SendTrigger(id);
    }
    bool CanRelink(int in) const override { return false; }
};

/// "Counter Advanced": up, down, or to and fro between two limits.
class CInstCounterUpDown : public CInstHolder<int> {
    using CInstHolder::CInstHolder;
    bool KeepsWhenUnlinked() const override { return true; }

    enum Input { kStep, kReset, kMax, kMin, kType, kStart };
    enum Output { kValue, kReachedMax, kReachedMin };
    enum Type { kUp, kDown, kUpAndDown };
    static constexpr int kNoMax = 2'147'483'646;

    void Step();
    void Reset();
    void ReadSetting(int in);
    int Clamped(int value) const { return std::min(std::max(value, m_min), m_max); }

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; }
    void OnInputLinksChanged(int in) override;
    void Refresh() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    int m_max = kNoMax, m_min = 0, m_type = kUp, m_start = 0;
    bool m_goingUp = true;
    bool m_settingsMissing = false;
};

/// Counts through N values at one trigger, with triggers of its own for each.
class CInstIntLoop : public CInstHolder<int> {
    using CInstHolder::CInstHolder;

    enum Input { kCount, kFirst, kStart, kNoLimit };
    enum Output { kValue, kStep, kFinished };

    void L2R_Trigger(int id, int in) override;
    void Run(int id);

    bool m_running = false;
};
