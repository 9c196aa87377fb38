/// The components that tell where the mouse is while it is dragged.
#pragma once

#include "components/gui/mouse/drag.h"
#include "components/gui/mouse/positions.h"
#include "model/panel/left_button.h"
#include "model/synth.h"

class CInstMouseDrag : public MousePosition {
public:
    using MousePosition::MousePosition;

private:
    enum { kCursor = 1 };
    enum { kDragging = 2, kStep };

    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        switch (m_drag.Follow(message)) {
        case Drag::Step::None: break;
        case Drag::Step::Press:
            Report(message.point);
            ReportDragging();
            m_drag.SetCursor(In(kCursor).GetInt(NewTriggerId()));
            break;
        case Drag::Step::Move:
            Report(message.point);
            Out(kStep).SendTrigger(NewTriggerId());
            break;
        case Drag::Step::Release: ReportDragging(); break;
        }
    }

    void ReportDragging()
    {
        Out(kDragging).SendTrigger(NewTriggerId());
        Out(kStep).SendTrigger(NewTriggerId());
    }

    bool R2L_GetBoolean(int id, int out) override { return m_drag.IsUnderWay(); }

    void Unregister() override { m_drag.Cancel(); }

    Drag m_drag{*this};
};

/// "Mouse DragA": the position on the whole panel, for a view that is itself being dragged. It only looks on, and not
/// at all when another component has taken the mouse first.
class CInstMouseDragAbs : public MousePosition {
public:
    using MousePosition::MousePosition;

private:
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        if (message.code == MouseCode::LeftDown && !GetSynth().Service<LeftButton>().IsTaken()) {
            In(kMouse).SetMouseCapture(NewTriggerId());
        } else if (message.code == MouseCode::CapturedMove) {
            Report(message.panelPoint);
            In(kMouse).Invalidate(NewTriggerId());
        } else if (message.code == MouseCode::CapturedUp) {
            In(kMouse).ReleaseMouseCapture(NewTriggerId());
        }
    }
};
