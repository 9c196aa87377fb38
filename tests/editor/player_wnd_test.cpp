#include "editor/player_wnd.h"

#include "model/messages/draw_request.h"
#include "model/panel/module_gui.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/screen/pictures.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

using enum MouseAction;
using Code = MouseCode;

constexpr Colour kRed{0xFFFF0000};
constexpr Colour kBlue{0xFF0000FF};
constexpr RectF kButton{4, 2, 6, 3};

/// A panel of 20 by 10 squares with one button on it.
class SchematicWnd : public SchematicTest {
protected:
    SchematicWnd()
    {
        const Ingredient gui = root.Add(Kind::ModuleGui);
        gui.As<CInstModStart>().SetSize({20, 10});
        gui.As<CInstModStart>().SetMouseMovesByDefault(true);
        gui >> Ingredient(button);

        button.onDraw = [this](const DrawRequest& request) {
            request.graphics.SetSmoothing(Smoothing::None);
            request.graphics.FillRectangle(colour, request.ToPixels(kButton));
        };
        button.onHitTest = [](PointF point) { return kButton.Contains(point); };
        button.onMouse = [this](CMouseMsg& message) {
            heard.push_back(message.code);
            lastPoint = message.point;
            if (message.code == Code::LeftDown)
                button.In(0).SetMouseCapture(synth.NewTriggerId());
        };
        view.Attach(synth);
    }

    /// The box around the window's pixels of one colour.
    Rect Where(Colour wanted)
    {
        const Image picture = Magnified(view.GetWindow().GetPicture());
        std::optional<Rect> box;
        for (int y = 0; y < picture.Height(); ++y)
            for (int x = 0; x < picture.Width(); ++x)
                if (const Rect pixel{x, y, 1, 1}; picture.Pixel(x, y) == wanted)
                    box = box.value_or(pixel).United(pixel);
        return box.value_or(Rect{});
    }

    Probe& button = Probe::AddTo(synth.Root(), {ConnectorType::View}, {});
    Colour colour = kRed;
    std::vector<MouseCode> heard;
    PointF lastPoint;
    CSchematicWnd view{{160, 80}};
};

TEST_F(SchematicWnd, PictureAndMouseAgreeAtEveryZoom)
{
    for (const int zoom : {2, 8, 16}) {
        view.SetZoom(zoom);
        EXPECT_EQ(view.GetWindow().GetSize(), (Size{20 * zoom, 10 * zoom}));
        EXPECT_EQ(Where(kRed), (Rect{4, 2, 6, 3}.Scaled(zoom)));
        view.OnMouse({RightDown, {5 * zoom, 3 * zoom}});
        EXPECT_EQ(lastPoint, (PointF{5, 3}));
    }
}

TEST_F(SchematicWnd, FullScreenFitsThePanelIntoItsMiddle)
{
    view.GetWindow().Show();
    view.OnKey({.virtualKey = VirtualKey::kF11});
    ASSERT_EQ(view.GetWindow().GetSize(), (Size{800, 800})); // the screen that tests have
    EXPECT_EQ(Where(kRed), (Rect{160, 280, 240, 120}));
    view.OnMouse({RightDown, {160, 280}});
    EXPECT_EQ(lastPoint, kButton.TopLeft());

    for (int presses = 0; presses < 2; ++presses) {
        view.OnKey({.virtualKey = VirtualKey::kEscape});
        EXPECT_EQ(Where(kRed), (Rect{32, 16, 48, 24}));
    }
}

TEST_F(SchematicWnd, APanelsOwnBackgroundLeavesNoneOfOursInSight)
{
    button.onDraw = [](const DrawRequest& request) {
        request.graphics.FillRectangle(kRed, request.ToPixels({0, 0, 20, 10}));
    };
    for (float zoom = 5; zoom < 8; zoom += 0.13f) {
        view.SetZoom(zoom);
        EXPECT_EQ(Where(kPanelBackground), Rect{}) << zoom;
    }
}

TEST_F(SchematicWnd, RedrawsTheAreaThatAComponentNamesAndLittleMore)
{
    view.SetZoom(16);
    Where(kRed);
    colour = kBlue;
    button.In(0).InvalidateArea(synth.NewTriggerId(), Region({6, 3, 1, 1}));
    EXPECT_EQ(Where(kBlue), (Rect{96, 48, 16, 16}.Inflated(2)));
}

TEST_F(SchematicWnd, OnlyAPressOnAControlCapturesTheMouse)
{
    constexpr Point kOnButton{40, 20}, kBeside{120, 60}, kOutside{300, -20};
    const struct {
        std::vector<MouseEvent> events;
        std::vector<MouseCode> heard;
    } cases[] = {
        {{{LeftDown, kOnButton}, {Move, kOutside}, {LeftUp, kOutside}},
         {Code::LeftDown, Code::CapturedMove, Code::CapturedUp, Code::LeftUp}},
        {{{LeftDown, kBeside}, {Move, kOnButton}, {LeftUp, kOnButton}}, {Code::LeftDown, Code::Move, Code::LeftUp}},
        {{{Move, kBeside}, {Move, kOutside}, {Move, kOutside}}, {Code::Move, Code::Move}},
        {{{LeftDown, kOutside}, {LeftUp, kOutside}, {RightDown, kOutside}}, {}},
        {{{LeftDoubleClick, kOnButton}, {LeftUp, kOnButton}},
         {Code::LeftDoubleClick, Code::LeftDown, Code::CapturedUp, Code::LeftUp}},
    };
    for (const auto& each : cases) {
        heard.clear();
        for (const MouseEvent& event : each.events)
            view.OnMouse(event);
        EXPECT_THAT(heard, ElementsAreArray(each.heard)) << "case " << &each - cases;
    }
}

TEST_F(SchematicWnd, ADoubleClickThatIsActedOnIsNoPress)
{
    button.onMouse = [this](CMouseMsg& message) {
        heard.push_back(message.code);
        message.handled = true;
    };
    view.OnMouse({LeftDoubleClick, {40, 20}});
    EXPECT_THAT(heard, ElementsAre(Code::LeftDoubleClick));
}

TEST_F(SchematicWnd, APlainRightDoubleClickWhitensTheBackground)
{
    view.OnMouse({RightDoubleClick, {120, 60}, {.shift = true}});
    EXPECT_EQ(Where(kWhite), Rect{});
    view.OnMouse({RightDoubleClick, {120, 60}});
    EXPECT_EQ(view.GetWindow().GetPicture().Pixel(120, 60), kWhite);
}

TEST_F(SchematicWnd, ThePanelMayGoInTheMiddleOfADrag)
{
    view.OnMouse({LeftDown, {40, 20}});
    synth.Root().Contents().DeleteInst(*synth.Root().Panels().Current());
    view.OnMouse({Move, {50, 20}});
    view.OnMouse({LeftUp, {50, 20}});
    view.RedrawAll();
    EXPECT_THAT(heard, ElementsAre(Code::LeftDown));
    EXPECT_EQ(Where(kRed), Rect{});
}

TEST(SchematicWndSize, StaysDrawableWhateverAFileAsksFor)
{
    CSchematicWnd view({16'384, 16'384});
    view.SetZoom(1e6f);
    EXPECT_FALSE(view.GetWindow().GetPicture().IsNull());
}

} // namespace
