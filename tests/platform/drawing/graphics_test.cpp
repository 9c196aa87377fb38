#include "platform/drawing/graphics.h"

#include "platform/drawing/image.h"
#include "platform/drawing/labels.h"
#include "platform/drawing/region.h"
#include "platform/drawing/shapes.h"
#include "support/screen/pictures.h"
#include "support/time_limit.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

namespace {

constexpr Colour kRed{0xFFFF0000};
constexpr Colour kGlass{0x800000FF};

/// One of everything, placed and sized by `box` and `size`.
void DrawEverything(Graphics& g, const RectF& box, float size)
{
    const Path curve = Path().AddCurve(Region(box).Corners(), size / 8);
    g.FillRectangle(LinearGradient{box, kRed, kGlass, size}, box);
    g.FillEllipse(PathGradient{Path::Ellipse(box), kWhite, kGlass, box.Centre(), {size / 16, 0}}, box);
    g.FillPath(Hatch{kGlass, kTransparent}, curve);
    g.DrawPath({kBlack, size / 4, DashStyle::Dot}, curve);
    for (const DashStyle dash : {DashStyle::Solid, DashStyle::Dash})
        g.DrawLine({kBlack, size / 8, dash}, box.TopLeft(), box.BottomRight());
    g.DrawArrow({kGlass, size}, box.BottomRight(), box.Centre());
    g.DrawArc({kRed, size / 2}, box, size, 30 * size);
    DrawRoundRect(g, {kBlack, 1}, box, size);
    g.DrawString("Filter envelope", {"Arial", size, Font::kUnderline}, kBlack, box, kCentredText);
    g.DrawImage(Image({3, 3}, kGlass), box.Inflated(-2 * size), {0, 0, 3, 3});
    DrawNameTag(g, "Tag", box.TopLeft(), size, 10);

    const Graphics::SavedState saved(g);
    g.Clip(box);
    g.Clip(curve, ClipMode::Xor);
    g.FillRectangle(Colour{0x20000000}, box.Inflated(size));
}

TEST(Graphics, DrawingStartsNoHelpers)
{
    const auto countThreads = [] {
        return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/task"));
    };
    const int before = countThreads();
    Drawn({400, 400}, [](Graphics& g) { DrawEverything(g, {10, 10, 380, 380}, 8); });
    EXPECT_LE(countThreads(), before);
}

TEST(Graphics, AnEnormousPenDrawsWhatIsInSightAndNoMore)
{
    const std::clock_t start = std::clock();
    for (const DashStyle dash : {DashStyle::Solid, DashStyle::Dot}) {
        const auto draw = [&](Graphics& g) { DrawRoundRect(g, {kGlass, 1e6f, dash}, {20, 20, 30, 30}, 20); };
        EXPECT_EQ(Drawn({100, 100}, draw), Image({100, 100}, kGlass));
    }
    const Image line = Drawn({100, 100}, [](Graphics& g) { g.DrawLine({kGlass, 1e5f}, {10.5f, 50}, {30.5f, 50}); });
    EXPECT_EQ(InkOf(line), (Rect{11, 0, 20, 100}));
    EXPECT_LT(std::clock() - start, kASecondOfWork);
}

TEST(Graphics, AThinOutlineOnWholeCoordinatesIsSharp)
{
    const Image image = Drawn({8, 8}, [](Graphics& g) { g.DrawRectangle({kRed, 0.1f}, {2, 2, 3, 3}); });
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) {
            const bool onOutline = Rect{2, 2, 3, 3}.Contains({x, y}) && !Rect{3, 3, 1, 1}.Contains({x, y});
            EXPECT_NEAR(image.Pixel(x, y).Alpha(), onOutline ? 255 : 0, 4) << x << ", " << y;
        }
    }
}

TEST(Graphics, RedrawingInPiecesGivesTheSamePicture)
{
    const auto draw = [](Graphics& g) { DrawEverything(g, {15.3f, 20, 70, 61.5f}, 9); };
    for (const float density : {1.0f, 1.25f, 1.4f, 2.0f}) {
        Image pieces({100, 100}, density);
        Graphics(pieces).Clear(kRed);
        for (int y = 0; y < 100; y += 13) {
            for (int x = 0; x < 100; x += 17) {
                Graphics graphics(pieces, {x, y, 17, 13});
                graphics.Clear(kTransparent);
                draw(graphics);
            }
        }
        EXPECT_LE(LargestDifference(Magnified(pieces), Drawn({100, 100}, draw, density)), 3) << density;
    }
}

TEST(Graphics, AScaledDisplayShowsTheSameInMorePixels)
{
    const auto draw = [](Graphics& g) {
        g.Clip({1, 2, 28, 25});
        g.Clear(kWhite);
        g.FillRectangle(kRed, {2.5f, 3.5f, 10, 8});
        g.DrawLine({kBlack, 1}, {1.5f, 14}, {20.5f, 14});
        Image kept({4, 4}, g.GetDensity());
        Graphics(kept).Clear(kGlass);
        g.DrawImage(kept, {20, 5});
        g.SetSmoothing(Smoothing::None);
        g.FillRectangle(kGlass, {2, 16, 10, 5});
        g.DrawRectangle({kBlack, 1}, {14, 16, 10, 20});
    };
    const Image plain = Drawn({30, 30}, draw);
    for (const int density : {2, 3}) {
        const Image dense = Drawn({30, 30}, draw, density);
        ASSERT_EQ(dense.Width(), 30 * density);
        for (int y = 0; y < 30 * density; ++y)
            for (int x = 0; x < 30 * density; ++x)
                EXPECT_EQ(dense.Pixel(x, y), plain.Pixel(x / density, y / density)) << x << ", " << y;
    }
}

TEST(Graphics, NoClipReachesBeyondTheLimit)
{
    for (const ClipMode mode : {ClipMode::Replace, ClipMode::Union, ClipMode::Complement, ClipMode::Xor}) {
        Image image({20, 20});
        {
            Graphics graphics(image, {5, 5, 10, 10});
            graphics.Clip({9, 9, 1, 1});
            graphics.Clip({-50, -50, 100, 100}, mode);
            graphics.FillRectangle(kRed, {-50, -50, 100, 100});
        }
        EXPECT_EQ(InkOf(image), (Rect{5, 5, 10, 10}));
    }
}

TEST(Graphics, ACopyOfAnImageKeepsItsPixels)
{
    Image image({4, 4}, kRed);
    const Image before = image;
    Graphics graphics(image);
    const Image meanwhile = image;
    graphics.Clear(kBlack);
    EXPECT_EQ(before, Image({4, 4}, kRed));
    EXPECT_EQ(meanwhile, before);
}

TEST(Graphics, ARectangularSunburstBlendsEvenlyFromItsFocusToEachSide)
{
    const RectF box{0, 0, 80, 40};
    const Image image = Drawn({81, 41}, [&](Graphics& g) {
        g.FillRectangle(PathGradient{Path::Rectangle(box), kWhite, kBlack, {}, {0.5f, 0}}, box);
    });
    EXPECT_EQ(image.Pixel(58, 20), kWhite);
    EXPECT_NEAR(image.Pixel(70, 20).Red(), 128, 2);
    EXPECT_NEAR(image.Pixel(5, 20).Red(), 64, 2);
    EXPECT_NEAR(image.Pixel(30, 5).Red(), 64, 2);
}

TEST(Graphics, BoxesOfNegativeSizeDrawNothing)
{
    const Image image = Drawn({20, 20}, [](Graphics& g) {
        const RectF box{12, 5, -3, 10};
        g.FillRectangle(kRed, box);
        g.FillEllipse(kRed, box);
        g.DrawRectangle({kRed, 4}, box);
        g.DrawArc({kRed, 4}, box, 0, 90);
        DrawRoundRect(g, {kRed, 4}, box, 2);
        g.DrawString("W", {}, kRed, box);
    });
    EXPECT_TRUE(InkOf(image).IsEmpty());
}

// Every number that reaches the painter comes from some schematic's arithmetic.
TEST(Graphics, SurvivesAnyNumber)
{
    for (const float wild : {NAN, INFINITY, -INFINITY, 0.0f, -5.0f, 1e-30f, 4e4f, 3e6f, -3e6f, 3e9f, 3e38f}) {
        SCOPED_TRACE(wild);
        const Image image = Drawn({40, 40}, [&](Graphics& g) {
            DrawEverything(g, {wild, 5, 30, 30}, 8);
            DrawEverything(g, {5, 5, wild, 30}, 8);
            DrawEverything(g, {-wild, -wild, 2 * wild, 2 * wild}, 8);
            DrawEverything(g, {5, 5, 30, 30}, wild);
            for (const Transform& transform : {Transform::Scaling(wild, 1), Transform::Scaling(wild, wild),
                                               Transform::Rotation(wild), Transform::Translation({wild, 0})}) {
                const Graphics::SavedState saved(g);
                g.PrependTransform(transform);
                DrawEverything(g, {0, 0, 30, 30}, 8);
            }
            g.FillRectangle(kRed, {-1, -1, 42, 42});
        });
        EXPECT_EQ(image, Image({40, 40}, kRed));
    }

    Image null;
    Graphics graphics(null);
    DrawEverything(graphics, {5, 5, 30, 30}, 8);
}

TEST(Region, RotationsThatCancelLeaveItsBoundsAlone)
{
    const Region turned = Region({0, 0, 4, 2}).Transformed(Transform::Rotation(45, {9, 9}));
    const RectF bounds = turned.Transformed(Transform::Rotation(-45, {9, 9})).Bounds();
    EXPECT_NEAR(bounds.width, 4, 1e-4);
    EXPECT_NEAR(bounds.height, 2, 1e-4);
}

} // namespace
