#pragma once

#include "platform/drawing/geometry.h"

class CInst;

/// A press that lands on a panel captures the mouse until it is released.
enum class MouseCode {
    LeftDown = 0,
    LeftUp = 1,
    CapturedUp = 2,
    Move = 3,
    CapturedMove = 4,
    RightDown = 5,
    RightUp = 6,
    LeftDoubleClick = 7,
    RightDoubleClick = 8,
};

/// What travels down View and Mouse connectors when the mouse acts on a front panel.
struct CMouseMsg {
    MouseCode code = MouseCode::Move;
    PointF point;         ///< in grid squares of the view that receives the message
    PointF panelPoint;    ///< in grid squares of the panel that dispatched it
    Point pixel;          ///< in the window that sent it
    float pixelScale = 8; ///< pixels a grid square there

    CInst* panelOwner = nullptr; ///< the Module GUI or dialog that dispatched it
    bool handled = false;        ///< a component acted on it
    bool stop = false;           ///< no other component is to get it

    bool IsMove() const { return code == MouseCode::Move || code == MouseCode::CapturedMove; }
    bool IsCaptured() const { return code == MouseCode::CapturedUp || code == MouseCode::CapturedMove; }
};
