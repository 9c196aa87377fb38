#include "catalogue/connector_drawing.h"
#include "catalogue/symbol.h"
#include "platform/drawing/image.h"

#include <gtest/gtest.h>

namespace {

constexpr float kZoom = 20;
constexpr Point kPosition{2, 1};

/// A transparent sheet whose pixels are looked up in grid units from kPosition.
class Sheet {
public:
    template <typename Painting>
    explicit Sheet(Painting paint)
    {
        Graphics graphics(m_image);
        paint(graphics);
    }

    uint32_t At(float x, float y) const
    {
        const PointF pixel = (ToPointF(kPosition) + PointF{x, y}) * kZoom;
        return m_image.Pixel(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).argb;
    }

    const Image& Pixels() const { return m_image; }

private:
    Image m_image{Size{260, 220}};
};

Sheet Drawn(Kind kind, void (CSymbol::*draw)(Graphics&, float, int, int) const)
{
    return Sheet([&](Graphics& graphics) { (GetSymbol(kind)->*draw)(graphics, kZoom, kPosition.x, kPosition.y); });
}

Image PictureOf(ConnectorType type, const RectF& box = {0, 0, 60, 40})
{
    return Sheet([&](Graphics& graphics) { DrawConnectorSymbol(graphics, type, box); }).Pixels();
}

} // namespace

TEST(SymbolDrawing, ABoxHasRoundCornersATitleBarAndLabels)
{
    const Sheet sheet = Drawn(Kind::Delay, &CSymbol::DrawShapes);
    EXPECT_EQ(sheet.At(0.3f, 0.75f), 0xFFFFFFFF);
    EXPECT_EQ(sheet.At(5.5f, 4), 0xFF606060);
    EXPECT_EQ(sheet.At(0.05f, 6.95f), 0u);
    EXPECT_EQ(sheet.At(0.8f, 2.3f), 0xFF808080) << "a label's left end is square";
    EXPECT_EQ(sheet.At(4.6f, 2.3f), 0xFF606060) << "and its right end round";
}

TEST(SymbolDrawing, LabelsOfOutputsFaceTheOtherWay)
{
    const Sheet sheet = Drawn(Kind::HostAudioInput, &CSymbol::DrawShapes);
    EXPECT_EQ(sheet.At(1.4f, 2.3f), 0xFF606060);
    EXPECT_EQ(sheet.At(7.2f, 2.3f), 0xFF808080);
}

TEST(SymbolDrawing, OperatorsOnStreamsAreBlueOnWhiteAndOnValuesWhiteOnGreen)
{
    const Sheet stream = Drawn(Kind::StreamAdd, &CSymbol::DrawShapes);
    EXPECT_EQ(stream.At(2, 1.7f), 0xFF0000FF);
    EXPECT_EQ(stream.At(1.6f, 1.6f), 0xFFFFFFFF);

    const Sheet value = Drawn(Kind::FloatMult, &CSymbol::DrawShapes);
    EXPECT_EQ(value.At(1.6f, 1.6f), 0xFFFFFFFF);
    EXPECT_EQ(value.At(2, 1.6f), 0xFF006000);
}

TEST(SymbolDrawing, ShadowsFallDownAndRightAtHalfTheShapesAlpha)
{
    const Sheet module = Drawn(Kind::Module, &CSymbol::DrawShadows);
    EXPECT_EQ(module.At(0.3f, 0.3f), 0u);
    EXPECT_EQ(Colour{module.At(7.3f, 3.3f)}.Alpha(), 64);

    EXPECT_EQ(Colour{Drawn(Kind::FloatMult, &CSymbol::DrawShadows).At(2.4f, 2.4f)}.Alpha(), 127) << "lines cast none";
    EXPECT_EQ(Drawn(Kind::PolySine, &CSymbol::DrawShadows).At(2.9f, 0.9f), 0xFF808080) << "tabs cast a full one";
}

TEST(SymbolDrawing, TheOutlineFollowsTheBoundsEvenWithoutShapes)
{
    EXPECT_EQ(Drawn(Kind::TextBox, &CSymbol::DrawShapes).Pixels(), Sheet([](Graphics&) {}).Pixels());

    const Sheet sheet = Drawn(Kind::TextBox, &CSymbol::DrawOutline);
    EXPECT_EQ(sheet.At(-1, 3), 0xFF00FF00);
    EXPECT_EQ(sheet.At(9, 3), 0xFF00FF00);
    EXPECT_EQ(sheet.At(4, 3), 0u);
}

TEST(PinDrawing, APinIsCentredOnItsPosition)
{
    const Pin& pin = *GetInputPinTemplate(ConnectorType::Mono);
    const Sheet sheet([&](Graphics& graphics) { pin.Draw(graphics, kZoom, kPosition.x + 1.5f, kPosition.y + 2); });
    EXPECT_EQ(sheet.At(1.5f, 2), 0xFFFFFFFF);
    EXPECT_EQ(sheet.At(1.5f, 2.5f), 0xFF000080);
    EXPECT_EQ(sheet.At(2.4f, 2), 0xFF8080FF);
}

TEST(PinDrawing, EveryTypeHasALinkColourAndAPictureOfItsOwn)
{
    std::vector<Image> seen{PictureOf(ConnectorType::None)};
    for (int code = 1; code < kConnectorTypeCount; ++code) {
        const ConnectorType type = *ToConnectorType(code);
        SCOPED_TRACE(GetConnTypeName(type));
        EXPECT_GE(GetConnectorDrawing(type).colour.Alpha(), 128);

        const Image picture = PictureOf(type);
        const bool looksLikeMonoDouble = type == ConnectorType::Mono4Double;
        EXPECT_EQ(std::ranges::count(seen, picture), looksLikeMonoDouble ? 1 : 0);
        seen.push_back(picture);
    }
}

TEST(PinDrawing, NothingIsDrawnForAnEmptyBoxOrANumberThatIsNoType)
{
    const Image blank = Sheet([](Graphics&) {}).Pixels();
    EXPECT_EQ(PictureOf(ConnectorType::Float, {10, 10, 0, 40}), blank);
    EXPECT_EQ(PictureOf(static_cast<ConnectorType>(1000)), blank);
}
