/*
 * Draws symbols and connector pins into small images and checks single pixels or whole pictures.
 * SheetOf draws one aspect of a symbol, its shapes, shadows or outline, at a fixed place and zoom,
 * and Sheet::At reads a pixel back in grid units from there. Pictures of connectors are compared
 * with each other or searched for any ink at all.
 */
#include "catalogue/connector_drawing.h"
#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "support/screen/pictures.h"

#include <gtest/gtest.h>

namespace {

constexpr float kZoom = 20;
// Leaves a margin on the left and at the top, so that points just outside a symbol, such as x =
// -1, can still be read.
constexpr Point kPosition{2, 1};
constexpr Size kSheetSize{260, 220};

/// A picture whose pixels are looked up in grid units from kPosition.
struct Sheet {
    Image image;

    uint32_t At(float x, float y) const
    {
        // (5.5, 4) becomes (2 + 5.5, 1 + 4) * 20 = (150, 100). Fractions of a pixel are cut off.
        const PointF pixel = (ToPointF(kPosition) + PointF{x, y}) * kZoom;
        return image.Pixel(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).argb;
    }
};

// The member pointer lets the same set-up serve DrawShapes, DrawShadows and DrawOutline, which
// share one signature.
Sheet SheetOf(Kind kind, void (CSymbol::*draw)(Graphics&, float, int, int) const)
{
    const CSymbol& symbol = *GetSymbol(kind);
    return {Drawn(kSheetSize, [&](Graphics& graphics) { (symbol.*draw)(graphics, kZoom, kPosition.x, kPosition.y); })};
}

Image PictureOf(ConnectorType type, const RectF& box = {0, 0, 60, 40})
{
    return Drawn({60, 40}, [&](Graphics& graphics) { DrawConnectorSymbol(graphics, type, box); });
}

} // namespace

TEST(SymbolDrawing, ABoxHasRoundCornersATitleBarAndLabels)
{
    const Sheet sheet = SheetOf(Kind::Delay, &CSymbol::DrawShapes);
    EXPECT_EQ(sheet.At(0.3f, 0.75f), 0xFFFFFFFF);
    EXPECT_EQ(sheet.At(5.5f, 4), 0xFF606060);
    // Close to the box's corner but outside its rounding, so the sheet is still transparent there.
    EXPECT_EQ(sheet.At(0.05f, 6.95f), 0u);
    EXPECT_EQ(sheet.At(0.8f, 2.3f), 0xFF808080) << "a label's left end is square";
    EXPECT_EQ(sheet.At(4.6f, 2.3f), 0xFF606060) << "and its right end round";
}

TEST(SymbolDrawing, LabelsOfOutputsFaceTheOtherWay)
{
    // Mirrors the labels of the test above: here the left end is round and shows the box's grey,
    // while the right end is square and filled.
    const Sheet sheet = SheetOf(Kind::HostAudioInput, &CSymbol::DrawShapes);
    EXPECT_EQ(sheet.At(1.4f, 2.3f), 0xFF606060);
    EXPECT_EQ(sheet.At(7.2f, 2.3f), 0xFF808080);
}

TEST(SymbolDrawing, OperatorsOnStreamsAreBlueOnWhiteAndOnValuesWhiteOnGreen)
{
    const Sheet stream = SheetOf(Kind::StreamAdd, &CSymbol::DrawShapes);
    EXPECT_EQ(stream.At(2, 1.7f), 0xFF0000FF);
    EXPECT_EQ(stream.At(1.6f, 1.6f), 0xFFFFFFFF);

    const Sheet value = SheetOf(Kind::FloatMult, &CSymbol::DrawShapes);
    EXPECT_EQ(value.At(1.6f, 1.6f), 0xFFFFFFFF);
    EXPECT_EQ(value.At(2, 1.6f), 0xFF006000);
}

TEST(SymbolDrawing, ShadowsFallDownAndRightAtHalfTheShapesAlpha)
{
    const Sheet module = SheetOf(Kind::Module, &CSymbol::DrawShadows);
    // Inside the module but near its top left corner, which the shifted shadow leaves free. The
    // next point shows the shadow further down and to the right.
    EXPECT_EQ(module.At(0.3f, 0.3f), 0u);
    EXPECT_EQ(Colour{module.At(7.3f, 3.3f)}.Alpha(), 64);

    // Half of an opaque 255, rounded down to 127.
    EXPECT_EQ(Colour{SheetOf(Kind::FloatMult, &CSymbol::DrawShadows).At(2.4f, 2.4f)}.Alpha(), 127) << "lines cast none";
    EXPECT_EQ(SheetOf(Kind::PolySine, &CSymbol::DrawShadows).At(2.9f, 0.9f), 0xFF808080) << "tabs cast a full one";
}

TEST(SymbolDrawing, TheOutlineFollowsTheBoundsEvenWithoutShapes)
{
    // A text box has no shapes of its own, so the green at both sides can only come from the
    // bounds.
    EXPECT_TRUE(InkOf(SheetOf(Kind::TextBox, &CSymbol::DrawShapes).image).IsEmpty());

    const Sheet sheet = SheetOf(Kind::TextBox, &CSymbol::DrawOutline);
    EXPECT_EQ(sheet.At(-1, 3), 0xFF00FF00);
    EXPECT_EQ(sheet.At(9, 3), 0xFF00FF00);
    EXPECT_EQ(sheet.At(4, 3), 0u);
}

TEST(PinDrawing, APinIsCentredOnItsPosition)
{
    const Pin pin{.type = ConnectorType::Mono};
    // The pin is drawn at (1.5, 2) from kPosition, so the first check reads its very centre and
    // the others lie around it.
    const Sheet sheet{
        Drawn(kSheetSize, [&](Graphics& graphics) { pin.Draw(graphics, kZoom, kPosition.x + 1.5f, kPosition.y + 2); })};
    EXPECT_EQ(sheet.At(1.5f, 2), 0xFFFFFFFF);
    EXPECT_EQ(sheet.At(1.5f, 2.5f), 0xFF000080);
    EXPECT_EQ(sheet.At(2.4f, 2), 0xFF8080FF);
}

TEST(PinDrawing, AStampedPinLooksLikeOneThatIsDrawn)
{
    // Number 0 is ConnectorType::None, so the loop starts at 1.
    for (int code = 1; code < kConnectorTypeCount; ++code) {
        for (const float zoom : {2, 8, 32}) {
            const Pin pin{.type = *ToConnectorType(code)};
            const auto& shapes = GetConnectorDrawing(pin.type).shapes;
            const Image stamped = Drawn(kSheetSize, [&](Graphics& graphics) {
                // Shadow first, then the pin on top of it; the direct drawing below keeps the same
                // order, or the overlap would differ.
                pin.DrawShadow(graphics, zoom, 3, 3);
                pin.Draw(graphics, zoom, 3, 3);
            });
            const Image drawn = Drawn(kSheetSize, [&](Graphics& graphics) {
                DrawElementShadows(graphics, shapes, zoom, PointF{3, 3} * zoom);
                DrawElements(graphics, shapes, zoom, PointF{3, 3} * zoom);
            });
            // A small difference is allowed, as the two ways of drawing needn't round every
            // blended pixel alike.
            EXPECT_LE(LargestDifference(stamped, drawn), 8) << GetConnTypeName(pin.type) << " at " << zoom;
        }
    }
}

TEST(PinDrawing, EveryTypeHasALinkColourAndAPictureOfItsOwn)
{
    // The list starts with the picture of None, so a type that draws nothing different from None
    // fails as well.
    std::vector<Image> seen{PictureOf(ConnectorType::None)};
    for (int code = 1; code < kConnectorTypeCount; ++code) {
        const ConnectorType type = *ToConnectorType(code);
        SCOPED_TRACE(GetConnTypeName(type));
        EXPECT_GE(GetConnectorDrawing(type).colour.Alpha(), 128);

        const Image picture = PictureOf(type);
        const bool looksLikeMonoDouble = type == ConnectorType::Mono4Double;
        // Counted before the picture is added, so only earlier types are compared. Mono4Double
        // must equal exactly one of them, every other type none.
        EXPECT_EQ(std::ranges::count(seen, picture), looksLikeMonoDouble ? 1 : 0);
        seen.push_back(picture);
    }
}

TEST(PinDrawing, NothingIsDrawnForAnEmptyBoxOrANumberThatIsNoType)
{
    // A box without width, though it has height.
    EXPECT_TRUE(InkOf(PictureOf(ConnectorType::Float, {10, 10, 0, 40})).IsEmpty());
    // An enumeration variable can hold a number that none of its names has, and drawing has to
    // leave the picture empty then.
    EXPECT_TRUE(InkOf(PictureOf(static_cast<ConnectorType>(1000))).IsEmpty());
}
