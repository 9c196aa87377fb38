/// What knobs, sliders and pads are made of.
#pragma once

#include "components/gui/mouse/drag.h"
#include "model/inst.h"

/// Turns a drag into values between two limits, one for each of its axes. With the pointer hidden and held, the drag
/// can go on past the edge of the screen.
///
///     inputs:   Mouse; for each axis min, max, scale, set; curs
///     outputs:  for each axis its value; Before Change, After Change, After Drag, Dragging
class DragAccumulator : public CInst {
public:
    bool KeepsWhenUnlinked() const override { return true; }
    void Unregister() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    float R2L_GetFloat(int id, int out) override { return out < AxisCount() ? m_axes[out].value : 0; }
    bool R2L_GetBoolean(int id, int out) override { return m_dragging; }
    void L2R_Trigger(int id, int in) override;
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;

protected:
    enum class Direction { X, Y };
    DragAccumulator(const Placement& placement, std::initializer_list<Direction> directions);

private:
    enum AxisInput { kMin, kMax, kScale, kSet, kInputsPerAxis };
    enum Notice { kBeforeChange, kAfterChange, kAfterDrag, kDragging };

    struct Axis {
        Direction direction;
        int index;
        float value = 0;
        float base = 0;  ///< the value while the pointer is at the start
        float scale = 0; ///< the change for each grid square
        OncePerId setting;

        float Along(PointF point) const { return direction == Direction::X ? point.x : point.y; }
    };

    int AxisCount() const { return m_axes.size(); }
    float Read(const Axis& axis, AxisInput input) const;
    float Limited(const Axis& axis, float value) const;
    void Send(Notice notice, int id) { Out(AxisCount() + notice).SendTrigger(id); }
    void SendValues();

    void Press(int id, const CMouseMsg& message);
    void Move(const CMouseMsg& message);
    void Release(int id);

    std::vector<Axis> m_axes;
    Drag m_drag{*this};
    PointF m_start;
    bool m_dragging = false;
};

struct CInstMouseDragAcuX : DragAccumulator {
    explicit CInstMouseDragAcuX(const Placement& placement) : DragAccumulator(placement, {Direction::X}) {}
};

struct CInstMouseDragAcuY : DragAccumulator {
    explicit CInstMouseDragAcuY(const Placement& placement) : DragAccumulator(placement, {Direction::Y}) {}
};

struct CInstMouseDragAcuXY : DragAccumulator {
    explicit CInstMouseDragAcuXY(const Placement& placement) : DragAccumulator(placement, {Direction::X, Direction::Y})
    {
    }
};
