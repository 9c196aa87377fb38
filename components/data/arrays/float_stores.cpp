#include "components/data/arrays/float_stores.h"

namespace {

/// Answers whether that was a change.
template <class List>
bool ChangeSize(List& list, int size)
{
    const size_t before = list.size();
    return TryToResize(list, size) && list.size() != before;
}

bool ChangeEntry(FloatArray& array, int index, float value)
{
    return HasIndex(array, index) && std::exchange(array[index], value) != value;
}

} // namespace

void CInstFloatStack::L2R_Trigger(int id, int in)
{
    if (in == kValue)
        return;
    if (in == kPush)
        m_stack.push_back(In(kValue).GetFloat(NewTriggerId()));
    else if (!m_stack.empty())
        m_stack.pop_back();
    TriggerOutputs(id);
}

// The history

void CInstFloatArrayHistory::L2R_Trigger(int id, int in)
{
    if (in == kAdd) {
        m_history.push_front(In(kValue).GetFloat(id));
        m_history.pop_back();
    } else if (in != kSize || !ChangeSize(m_history, In(kSize).GetInt(id))) {
        return;
    }
    m_isReversed.reset();
    Out(0).SendTrigger(id);
}

void CInstFloatArrayHistory::Update(const ValueRequest& request)
{
    const bool reverse = In(kReverse).GetBoolean(request.id);
    if (std::exchange(m_isReversed, reverse) == reverse)
        return;
    m_value.assign(m_history.begin(), m_history.end());
    if (reverse)
        std::ranges::reverse(m_value);
}

void CInstFloatArrayHistory::SaveExtra(ArchiveWriter& archive)
{
    m_record.Store(archive, FloatArray(m_history.begin(), m_history.end()));
}

void CInstFloatArrayHistory::LoadExtra(ArchiveReader& archive, int)
{
    m_record.Restore(archive, m_value);
    m_history.assign(m_value.begin(), m_value.end());
    m_isReversed = false;
}

// The drawing

void CInstFloatArrayDraw::L2R_Trigger(int id, int in)
{
    if (in == kSet)
        Drag(id);
    else if (in == kReplace)
        Replace(id);
    else if (in == kSize && ChangeSize(m_value, In(kSize).GetInt(id)))
        Out(0).SendTrigger(id);
}

void CInstFloatArrayDraw::Drag(int id)
{
    if (!In(kDragging).GetBoolean(id))
        return m_anchor.reset();
    const int index = std::max(In(kIndex).GetInt(id), 0);
    const Mark here{std::min<int>(index, m_value.size() - 1), In(kValue).GetFloat(id)};
    if (DrawLine(std::exchange(m_anchor, here).value_or(here), here))
        Out(0).SendTrigger(id);
}

bool CInstFloatArrayDraw::DrawLine(Mark from, Mark to)
{
    if (from.index == to.index)
        return ChangeEntry(m_value, to.index, to.value);
    const float slope = (to.value - from.value) / (to.index - from.index);
    bool changed = false;
    for (int index = from.index; index != to.index; index += index < to.index ? 1 : -1)
        changed |= ChangeEntry(m_value, index, (index - from.index) * slope + from.value);
    return changed;
}

void CInstFloatArrayDraw::Replace(int id)
{
    const FloatArray* graph = In(kReplace).GetGraph(id);
    FloatArray values = graph ? *graph : Pull<FloatArray>(In(kReplace), id);
    if (values.empty())
        return;
    values.resize(m_value.size());
    m_value = std::move(values);
}

// The superseded arrays

void CInstFloatArray::L2R_Trigger(int id, int in)
{
    if (!m_trigger.Enter(id))
        return;
    if (in == kSize) {
        ChangeSize(m_entries, In(kSize).GetInt(NewTriggerId()));
        return;
    }
    if (in == kIndex)
        m_index = std::max(In(kIndex).GetInt(NewTriggerId()), 0);
    else
        ChangeEntry(m_entries, m_index, In(kValue).GetFloat(NewTriggerId()));

    if (HasIndex(m_entries, m_index)) {
        m_value = m_entries[m_index];
        Out(0).SendTrigger(id);
    }
}

void CInstCustomGraph::L2R_Trigger(int, int in)
{
    if (in == kSize) {
        if (const int size = In(kSize).GetInt(NewTriggerId()); size > 0 && ChangeSize(m_value, size))
            Refresh();
    } else if (in == kSet) {
        const int index = In(kIndex).GetInt(NewTriggerId());
        if (ChangeEntry(m_value, index, In(kValue).GetFloat(NewTriggerId())))
            Refresh();
    }
}

void CInstGraphToFloat::Compute(int id)
{
    const FloatArray& array = Pull<const FloatArray&>(In(kArray), id);
    if (const int index = In(kIndex).GetInt(id); HasIndex(array, index))
        m_value = array[index];
}

void CInstGraphToFloat::L2R_Trigger(int, int)
{
    const float before = m_value;
    Recompute(NewTriggerId());
    if (m_value != before)
        Out(0).SendTrigger(NewTriggerId());
}
