#pragma once

#include "support/screen/panels.h"
#include "support/screen/typist.h"

#include <gmock/gmock.h>

/// Works the bodies of components as the editor does, and types into what opens.
class HandTest : public PanelTest {
protected:
    using Edit = TestView::Edit;

    /// In grid squares from the component's position.
    static void SendTo(Ingredient inst, MouseCode code, PointF at)
    {
        PanelTest::SendTo(*inst, code, ToPointF(inst->GetPos()) + at);
    }

    static void Drag(Ingredient inst, PointF from, PointF to)
    {
        ASSERT_TRUE(inst->IsClickArea(from));
        SendTo(inst, MouseCode::LeftDown, from);
        if (to != from)
            SendTo(inst, MouseCode::CapturedMove, to);
        SendTo(inst, MouseCode::CapturedUp, to);
    }

    static void Click(Ingredient inst, PointF at = {2, 1}) { Drag(inst, at, at); }

    void ClickPanel(PointF point)
    {
        Send(MouseCode::LeftDown, point);
        Release(point);
    }

    void Type(const std::string& keys, const std::string& clipboard = {})
    {
        ::Type(view.GetWindow(), keys, clipboard);
    }

    Ingredient Text(const std::string& text) const { return root.Add(Kind::String).Holding(text); }
    std::string TextOf(Ingredient source, int out = 0) { return source->Out(out).GetString(synth.NewTriggerId()); }
};
