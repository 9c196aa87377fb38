#include "drawing_fixture.h"
#include "model/messages/mouse_message.h"

#include <gmock/gmock.h>

namespace {

using Transforms = DrawingFixture;
using DrawLoop = DrawingFixture;

MATCHER_P(IsAbout, other, "")
{
    return Length(arg.TopLeft() - other.TopLeft()) < 1e-3 && Length(arg.BottomRight() - other.BottomRight()) < 1e-3;
}

TEST_F(Transforms, PictureMouseAndRedrawsAgree)
{
    struct Step {
        Kind kind;
        std::vector<Feed> parameters;
    };
    const Step translate{Kind::Translate, {2, 1}};
    const Step rotate{Kind::Rotate, {3, 3, 90}};
    const Step scale{Kind::Scale, {2, 1.5}};

    constexpr RectF kInner{1, 1, 2, 1};
    const std::pair<std::vector<Step>, RectF> cases[] = {
        {{translate}, {3, 2, 2, 1}},
        {{rotate}, {4, 1, 1, 2}},
        {{scale}, {2, 1.5, 4, 1.5}},
        {{scale, translate}, {6, 3, 4, 1.5}},
        {{translate, scale}, {4, 2.5, 4, 1.5}},
        {{scale, rotate}, {8, 1.5, 2, 3}},
        {{rotate, translate}, {3, 3, 1, 2}},
    };
    for (const auto& [steps, outer] : cases) {
        SCOPED_TRACE(testing::PrintToString(outer));
        Probe* const start = NewView();
        CInst* chain = Add(Kind::Smooth, {start});
        for (auto [kind, feeds] : steps) {
            feeds.insert(feeds.begin(), chain);
            chain = Add(kind, feeds);
        }
        Probe& end = Listen(Add(Kind::FilledRectangle, {chain, kInner, kRed}));

        constexpr PointF kOrigin{7, -4};
        end.onDraw = [&](const DrawRequest& request) { EXPECT_THAT(*request.update, IsAbout(kInner.Scaled(kZoom))); };
        const Image image = Paint(start, kOrigin, outer.Scaled(kZoom));
        EXPECT_EQ(ToRectF(InkOf(image)), outer.Scaled(kZoom).Moved(-kOrigin));

        PointF heard;
        end.onMouse = [&](CMouseMsg& message) { heard = message.point; };
        CMouseMsg message{MouseCode::LeftDown, outer.Centre()};
        start->Out(0).MouseEvent(NewId(), message);
        EXPECT_LT(Length(heard - kInner.Centre()), 1e-4);
        EXPECT_EQ(message.point, outer.Centre());

        end.onHitTest = [&](PointF point) { return kInner.Contains(point); };
        EXPECT_TRUE(start->Out(0).HitTest(NewId(), outer.Inflated(-0.1f).TopLeft()));
        EXPECT_FALSE(start->Out(0).HitTest(NewId(), outer.Inflated(0.1f).TopLeft()));

        RectF invalid;
        start->onInvalidate = [&](const Region& region) { invalid = region.Bounds(); };
        end.In(0).InvalidateArea(NewId(), Region(kInner));
        EXPECT_THAT(invalid, IsAbout(outer));
    }
}

TEST_F(Transforms, AnEditBoxOpensWhereItIsDrawn)
{
    const auto whereItOpens = [&](Kind kind, std::vector<Feed> feeds) {
        feeds.insert(feeds.begin(), view);
        return *Listen(Add(kind, feeds)).In(0).GetWndArea(NewId(), {1, 1, 5, 2});
    };
    EXPECT_THAT(whereItOpens(Kind::Translate, {2, 1}), IsAbout(RectF{3, 2, 5, 2}));
    EXPECT_THAT(whereItOpens(Kind::Scale, {2, 3}), IsAbout(RectF{2, 3, 10, 6}));
    EXPECT_THAT(whereItOpens(Kind::Rotate, {3.5, 1, 90}), IsAbout(RectF{0, 0, 5, 2}));
}

TEST_F(Transforms, AScaleOfZeroPaintsUnscaledAndIsNeverHit)
{
    Probe& end = Listen(Add(Kind::FilledRectangle, {Add(Kind::Scale, {view, 0, 2}), RectF{1, 1, 2, 2}, kRed}));
    end.onHitTest = [](PointF) { return true; };
    EXPECT_EQ(InkOf(Paint(view)), (Rect{10, 10, 21, 21}));
    EXPECT_FALSE(view->Out(0).HitTest(NewId(), {2, 2}));
}

TEST_F(Transforms, NeitherTheyNorSmoothReachTheirNeighbours)
{
    Add(Kind::FilledRectangle, {Add(Kind::Smooth, {Add(Kind::Translate, {view, 5, 0})}), RectF{1, 1, 2, 2}, kRed});
    Add(Kind::FilledRectangle, {view, RectF{1, 1, 2, 2}, kRed});
    const Image image = Paint(view);
    EXPECT_EQ(image.Pixel(60, 20).Alpha(), 255) << "a hard edge";
    EXPECT_NEAR(image.Pixel(10, 20).Alpha(), 128, 2) << "a smoothed one";
}

TEST_F(DrawLoop, PaintsOnceForEachValueAndTellsItFirst)
{
    const auto valuesOf = [&](double start, double step, double end) {
        CInst* const from = NewView();
        CInst* const loop = Add(Kind::DrawLoop, {from, start, step, end});
        float told = -1;
        Probe& counter = Listen(loop, 1);
        counter.onTrigger = [&](int id) { told = counter.In(0).GetFloat(id); };
        std::vector<float> values;
        Listen(loop).onDraw = [&](const DrawRequest&) { values.push_back(told); };
        Paint(from);
        return values;
    };
    using namespace testing;
    EXPECT_THAT(valuesOf(0, 1, 3), ElementsAre(0, 1, 2));
    EXPECT_THAT(valuesOf(0, 1, 0), IsEmpty());
    EXPECT_THAT(valuesOf(0, 0, 3), IsEmpty());
    EXPECT_THAT(valuesOf(0, 0.001, 10), SizeIs(1001));
    EXPECT_THAT(valuesOf(0, -1, 3), SizeIs(1001));
}

TEST_F(DrawLoop, AColourThatIsPulledThousandsOfTimesIsNotTakenForAnEndlessLoop)
{
    CInst* const loop = Add(Kind::DrawLoop, {view, -800, 1, 1});
    CInst* const area = Add(Kind::FloatToArea, {{}, 0, 1, 1});
    root->Connect(loop->Out(1), area->In(0));
    CInst* const colour = Add(Kind::IntToColour, {255, 255});
    Add(Kind::FilledRectangle, {loop, RectF{5, 5, 1, 1}, colour});
    Add(Kind::FilledRectangle, {loop, RectF{7, 7, 1, 1}, colour});
    Add(Kind::FilledRectangle, {loop, area, colour});
    EXPECT_EQ(Paint(view).Pixel(5, 5), kRed) << "the last pass";
}

} // namespace
