#include "platform/window/window.h"

#include "platform/window/dirty_areas.h"
#include "platform/window/pointer.h"
#include "support/fixtures.h"
#include "support/screen/pictures.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

constexpr Colour kRed{0xFFFF0000};

/// Floods the window with one colour, and notes which areas it was asked for.
struct Flood : WindowContent {
    void OnPaint(Graphics& graphics, const Rect& area) override
    {
        graphics.Clear(colour);
        painted.push_back(area);
        if (whilePainting)
            whilePainting();
    }

    Colour colour = kWhite;
    std::vector<Rect> painted;
    std::function<void()> whilePainting;
    Window window{*this, {200, 100}};
};

TEST(DirtyAreas, JoinsWhatOverlapsAlsoThroughAThirdArea)
{
    DirtyAreas areas;
    for (const Rect& area : {Rect{0, 8, 4, 4}, {50, 50, 5, 5}, {10, 0, 10, 10}, {0, 0, 12, 2}, {70, 70, 0, 9}})
        areas.Add(area);
    EXPECT_THAT(areas.Take(), UnorderedElementsAre(Rect{0, 0, 20, 12}, Rect{50, 50, 5, 5}));
    EXPECT_THAT(areas.Take(), ElementsAre());
}

TEST(DirtyAreas, ManyBecomeOne)
{
    DirtyAreas areas;
    const int count = DirtyAreas::kMostAreas + 1;
    for (int index = 0; index < count; ++index)
        areas.Add({10 * index, 0, 5, 5});
    EXPECT_THAT(areas.Take(), ElementsAre(Rect{0, 0, 10 * count - 5, 5}));
}

TEST(Window, DrawsOnlyWhatIsOutOfDateAndThatOnce)
{
    Flood flood;
    flood.window.GetPicture();
    flood.painted.clear();

    flood.colour = kRed;
    flood.window.Invalidate({190, 10, 50, 10});
    flood.window.Invalidate({180, 10, 15, 10});
    const Image& picture = flood.window.GetPicture();

    EXPECT_THAT(flood.painted, ElementsAre(Rect{180, 10, 20, 10}));
    EXPECT_EQ(picture.Pixel(180, 10), kRed);
    EXPECT_EQ(picture.Pixel(179, 10), kWhite);
}

TEST(Window, ARedrawAskedForWhileDrawingComesAfterwards)
{
    Flood flood;
    int depth = 0;
    flood.whilePainting = [&] {
        EXPECT_EQ(++depth, 1);
        flood.window.Invalidate({0, 0, 10, 10});
        flood.window.PaintNow();
        --depth;
    };
    flood.window.Show();
    ASSERT_TRUE(WaitUntil([&] { return flood.painted.size() >= 3; }));
    EXPECT_EQ(flood.painted.back(), (Rect{0, 0, 10, 10}));

    flood.painted.clear();
    flood.window.Invalidate({50, 50, 1, 1});
    flood.window.PaintNow();
    EXPECT_THAT(flood.painted, testing::Contains(Rect{50, 50, 1, 1}));
}

TEST(Window, ComesBackFromFullScreenAtTheSizeLastAskedFor)
{
    Flood flood;
    flood.window.SetMenus({{"&Zoom", [] { return std::vector<MenuItem>{}; }}});
    flood.window.Show();
    EXPECT_EQ(flood.window.GetSize(), (Size{200, 100}));

    flood.window.SetFullScreen(true);
    flood.window.SetSize({300, 150});
    EXPECT_EQ(flood.window.GetPicture().GetSize(), GetScreenAround({}).GetSize());

    flood.window.SetFullScreen(false);
    EXPECT_EQ(flood.window.GetPicture().GetSize(), (Size{300, 150}));
}

TEST(Pointer, ShowsAgainWhenTheLastWhoHidItIsGone)
{
    std::optional<HiddenPointer> first(std::in_place), second(std::in_place);
    first.reset();
    EXPECT_TRUE(IsPointerHidden());
    second.reset();
    EXPECT_FALSE(IsPointerHidden());
}

} // namespace
