#pragma once

#include "model/editing/user_edit.h"
#include "model/inst.h"
#include "model/messages/mouse_message.h"

/// A component with a field in its body: a click there doesn't pick it up, but opens the field for typing.
template <class Base>
class WithTextField : public Base {
public:
    using Base::Base;

    bool IsClickArea(PointF at) override { return GetField().Contains(at); }
    std::optional<int> HitTestEdit(PointF at) override { return BodyCursor::kText; }
    void PropStartEdit() override { OpenEditor({}); }

    void OnSchematicClick(CMouseMsg& message) override
    {
        if (message.code == MouseCode::LeftDown)
            OpenEditor(message.pixel);
    }

protected:
    /// In grid squares from its position.
    virtual RectF GetField() const = 0;
    /// `caret` is the pixel that was clicked.
    virtual void OpenEditor(std::optional<Point> caret) = 0;
};
