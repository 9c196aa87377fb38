#include "model/editing/user_edit.h"
#include "model/panel/left_button.h"
#include "platform/window/pointer.h"
#include "support/copies.h"
#include "support/screen/panels.h"

using enum MouseCode;

namespace {

class MouseTest : public PanelTest {
protected:
    /// Hangs a component on the area (2, 2, 10, 10).
    Ingredient OnArea(Kind kind) { return area >> root.Add(kind); }

    /// From 0 to 1, a tenth a square, beginning in the middle.
    Ingredient Accumulator(Kind kind, int cursor = 0)
    {
        const Ingredient accumulator = OnArea(kind);
        for (int in = 1; in + 1 < accumulator->InputCount(); in += 4) {
            Number(root, 1) >> accumulator[in + 1];
            scale >> accumulator[in + 2];
            Number(root, 0.5f) >> accumulator[in + 3];
        }
        return Number(root, cursor) >> accumulator["curs"];
    }

    /// Has each trigger of its outputs add the output's digit to the trace.
    void Trace(Ingredient source)
    {
        for (int out = 0; out < source->OutputCount(); ++out)
            Listen(source, out).onTrigger = [this, out](int) { trace += std::to_string(out); };
    }
    std::string TakeTrace() { return std::exchange(trace, {}); }

    Ingredient area = gui >> MouseArea(root, {2, 2, 10, 10});
    Ingredient scale = Number(root, 0.1f);
    std::string trace;
};

} // namespace

TEST_F(MouseTest, EachButtonComponentAnswersItsOwnMessageInsideTheArea)
{
    const std::pair<Kind, MouseCode> buttons[] = {{Kind::MouseLeftDown, LeftDown},
                                                  {Kind::MouseLeftUp, LeftUp},
                                                  {Kind::MouseLeftDoubleClick, LeftDoubleClick},
                                                  {Kind::MouseRightDown, RightDown},
                                                  {Kind::MouseRightUp, RightUp},
                                                  {Kind::MouseRightDoubleClick, RightDoubleClick}};
    for (const auto& [kind, code] : buttons) {
        const Ingredient button = OnArea(kind);
        Trace(button);
        EXPECT_FALSE(Send(code, {12.5f, 5}));
        EXPECT_TRUE(Send(code, {12, 5}));
        EXPECT_EQ(TakeTrace(), "012");
        EXPECT_EQ((PointF{FloatOf(button, 0), FloatOf(button, 1)}), (PointF{12, 5}));
    }
}

TEST_F(MouseTest, OfTwoAreasTheUpperKeepsAPressOnlyIfItActsOnIt)
{
    Probe& lower = Listen(OnArea(Kind::MouseLeftDown), 2);
    const Ingredient upper = gui >> MouseArea(root, {4, 4, 2, 2});
    Send(LeftDown, {5, 5});
    EXPECT_EQ(lower.triggers, 1);

    upper >> root.Add(Kind::MouseLeftDown);
    Send(LeftDown, {5, 5});
    EXPECT_EQ(lower.triggers, 1);
}

TEST_F(MouseTest, AControlInAGuiObjectIsHeardInAllOfItsArea)
{
    const Ingredient object = AreaOf(root, {3, 3, 12, 12}) >> root.Add(Kind::GuiObject)[1];
    gui >> object >> MouseArea(root, {8, 8, 2, 2}) >> root.Add(Kind::MouseLeftDown);
    EXPECT_TRUE(root->IsClickArea({12, 12}));
    EXPECT_TRUE(Send(LeftDown, {12, 12}));
    EXPECT_EQ(object->R2L_GetViewArea(0, 0), (RectF{0, 0, 12, 12}));
}

TEST_F(MouseTest, MouseOverLeavesOutTheFarEdgesAndTheBlockerKeepsMovesFromIt)
{
    Number(root, 1) >> gui["mouse"];
    const Ingredient over = gui >> root.Add(Kind::MouseOver);
    const Ingredient blocked = gui >> root.Add(Kind::MouseMoveBlocker) >> root.Add(Kind::MouseOver);
    for (const Ingredient watcher : {over, blocked})
        AreaOf(root, {2, 2, 4, 4}) >> watcher[1];
    Listen(over).onTrigger = [&](int) { trace += FloatOf(over) ? "in " : "out "; };
    Listen(blocked).onTrigger = [](int) { FAIL(); };

    for (const PointF point : {PointF{1, 3}, {2, 2}, {3, 3}, {6, 3}, {5, 5}, {5, 6}})
        Send(Move, point);
    EXPECT_EQ(trace, "in out in out ");
}

TEST_F(MouseTest, MouseDragFollowsThePointerOutOfItsAreaAndOthersSeePlainMoves)
{
    const Ingredient drag = OnArea(Kind::MouseDrag), absolute = OnArea(Kind::MouseDragAbsolute);
    Probe& moves = Listen(OnArea(Kind::MouseMove));
    Trace(drag);

    Send(LeftDown, {3, 3});
    EXPECT_EQ(TakeTrace(), "0123");
    Send(CapturedMove, {-30, 40});
    EXPECT_EQ(TakeTrace(), "013");
    EXPECT_EQ(FloatOf(drag, 0), -30);
    EXPECT_EQ(FloatOf(drag, 2), 1);
    EXPECT_EQ(FloatOf(absolute, 1), 40);
    EXPECT_EQ(moves.triggers, 1);
    Release({-30, 40});
    EXPECT_EQ(TakeTrace(), "23");
    EXPECT_EQ(FloatOf(drag, 2), 0);

    Send(CapturedMove, {5, 5});
    EXPECT_EQ(TakeTrace(), "");
    EXPECT_EQ(FloatOf(absolute, 1), 40);
}

TEST_F(MouseTest, MouseCaptureTurnsADragIntoPlainMessagesFromAnywhere)
{
    const Ingredient capture = OnArea(Kind::MouseCapture);
    (capture >> root.Add(Kind::MouseLeftDown))[2] >> capture["Start"];
    const Ingredient up = capture >> root.Add(Kind::MouseLeftUp), move = capture >> root.Add(Kind::MouseMove);
    up[2] >> capture["Stop"];

    Send(LeftDown, {3, 3});
    Send(CapturedMove, {30, 3});
    Release({31, 3});
    EXPECT_EQ(FloatOf(move), 30);
    EXPECT_EQ(FloatOf(up), 31);
    EXPECT_FALSE(synth.Service<LeftButton>().IsTaken());
}

TEST_F(MouseTest, AnAccumulatorAddsTheDistanceFromThePressBetweenItsLimits)
{
    const Ingredient x = Accumulator(Kind::XDragAccumulate), y = Accumulator(Kind::YDragAccumulate);
    Trace(x);

    Send(LeftDown, {5, 5});
    EXPECT_EQ(TakeTrace(), "4");
    Send(CapturedMove, {8, 4});
    EXPECT_EQ(TakeTrace(), "102");
    EXPECT_FLOAT_EQ(FloatOf(x), 0.8f);
    EXPECT_FLOAT_EQ(FloatOf(y), 0.4f);

    Send(CapturedMove, {50, -9});
    EXPECT_EQ(FloatOf(x), 1);
    EXPECT_EQ(FloatOf(y), 0);

    Send(CapturedMove, {6, 5});
    Set(scale, 0.01f); // the value so far becomes the base; the distance still counts from the press
    Send(CapturedMove, {8, 5});
    EXPECT_FLOAT_EQ(FloatOf(x), 0.63f);

    TakeTrace();
    Release({8, 5});
    EXPECT_EQ(TakeTrace(), "10234");
    EXPECT_FLOAT_EQ(FloatOf(Ingredient(PastedCopy(*x))), 0.63f);
}

TEST_F(MouseTest, ThePadHasTwoAxesOfItsOwn)
{
    const Ingredient pad = Accumulator(Kind::XyDragAccumulate);
    Trace(pad);
    Send(LeftDown, {5, 5});
    Send(CapturedMove, {7, 2});
    Release({7, 2});
    EXPECT_EQ(TakeTrace(), "5"
                           "2013"
                           "201345");
    EXPECT_FLOAT_EQ(FloatOf(pad, 0), 0.7f);
    EXPECT_FLOAT_EQ(FloatOf(pad, 1), 0.2f);

    const Ingredient place = Number(root, 1);
    place >> pad["setY"];
    Number(root, 3) >> pad["minY"]; // above the maximum, so it wins
    TakeTrace();
    Set(place, 0);
    EXPECT_EQ(TakeTrace(), "12");
    EXPECT_EQ(FloatOf(pad, 1), 3);
}

TEST_F(MouseTest, PastTheScreensEdgeAValueTurnsBackAtItsLimit)
{
    Set(scale, -0.1f);
    const Ingredient knob = Accumulator(Kind::YDragAccumulate, 1);
    const Point press{160, 160};
    MovePointer({160, 150});

    Send(LeftDown, {5, 5});
    EXPECT_TRUE(IsPointerHidden());
    Send(CapturedMove, {5, -12});
    EXPECT_EQ(FloatOf(knob), 1);
    Send(CapturedMove, {5, -11});
    EXPECT_FLOAT_EQ(FloatOf(knob), 0.9f);

    Listen(knob, 3).onTrigger = [](int) { EXPECT_FALSE(IsPointerHidden()); }; // "After Drag" may open a dialog
    Release({5, -11});
    EXPECT_FALSE(IsPointerHidden());
    EXPECT_EQ(GetPointerPosition(), press);
}

TEST_F(MouseTest, APressThatIsOverBeginsNoDrag)
{
    const Ingredient drag = OnArea(Kind::MouseDrag), knob = Accumulator(Kind::YDragAccumulate, 1);
    Listen(OnArea(Kind::MouseLeftDown), 2).onTrigger = [&](int) { Release({5, 5}); }; // as a menu does that it opens
    Send(LeftDown, {5, 5});
    EXPECT_FALSE(IsPointerHidden() || synth.Service<LeftButton>().IsTaken());
    EXPECT_EQ(FloatOf(drag, 2) + FloatOf(knob, 4), 0);
}

TEST_F(MouseTest, InADialogThePixelsAreTheDialogs)
{
    root.Add(Kind::CustomDialog) >> gui; // and the window behind it shows the same panel
    Accumulator(Kind::YDragAccumulate, 1);
    Window& dialog = view.GetWindow();
    const ScopedValue open(synth.Service<OpenDialog>().window, &dialog);
    EXPECT_EQ(area->In(0).GetWndArea(synth.NewTriggerId(), {1, 2, 3, 4}), (RectF{8, 16, 24, 32}));

    const Point press{160, 160};
    ASSERT_NE(dialog.ToScreen(press), view.ToScreen(press));
    Send(LeftDown, {5, 5});
    Release({5, 4});
    EXPECT_EQ(GetPointerPosition(), dialog.ToScreen(press));
}

TEST_F(MouseTest, TheCursorIsHiddenOnceAndComesBackWhenItsHiderGoes)
{
    const Ingredient first = Number(root, 1), second = Number(root, 1);
    const Ingredient hider = first >> root.Add(Kind::ShowCursor);
    second >> root.Add(Kind::ShowCursor);

    Set(first, 0);
    Set(second, 0);
    EXPECT_TRUE(IsPointerHidden());
    Set(second, 1);
    EXPECT_FALSE(IsPointerHidden());

    Set(first, 0);
    root->Contents().DeleteInst(*hider);
    EXPECT_FALSE(IsPointerHidden());
}
