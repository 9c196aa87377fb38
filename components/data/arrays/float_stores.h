/// The other ways to keep Floats: a stack, a history, a drawing, and the superseded arrays of a fixed size.
#pragma once

#include "components/data/holder.h"

#include <deque>

class CInstFloatStack : public CInst {
    using CInst::CInst;
    enum Input { kValue, kPush, kPop };
    enum Output { kTop, kCount };

    bool CanRelink(int in) const override { return in == kValue; } // no record holds what is pushed and popped
    void L2R_Trigger(int id, int in) override;
    float R2L_GetFloat(int id, int out) override { return out == kTop && !m_stack.empty() ? m_stack.back() : 0; }
    int R2L_GetInt(int id, int out) override { return out == kCount ? m_stack.size() : 0; }

    FloatArray m_stack;
};

/// "Float History": each value that is added pushes out the oldest.
class CInstFloatArrayHistory : public CInstHolder<FloatArray> {
    using CInstHolder::CInstHolder;
    bool KeepsWhenUnlinked() const override { return true; }
    enum { kSize, kValue, kAdd, kReverse };

    void L2R_Trigger(int id, int in) override;
    void Update(const ValueRequest& request) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::deque<float> m_history; ///< the latest first
    ValueRecord<FloatArray> m_record;
    std::optional<bool> m_isReversed; ///< of m_value; none while that is out of date
};

/// Joins the points of a drag by straight lines.
class CInstFloatArrayDraw : public CInstRecordedHolder<FloatArray> {
    using CInstRecordedHolder::CInstRecordedHolder;
    enum { kSize, kIndex, kValue, kDragging, kSet, kReplace };

    struct Mark {
        int index;
        float value;
    };

    void L2R_Trigger(int id, int in) override;
    void Drag(int id);
    /// Leaves the end to the next line. Answers whether anything has changed.
    bool DrawLine(Mark from, Mark to);
    void Replace(int id);

    std::optional<Mark> m_anchor; ///< during a drag
};

/// Its output is the entry at its index.
class CInstFloatArray : public CInstHolder<float> {
    using CInstHolder::CInstHolder;
    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }
    enum { kSize, kIndex, kValue };

    bool RecordHolds(int in) const override { return in != kIndex; }
    void L2R_Trigger(int id, int in) override;
    void SaveExtra(ArchiveWriter& archive) override { m_record.Store(archive, m_entries); }
    void LoadExtra(ArchiveReader& archive, int version) override { m_record.Restore(archive, m_entries); }

    FloatArray m_entries;
    ValueRecord<FloatArray> m_record;
    int m_index = 0;
    OncePerId m_trigger;
};

/// "Graph Create". It sends only what is a change.
class CInstCustomGraph : public CInstRecordedHolder<FloatArray> {
public:
    using CInstRecordedHolder::CInstRecordedHolder;

private:
    enum { kSize, kIndex, kValue, kSet };

    void L2R_Trigger(int id, int in) override;
    void Refresh() override { Out(0).SendTrigger(NewTriggerId()); }
};

/// Follows one entry, and sends only what is a change.
class CInstGraphToFloat : public CInstComputedHolder<float> {
    using CInstComputedHolder::CInstComputedHolder;
    enum { kArray, kIndex };

    void Compute(int id) override;
    void L2R_Trigger(int id, int in) override;
};
