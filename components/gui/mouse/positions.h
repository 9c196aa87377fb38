/// The components that tell where the mouse clicked, or where it is.
#pragma once

#include "model/inst.h"
#include "model/messages/mouse_message.h"

/// Has a point on its first two outputs.
class MousePosition : public CInst {
public:
    using CInst::CInst;

protected:
    static constexpr int kMouse = 0;
    enum { kX, kY };

    void Report(PointF point)
    {
        m_point = point;
        TriggerOutputsSeparately({kX, kY});
    }

private:
    float R2L_GetFloat(int id, int out) override { return out == kX ? m_point.x : m_point.y; }

    PointF m_point;
};

template <MouseCode kCode>
class MouseButton : public MousePosition {
public:
    using MousePosition::MousePosition;

private:
    enum { kClick = 2 };

    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        if (message.code != kCode)
            return;
        Report(message.point);
        Out(kClick).SendTrigger(NewTriggerId());
        message.handled = true;
    }
};

// clang-format off
struct CInstMouseLDown        : MouseButton<MouseCode::LeftDown>         { using MouseButton::MouseButton; };
struct CInstMouseLUp          : MouseButton<MouseCode::LeftUp>           { using MouseButton::MouseButton; };
struct CInstMouseLDoubleClick : MouseButton<MouseCode::LeftDoubleClick>  { using MouseButton::MouseButton; };
struct CInstMouseRDown        : MouseButton<MouseCode::RightDown>        { using MouseButton::MouseButton; };
struct CInstMouseRUp          : MouseButton<MouseCode::RightUp>          { using MouseButton::MouseButton; };
struct CInstMouseRDoubleClick : MouseButton<MouseCode::RightDoubleClick> { using MouseButton::MouseButton; };
// clang-format on

class CInstMouseMove : public MousePosition {
public:
    using MousePosition::MousePosition;

private:
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        if (message.IsMove())
            Report(message.point);
    }
};
