/// The components that stand in a View chain and sort the mouse's messages.
#pragma once

#include "components/gui/view_chain.h"
#include "model/messages/mouse_message.h"

/// "Mouse Area": turns a rectangle of a view into a source of mouse messages.
class CInstDrawMArea : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

private:
    enum { kArea = 1 };
    enum { kMouse };

    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        if (message.code == MouseCode::Move || message.IsCaptured())
            PassFromAnywhere(id, message);
        else if (Contains(message.point))
            PassFromWithin(id, message);
    }

    void PassFromAnywhere(int id, CMouseMsg& message)
    {
        const bool handledAbove = message.handled;
        Out(kMouse).MouseEvent(id, message);
        if (message.code == MouseCode::CapturedMove) { // those that take no part in the drag see a plain move
            CMouseMsg plain = message;
            plain.code = MouseCode::Move;
            Out(kMouse).MouseEvent(id, plain);
        }
        message.stop |= handledAbove;
    }

    void PassFromWithin(int id, CMouseMsg& message)
    {
        Out(kMouse).MouseEvent(id, message);
        message.stop |= message.handled;
    }

    bool L2R_HitTest(int id, PointF point, int in) override
    {
        return Out(kMouse).HitTest(id, point) || Contains(point);
    }

    std::optional<int> L2R_GetMouseCursor(int id, PointF point, int in) override
    {
        const std::optional<int> wanted = Out(kMouse).GetMouseCursor(id, point);
        return wanted || !Contains(point) ? wanted : 0;
    }

    bool Contains(PointF point) const
    {
        const std::optional<RectF> area = In(kArea).GetArea(NewTriggerId());
        return area && area->Contains(point);
    }
};

/// "Mouse Over": whether the pointer is in an area. Of two areas that touch, it is in one only.
class CInstMouseOver : public CInst {
public:
    using CInst::CInst;

private:
    enum { kArea = 1 };

    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        const std::optional<RectF> area = message.IsMove() ? In(kArea).GetArea(NewTriggerId()) : std::nullopt;
        if (!area)
            return;
        const PointF point = message.point;
        const bool over = area->Contains(point) && point.x < area->Right() && point.y < area->Bottom();
        if (std::exchange(m_over, over) != over)
            Out(0).SendTrigger(NewTriggerId());
    }

    bool R2L_GetBoolean(int id, int out) override { return m_over; }

    bool m_over = false;
};

/// "Mouse Move Blocker": spares those after it the moves that are no part of a drag.
class CInstMouseMoveBlocker : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

private:
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        if (message.code != MouseCode::Move)
            Out(kView).MouseEvent(id, message);
    }
};
