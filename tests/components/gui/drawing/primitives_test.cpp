#include "drawing_fixture.h"
#include "platform/drawing/shapes.h"

namespace {

class Primitives : public DrawingFixture {
protected:
    // The area, seen from the origin, is the box.
    static constexpr RectF kArea{2, 3, 8, 6};
    static constexpr PointF kOrigin{10, 20};
    static constexpr RectF kBox{10, 10, 80, 60};
    static constexpr RectF kBlendBox = kBox.Inflated(1);
};

TEST_F(Primitives, PaintWhatTheirInputsSay)
{
    CInst* const pen = Add(Kind::Pen, {kRed, 0.5});
    constexpr Pen kPen{kRed, 5};
    const struct {
        Kind kind;
        std::vector<Feed> feeds; ///< after the View and the area
        std::function<void(Graphics&)> expected;
    } cases[] = {
        {Kind::Line,
         {pen},
         [&](Graphics& g) {
             g.DrawLine(kPen, {10, 10}, {90, 70});
         }},
        {Kind::Rectangle, {pen}, [&](Graphics& g) { g.DrawRectangle(kPen, kBox); }},
        {Kind::Ellipse, {pen}, [&](Graphics& g) { g.DrawEllipse(kPen, kBox); }},
        {Kind::Arc, {pen, 30, 200}, [&](Graphics& g) { g.DrawArc(kPen, kBox, 30, 200); }},
        {Kind::RoundRectangle, {pen}, [&](Graphics& g) { DrawRoundRect(g, kPen, kBox, 10); }},
        {Kind::RoundRectangle, {pen, 0}, [&](Graphics& g) { g.DrawRectangle(kPen, kBox); }},
        {Kind::FilledRectangle, {kRed}, [](Graphics& g) { g.FillRectangle(kRed, kBox); }},
        {Kind::FilledEllipse, {kRed}, [](Graphics& g) { g.FillEllipse(kRed, kBox); }},
        {Kind::FilledRoundRectangle, {kRed, 3}, [](Graphics& g) { FillRoundRect(g, kRed, kBox, 30); }},
        {Kind::Text,
         {kRed, "Gain"},
         [](Graphics& g) {
             g.DrawString("Gain", {"Arial Black", 10}, kRed, kBox, kCentredText);
         }},
        {Kind::Text,
         {kRed, "Gain", Add(Kind::Font, {"Courier New", 2}), Add(Kind::StringFormat)},
         [](Graphics& g) {
             g.DrawString("Gain", {"Courier New", 20}, kRed, kBox);
         }},
        {Kind::LinearGradient,
         {{}, kRed, kBlue, 60},
         [](Graphics& g) {
             g.FillRectangle(LinearGradient{kBlendBox, kRed, kBlue, 60}, kBox);
         }},
        {Kind::LinearGradient,
         {"Ellipse", kRed, kBlue},
         [](Graphics& g) {
             g.FillEllipse(LinearGradient{kBlendBox, kRed, kBlue}, kBox);
         }},
        {Kind::SunburstGradient,
         {{}, kRed, kBlue, {}, {}, 0.5, 0.25},
         [](Graphics& g) {
             g.FillEllipse(PathGradient{Path::Ellipse(kBlendBox), kRed, kBlue, {}, {0.5f, 0.25f}}, kBox);
         }},
        {Kind::SunburstGradient,
         {"RECT", kRed, kBlue, 4},
         [](Graphics& g) {
             g.FillRectangle(PathGradient{Path::Rectangle(kBlendBox), kRed, kBlue, PointF{30, -20}}, kBox);
         }},
    };
    for (auto [kind, feeds, expected] : cases) {
        CInst* const start = NewView();
        feeds.insert(feeds.begin(), {start, kArea});
        SCOPED_TRACE(Add(kind, feeds)->GetName());
        const Image image = Paint(start, kOrigin);
        EXPECT_FALSE(InkOf(image).IsEmpty());
        EXPECT_EQ(LargestDifference(image, Drawn({100, 100}, expected)), 0);
    }
}

TEST_F(Primitives, ALineMayRunBackwards)
{
    Add(Kind::Line, {view, RectF{5, 5, -4, -2}, Add(Kind::Pen)});
    const Image image = Paint(view);
    EXPECT_EQ(image.Pixel(30, 40), kBlack);
}

TEST_F(Primitives, WithoutANeededInputTheyOnlyPassTheRequestOn)
{
    CInst* chain = Add(Kind::FilledRectangle, {view, {}, kRed});
    for (const Kind kind : {Kind::Line, Kind::Arc, Kind::FilledEllipse})
        chain = Add(kind, {chain, kArea});
    chain = Add(Kind::Text, {chain, kArea, {}, "no colour"});
    chain = Add(Kind::LinearGradient, {chain, kArea, {}, kRed});
    chain = Add(Kind::SunburstGradient, {chain, kArea, {}, {}, kRed});
    int requests = 0;
    Listen(chain).onDraw = [&](const DrawRequest&) { ++requests; };

    EXPECT_TRUE(InkOf(Paint(view)).IsEmpty());
    EXPECT_EQ(requests, 1);
}

TEST_F(Primitives, LaterOnesPaintOverEarlierOnes)
{
    CInst* first = Add(Kind::FilledRectangle, {view, RectF{0, 0, 9, 9}, kRed});
    Add(Kind::FilledRectangle, {view, RectF{6, 0, 3, 9}, kWhite});
    Add(Kind::FilledRectangle, {first, RectF{3, 0, 6, 9}, kBlue});
    const Image image = Paint(view);
    EXPECT_EQ(image.Pixel(15, 50), kRed);
    EXPECT_EQ(image.Pixel(45, 50), kBlue);
    EXPECT_EQ(image.Pixel(75, 50), kWhite);
}

TEST_F(Primitives, TriggersStayOffTheViewChain)
{
    CInst* shape = Add(Kind::FilledRectangle, {view});
    Probe& after = Listen(shape);
    after.triggers = 0;
    view->Out(0).SendTrigger(NewId());
    EXPECT_EQ(after.triggers, 0);
}

TEST_F(Primitives, DrawCustomCutsTheChain)
{
    Add(Kind::FilledRectangle, {Add(Kind::DrawCustom, {view}), kArea, kRed});
    EXPECT_TRUE(InkOf(Paint(view)).IsEmpty());
}

} // namespace
