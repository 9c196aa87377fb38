#include "components/gui/mouse/drag_accumulators.h"

#include "model/messages/mouse_message.h"
#include "platform/files/archive.h"

#include <cmath>

namespace {

constexpr int kFirstAxisInput = 1;

} // namespace

DragAccumulator::DragAccumulator(const Placement& placement, std::initializer_list<Direction> directions)
    : CInst(placement)
{
    for (const Direction direction : directions)
        m_axes.push_back({direction, AxisCount()});
}

void DragAccumulator::Unregister()
{
    m_drag.Cancel();
    m_dragging = false;
}

void DragAccumulator::SaveExtra(ArchiveWriter& archive)
{
    for (const Axis& axis : m_axes)
        archive.WriteFloat(axis.value);
}

void DragAccumulator::LoadExtra(ArchiveReader& archive, int version)
{
    for (Axis& axis : m_axes)
        axis.value = archive.ReadFloat();
}

// The values

float DragAccumulator::Read(const Axis& axis, AxisInput input) const
{
    return In(kFirstAxisInput + axis.index * kInputsPerAxis + input).GetFloat(NewTriggerId());
}

float DragAccumulator::Limited(const Axis& axis, float value) const
{
    // Not std::clamp: the minimum may lie above the maximum, and then it wins.
    return std::fmax(std::fmin(value, Read(axis, kMax)), Read(axis, kMin));
}

void DragAccumulator::SendValues()
{
    for (const Axis& axis : m_axes)
        Out(axis.index).SendTrigger(NewTriggerId());
}

void DragAccumulator::L2R_Trigger(int id, int in)
{
    const auto [index, input] = std::div(in - kFirstAxisInput, int{kInputsPerAxis});
    if (input != kSet || !m_axes[index].setting.Enter(id))
        return;
    Axis& axis = m_axes[index];
    axis.value = Limited(axis, In(in).GetFloat(id));
    Out(axis.index).SendTrigger(id);
    if (AxisCount() > 1) // there the first notice goes by the name "Value Changed"
        Send(kBeforeChange, id);
}

// The drag

void DragAccumulator::L2R_MouseEvent(int id, CMouseMsg& message, int in)
{
    switch (m_drag.Follow(message)) {
    case Drag::Step::None: return;
    case Drag::Step::Press: return Press(id, message);
    case Drag::Step::Move: return Move(message);
    case Drag::Step::Release: return Release(id);
    }
}

void DragAccumulator::Press(int id, const CMouseMsg& message)
{
    m_start = message.point;
    for (Axis& axis : m_axes) {
        axis.base = axis.value;
        axis.scale = Read(axis, kScale);
    }
    m_dragging = true;
    Send(kDragging, id);
    m_drag.SetCursor(Inputs().back()->GetInt(NewTriggerId()));
    const Drag::Cursor cursor = m_drag.GetCursor();
    if (AxisCount() > 1 ? cursor != Drag::Cursor::Show : cursor == Drag::Cursor::HideAndHold)
        m_drag.FreePointer();
}

void DragAccumulator::Move(const CMouseMsg& message)
{
    for (Axis& axis : m_axes)
        if (const float scale = Read(axis, kScale); std::exchange(axis.scale, scale) != scale)
            axis.base = axis.value;

    Send(kBeforeChange, NewTriggerId());
    for (Axis& axis : m_axes)
        axis.value = Limited(axis, axis.base + axis.Along(message.point - m_start) * axis.scale);
    if (m_drag.IsPastScreenEdge(message)) { // on the way back, a value at its limit changes at once
        for (Axis& axis : m_axes)
            axis.base = axis.value;
        m_start = message.point;
    }
    SendValues();
    Send(kAfterChange, NewTriggerId());
}

void DragAccumulator::Release(int id)
{
    Send(kBeforeChange, NewTriggerId());
    SendValues();
    Send(kAfterChange, NewTriggerId());
    Send(kAfterDrag, NewTriggerId());
    m_dragging = false;
    Send(kDragging, id);
}
