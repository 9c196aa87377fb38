#include "platform/drawing/image.h"

#include "platform/drawing/shapes.h"
#include "support/fixtures.h"
#include "support/screen/pictures.h"

#include <gtest/gtest.h>

namespace {

// Two pixels, opaque red and half-transparent blue.
const Bytes kTwoPixels = FromHex("89504e470d0a1a0a0000000d4948445200000002000000010806000000f4227f8a0000000e494441"
                                 "54789c63f8cfc000420d000f7a037e77e97f970000000049454e44ae426082");

// A sound header that promises 30000 x 30000 pixels.
const Bytes kEnormous = FromHex("89504e470d0a1a0a0000000d49484452000075300000753008060000006627f8ba00000009494441"
                                "54789c630000000100015eff7df90000000049454e44ae426082");

// One pixel, on a screen of 5700 x 5700.
const Bytes kHollow = FromHex("47494638396144164416800000000000ffffff2c00000000010001000002024401003b");

TEST(Image, DecodesPngWithAlpha)
{
    const Image image = Image::Decode(kTwoPixels);
    EXPECT_EQ(image.GetSize(), (Size{2, 1}));
    EXPECT_EQ(image.Pixel(0, 0), Colour{0xFFFF0000});
    EXPECT_EQ(image.Pixel(1, 0), Colour{0x800000FF});
}

TEST(Image, ComesBackFromPngUnchanged)
{
    const Image image = Drawn({300, 40}, [](Graphics& g) {
        g.FillEllipse(LinearGradient{{0, 0, 300, 40}, Colour{0xFF3377CC}, Colour{0x00AA5511}}, {0, 0, 300, 40});
    });
    EXPECT_EQ(Image::Decode(image.EncodePng()), image);
}

TEST(Image, IsFullToItsEdgesWhenAShapeIs)
{
    const auto fill = [](Graphics& g) { g.FillRectangle(kWhite, {0, 0, 9, 7}); };
    EXPECT_EQ(Drawn({9, 7}, fill), Image({9, 7}, kWhite));

    const Image button = Drawn({9, 7}, [](Graphics& g) { FillRoundRect(g, kWhite, {0, 0, 9, 7}, 2); });
    for (const Point edge : {Point{4, 0}, {0, 3}, {8, 3}, {4, 6}})
        EXPECT_EQ(button.Pixel(edge.x, edge.y), kWhite);
}

TEST(Image, KeepsFewColoursAsTheyAreInAGif)
{
    const Image image = Drawn({64, 48}, [](Graphics& g) {
        g.Clear(Colour{0xFF2B2F37});
        g.FillRectangle(Colour{0xFFFFB02E}, {8, 8, 40, 20});
        g.FillRectangle(Colour{0xFF8091A3}, {20, 16, 9, 30});
    });
    EXPECT_EQ(Image::Decode(image.Encode(ImageFormat::Gif)), image);
}

TEST(Image, KeepsPlainColoursPlainInAGifOfMany)
{
    const Image image = Drawn({100, 100}, [](Graphics& g) {
        g.Clear(kWhite);
        g.FillEllipse(LinearGradient{{0, 0, 100, 100}, Colour{0xFF3377CC}, Colour{0xFFEE5511}, 45}, {20, 20, 60, 60});
    });
    const Image gif = Image::Decode(image.Encode(ImageFormat::Gif));
    for (int x = 0; x < 100; ++x)
        EXPECT_EQ(gif.Pixel(x, 10), kWhite);
    EXPECT_LT(LargestDifference(gif, image), 64);
}

TEST(Image, EqualityCountsSizeAndAlpha)
{
    EXPECT_EQ(Image({2, 3}, kWhite), Image({2, 3}, kWhite));
    EXPECT_NE(Image({2, 3}, kWhite), Image({3, 2}, kWhite));
    EXPECT_NE(Image({2, 3}, kWhite), Image({2, 3}, kWhite.WithAlpha(0)));
}

TEST(Image, DamagedAndOversizedFilesGiveNoImage)
{
    EXPECT_TRUE(Image::Decode({}).IsNull());
    EXPECT_TRUE(Image::Decode(AsBytes("not a picture at all")).IsNull());
    EXPECT_TRUE(Image::Decode(ByteSpan(kTwoPixels).first(45)).IsNull());
    EXPECT_TRUE(Image::Decode(kEnormous).IsNull());
    EXPECT_TRUE(Image::Decode(kHollow).IsNull());
}

TEST(Image, SenselessSizesGiveNoImage)
{
    for (const Size size : {Size{0, 5}, {-1, -1}, {40000, 1}, {65536, 65536}, {8000, 8000}})
        EXPECT_TRUE(Image(size).IsNull()) << size.width;
}

} // namespace
