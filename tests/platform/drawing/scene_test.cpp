/// Every kind of drawing against the same picture written as SVG and rendered by rsvg-convert. Both sheets are left in
/// the build folder to be looked at: scene_drawn.png and scene_svg.png.

#include "platform/drawing/image.h"
#include "platform/drawing/shapes.h"
#include "platform/files/files.h"
#include "platform/text/text.h"
#include "support/fixtures.h"
#include "support/screen/pictures.h"

#include <gtest/gtest.h>

#include <array>

namespace {

constexpr int kTileSide = 100;
constexpr int kColumns = 7;

// Differences are out of 255. An edge that is half a pixel out of place is far off all along its length.
constexpr double kMeanTolerance = 1.5;
constexpr int kFarOff = 96;
constexpr int kMostPixelsFarOff = 5;

constexpr Colour kRed{0xFFD02020};
constexpr Colour kBlue{0xFF2040D0};
constexpr Colour kGlass{0x8000A040};

/// SVG has the centres of its pixels at halves.
std::string Shapes(const std::string& svg)
{
    return "<g transform='translate(.5 .5)' fill='none'>" + svg + "</g>";
}

struct Tile {
    const char* name;
    std::function<void(Graphics&)> draw;
    std::string svg;
};

Tile ClipTile(const char* name, ClipMode mode, const std::string& visible)
{
    return {name,
            [=](Graphics& g) {
                g.Clip({10, 10, 50, 50});
                g.Clip({39.5f, 39.2f, 50, 50.5f}, mode);
                g.FillRectangle(kBlue, {0, 0, 100, 100});
            },
            "<path fill='#2040d0' fill-rule='evenodd' d='" + visible + "'/>"};
}

Tile GradientTile(const char* name, float angle, const std::string& axis)
{
    return {name,
            [=](Graphics& g) {
                g.FillRectangle(LinearGradient{{10, 20, 80, 60}, kRed, kBlue, angle}, {10, 20, 80, 60});
            },
            Shapes(Format("<linearGradient id='%s' gradientUnits='userSpaceOnUse' %s><stop stop-color='#d02020'/>"
                          "<stop offset='1' stop-color='#2040d0'/></linearGradient>"
                          "<rect x='10' y='20' width='80' height='60' fill='url(#%s)'/>",
                          name, axis.c_str(), name))};
}

Tile SunburstTile(const char* name, PointF centre, float focus)
{
    return {
        name,
        [=](Graphics& g) {
            g.FillEllipse(PathGradient{Path::Ellipse({9, 9, 82, 82}), kWhite, kBlue, centre, {focus, focus}},
                          {10, 10, 80, 80});
        },
        Shapes(Format("<radialGradient id='%s' gradientUnits='userSpaceOnUse' cx='50' cy='50' r='41' fx='%g' fy='%g'>"
                      "<stop offset='%g' stop-color='white'/><stop offset='1' stop-color='#2040d0'/>"
                      "</radialGradient><circle cx='50' cy='50' r='40' fill='url(#%s)'/>",
                      name, centre.x, centre.y, focus, name))};
}

const std::vector<Tile> kTiles = {
    {"thin lines",
     [](Graphics& g) {
         g.DrawLine({kBlack, 1}, {10, 10}, {90, 10});
         g.DrawLine({kBlack, 0.2f}, {10, 20}, {10, 90});
         g.DrawLine({kBlack, 1}, {90, 20}, {20, 85});
     },
     Shapes("<path stroke='black' d='M10 10H90M10 20V90M90 20L20 85'/>")},
    {"caps",
     [](Graphics& g) {
         g.DrawLine({kRed, 14}, {20, 25}, {80, 35});
         g.DrawLine({kGlass, 14, DashStyle::Solid, LineCap::Round}, {20, 75}, {80, 40});
     },
     Shapes("<path stroke='#d02020' stroke-width='14' d='M20 25L80 35'/>"
            "<path stroke='#00a04080' stroke-width='14' stroke-linecap='round' d='M20 75L80 40'/>")},
    {"arrow",
     [](Graphics& g) {
         g.DrawArrow({kGlass, 20}, {10, 50}, {90, 50});
     },
     Shapes("<path fill='#00a04080' d='M10 40H55.36V30L90 50L55.36 70V60H10z'/>")},
    {"joins",
     [](Graphics& g) {
         const Path peak = Path().AddLines(std::array<PointF, 3>{{{10, 80}, {27, 30}, {44, 80}}});
         g.DrawPath({kRed, 10}, peak);
         g.DrawPath({.colour = kBlue, .width = 10, .join = LineJoin::Round},
                    peak.Transformed(Transform::Translation({46, 0})));
     },
     Shapes("<path stroke='#d02020' stroke-width='10' stroke-miterlimit='10' d='M10 80L27 30L44 80'/>"
            "<path stroke='#2040d0' stroke-width='10' stroke-linejoin='round' d='M56 80L73 30L90 80'/>")},
    {"dashes",
     [](Graphics& g) {
         float y = 0;
         using enum DashStyle;
         for (const DashStyle style : {Dash, Dot, DashDot, DashDotDot, LongDash}) {
             y += 16;
             g.DrawLine({kBlack, 3, style}, {5, y}, {95, y});
         }
     },
     Shapes("<g stroke='black' stroke-width='3'><path stroke-dasharray='9 3' d='M5 16H95'/>"
            "<path stroke-dasharray='3 3' d='M5 32H95'/><path stroke-dasharray='9 3 3 3' d='M5 48H95'/>"
            "<path stroke-dasharray='9 3 3 3 3 3' d='M5 64H95'/><path stroke-dasharray='12 3' d='M5 80H95'/></g>")},
    {"rectangles",
     [](Graphics& g) {
         g.DrawRectangle({kBlack, 1}, {10, 10, 80, 80});
         g.FillRectangle(kRed, {20, 20, 40.3f, 30});
         g.DrawRectangle({kGlass, 8}, {40, 40, 38, 36});
     },
     Shapes("<rect x='10' y='10' width='80' height='80' stroke='black'/>"
            "<rect x='20' y='20' width='40.3' height='30' fill='#d02020'/>"
            "<rect x='40' y='40' width='38' height='36' stroke='#00a04080' stroke-width='8'/>")},
    {"ellipses",
     [](Graphics& g) {
         g.FillEllipse(kRed, {30, 10, 40, 80});
         g.DrawEllipse({kGlass, 6}, {10, 30, 80, 40});
     },
     Shapes("<ellipse cx='50' cy='50' rx='20' ry='40' fill='#d02020'/>"
            "<ellipse cx='50' cy='50' rx='40' ry='20' stroke='#00a04080' stroke-width='6'/>")},
    {"circular arcs",
     [](Graphics& g) {
         g.DrawArc({kRed, 6}, {10, 10, 80, 80}, 135, 270);
         g.DrawArc({kBlue, 6}, {30, 30, 40, 40}, -360, -90);
     },
     Shapes("<path stroke='#d02020' stroke-width='6' d='M21.716 78.284A40 40 0 1 1 78.284 78.284'/>"
            "<path stroke='#2040d0' stroke-width='6' d='M70 50A20 20 0 0 0 50 30'/>")},
    // The rays at 45 and 225 degrees meet this ellipse at (50, 50) +- 40 * 20 / sqrt(40^2 + 20^2).
    {"elliptic arc",
     [](Graphics& g) {
         g.DrawArc({kRed, 4}, {10, 30, 80, 40}, 45, 180);
     },
     Shapes(
         "<path stroke='#d02020' stroke-width='4' d='M67.889 67.889A40 20 0 0 1 10 50A40 20 0 0 1 32.111 32.111'/>")},
    {"round rectangles",
     [](Graphics& g) {
         FillRoundRect(g, kRed, {10, 10, 80, 35}, 20);
         DrawRoundRect(g, {kBlue, 3}, {10, 55, 80, 30}, 500);
     },
     Shapes("<rect x='10' y='10' width='80' height='35' rx='10' fill='#d02020'/>"
            "<rect x='10' y='55' width='80' height='30' rx='15' stroke='#2040d0' stroke-width='3'/>")},
    {"tabs",
     [](Graphics& g) {
         g.FillPath(kRed, TabPath({10, 10, 80, 30}, RoundEnd::Right));
         g.FillPath(kBlue, TabPath({10, 55, 80, 30}, RoundEnd::Left));
     },
     Shapes("<path fill='#d02020' d='M10 10H75a15 15 0 0 1 0 30H10z'/>"
            "<path fill='#2040d0' d='M90 55H25a15 15 0 0 0 0 30H90z'/>")},
    {"spline",
     [](Graphics& g) {
         g.DrawPath({kBlue, 3}, Path().AddCurve(std::array<PointF, 4>{{{10, 80}, {40, 20}, {70, 80}, {88, 20}}}));
     },
     Shapes("<path stroke='#2040d0' stroke-width='3' d='M10 80C15 70 30 20 40 20S62 80 70 80S85 30 88 20'/>")},
    {"alternating fill",
     [](Graphics& g) {
         g.FillPath(kRed, Path().AddLines(std::array<PointF, 5>{{{50, 8}, {76, 88}, {8, 38}, {92, 38}, {24, 88}}}));
     },
     Shapes("<path fill='#d02020' fill-rule='evenodd' d='M50 8L76 88L8 38H92L24 88z'/>")},
    {"unsmoothed",
     [](Graphics& g) {
         g.SetSmoothing(Smoothing::None);
         g.FillRectangle(kRed, {20, 20.2f, 30, 30});
         g.DrawRectangle({kBlack, 1}, {10, 10, 80, 80});
     },
     "<rect x='20' y='21' width='30' height='30' fill='#d02020'/>" +
         Shapes("<rect x='10' y='10' width='80' height='80' stroke='black'/>")},
    ClipTile("clip replace", ClipMode::Replace, "M40 40H90V90H40z"),
    ClipTile("clip intersect", ClipMode::Intersect, "M40 40H60V60H40z"),
    ClipTile("clip union", ClipMode::Union, "M10 10H60V40H90V90H40V60H10z"),
    ClipTile("clip complement", ClipMode::Complement, "M60 40H90V90H40V60H60z"),
    ClipTile("clip exclude", ClipMode::Exclude, "M10 10H60V40H40V60H10z"),
    ClipTile("clip xor", ClipMode::Xor, "M10 10H60V60H10zM40 40H90V90H40z"),
    {"clip by shapes",
     [](Graphics& g) {
         g.Clip(Path::Ellipse({35.3f, 35.3f, 30, 30}), ClipMode::Exclude);
         g.PrependTransform(Transform::Rotation(30, {50, 50}));
         g.Clip({20, 20, 60, 60});
         g.Clear(kBlue);
     },
     Shapes("<g shape-rendering='crispEdges'>"
            "<rect x='20' y='20' width='60' height='60' fill='#2040d0' transform='rotate(30 50 50)'/>"
            "<circle cx='50.3' cy='50.3' r='15' fill='white'/></g>")},
    {"transforms",
     [](Graphics& g) {
         {
             const Graphics::SavedState saved(g);
             g.PrependTransform(Transform::Rotation(25, {50, 50}));
             g.PrependTransform(Transform::Translation({20, 35}));
             g.PrependTransform(Transform::Scaling(3, 1.5f));
             g.DrawRectangle({kRed, 3}, {0, 0, 20, 20});
         }
         g.FillRectangle(kBlue, {5, 85, 10, 10});
     },
     Shapes("<rect width='20' height='20' stroke='#d02020' stroke-width='3' "
            "transform='rotate(25 50 50) translate(20 35) scale(3 1.5)'/>"
            "<rect x='5' y='85' width='10' height='10' fill='#2040d0'/>")},
    GradientTile("rightwards", 0, "x1='10' y1='50' x2='90' y2='50'"),
    GradientTile("upwards", 270, "x1='50' y1='80' x2='50' y2='20'"),
    GradientTile("slanting", 45, "x1='15' y1='15' x2='85' y2='85'"),
    SunburstTile("sunburst", {50, 50}, 0),
    SunburstTile("offCentre", {35, 30}, 0),
    SunburstTile("focused", {50, 50}, 0.6f),
    {"image",
     [](Graphics& g) {
         g.DrawImage(Image({30, 20}, kRed), {10, 10});
         g.DrawImage(Image({8, 8}, kBlue), {30, 20, 60, 70}, {0, 0, 4, 4}, 0.5f);
     },
     "<rect x='10' y='10' width='30' height='20' fill='#d02020'/>"
     "<rect x='30' y='20' width='60' height='70' fill='#2040d0' opacity='.5'/>"},
    // Text starts a sixth of an em in, and Arial's baseline lies 0.905 em down.
    {"small text",
     [](Graphics& g) {
         g.DrawStringAt("Cutoff 12", {"Arial", 18.5f}, kBlack, {5, 49.5f - 16.75f});
     },
     Shapes("<text x='8.083' y='49.5' font-size='18.5' fill='black'>Cutoff 12</text>")},
    {"large text",
     [](Graphics& g) {
         g.DrawStringAt("Q", {"Arial", 90, Font::kBold}, kBlue, {0, -10});
     },
     Shapes("<text x='15' y='71.47' font-size='90' font-weight='bold' fill='#2040d0'>Q</text>")},
    {"vertical text",
     [](Graphics& g) {
         g.DrawString("Hi\nho", {"Arial", 36}, kBlack, {10, 10, 85, 80}, {.flags = StringFormat::kVertical});
     },
     Shapes("<g font-size='36' fill='black' transform='rotate(90)'>"
            "<text x='16' y='-18.8'>Hi</text><text x='16' y='-60.2'>ho</text></g>")},
};

Rect PlaceOf(int tile)
{
    return {tile % kColumns * kTileSide, tile / kColumns * kTileSide, kTileSide, kTileSide};
}

Image DrawSheet(Size size)
{
    Image sheet(size, kWhite);
    for (int i = 0; i < std::ssize(kTiles); ++i) {
        Graphics graphics(sheet, PlaceOf(i));
        graphics.SetTransform(Transform::Translation(ToPointF(PlaceOf(i).TopLeft())));
        kTiles[i].draw(graphics);
    }
    WriteFile("scene_drawn.png", sheet.EncodePng());
    return sheet;
}

Image RenderSheet(Size size)
{
    std::string svg = Format("<svg xmlns='http://www.w3.org/2000/svg' width='%d' height='%d' "
                             "font-family='Liberation Sans'>",
                             size.width, size.height);
    for (int i = 0; i < std::ssize(kTiles); ++i)
        svg += Format("<g transform='translate(%d %d)'>%s</g>", PlaceOf(i).x, PlaceOf(i).y, kTiles[i].svg.c_str());

    const ScratchFolder folder;
    WriteFile(folder / "scene.svg", AsBytes(svg + "</svg>"));
    EXPECT_EQ(std::system(("rsvg-convert -b white -o scene_svg.png " + folder / "scene.svg").c_str()), 0);
    return Image::Decode(ReadFile("scene_svg.png"));
}

TEST(Scene, MatchesAnotherRenderer)
{
    const Size size{kColumns * kTileSide, PlaceOf(kTiles.size() - 1).Bottom()};
    const Image drawn = DrawSheet(size);
    const Image rendered = RenderSheet(size);
    ASSERT_EQ(drawn.GetSize(), rendered.GetSize());

    for (int i = 0; i < std::ssize(kTiles); ++i) {
        int total = 0;
        int farOff = 0;
        const Rect place = PlaceOf(i);
        for (int y = place.y; y < place.Bottom(); ++y) {
            for (int x = place.x; x < place.Right(); ++x) {
                const int difference = Difference(drawn.Pixel(x, y), rendered.Pixel(x, y));
                total += difference;
                farOff += difference > kFarOff;
            }
        }
        EXPECT_LT(total, kMeanTolerance * kTileSide * kTileSide) << kTiles[i].name;
        EXPECT_LE(farOff, kMostPixelsFarOff) << kTiles[i].name;
    }
}

} // namespace
