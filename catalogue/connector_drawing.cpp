#include "catalogue/connector_drawing.h"

namespace {

using Shapes = std::vector<CSymbElement>;

constexpr float kRimWidth = 0.3f;
constexpr float kGlyphWidth = 0.2f;

/// What the types of one family share: values are green, graphics yellow, poly streams grey, mono streams blue.
struct Family {
    Shapes base;
    Colour linkColour;
    Colour glyphColour = kWhite;
};

Shapes Disc(Colour fill, Colour rim)
{
    constexpr RectF box{-0.9f, -0.9f, 1.8f, 1.8f};
    return {CSymbFillEllipse{box, fill}, CSymbEllipse{box, kRimWidth, rim}};
}

/// Four small discs under a larger one: an array.
Shapes Cluster(Colour fill, Colour rim)
{
    constexpr RectF quarters[] = {{-1, -1, 1, 1}, {0, -1, 1, 1}, {0, 0, 1, 1}, {-1, 0, 1, 1}};
    Shapes shapes;
    for (const RectF& box : quarters)
        shapes.push_back(CSymbFillEllipse{box, fill});
    for (const RectF& box : quarters)
        shapes.push_back(CSymbEllipse{box, kRimWidth, rim});
    shapes.push_back(CSymbFillEllipse{{-0.7f, -0.7f, 1.4f, 1.4f}, fill});
    return shapes;
}

CSymbLine ChipEdge(float x, float y, float dx, float dy)
{
    return {{x, y}, {dx, dy}, kRimWidth, Colour{0xFF808080}};
}

Shapes Chip()
{
    return {CSymbFillRect{{-0.9f, -0.5f, 1.8f, 1}, kBlack}, ChipEdge(-0.9f, -0.5f, 1.8f, 0),
            ChipEdge(-0.9f, 0.5f, 1.8f, 0), ChipEdge(-0.9f, -0.5f, 0, 1), ChipEdge(0.9f, -0.5f, 0, 1)};
}

Shapes TwoChips()
{
    return {CSymbFillRect{{-0.9f, -0.5f, 1.4f, 0.8f}, kBlack},
            CSymbFillRect{{-0.5f, -0.1f, 1.4f, 0.8f}, kBlack},
            ChipEdge(-0.9f, -0.5f, 1.4f, 0),
            ChipEdge(-0.9f, -0.5f, 0, 0.8f),
            ChipEdge(-0.5f, -0.1f, 1.4f, 0),
            ChipEdge(-0.5f, 0.7f, 1.4f, 0),
            ChipEdge(-0.5f, -0.1f, 0, 0.8f),
            ChipEdge(0.9f, -0.1f, 0, 0.8f)};
}

// The strokes of a glyph. They get their colour from the family.

CSymbElement Line(float x, float y, float dx, float dy)
{
    return CSymbLine{{x, y}, {dx, dy}, kGlyphWidth, {}};
}

CSymbElement Arc(float x, float y, float width, float height, float startAngle, float sweepAngle)
{
    return CSymbArc{{x, y, width, height}, startAngle, sweepAngle, kGlyphWidth, {}};
}

CSymbElement Dot(float x, float y, float diameter)
{
    return CSymbFillEllipse{{x, y, diameter, diameter}, {}};
}

struct Look {
    ConnectorType type;
    Family family;
    Shapes glyph;
};

std::vector<Look> AllLooks()
{
    using enum ConnectorType;
    using Argb = ::Colour;
    constexpr Argb darkGreen{0xFF004000}, paleGreen{0xFF80C080}, lemon{0xFFFFFF00}, darkGrey{0xFF404040};
    constexpr Argb halfBlack{0x80000000};

    // clang-format off
    const Family green      {Disc(darkGreen, paleGreen),               Argb{0x8000C000}};
    const Family greenArray {Cluster(darkGreen, paleGreen),            green.linkColour};
    const Family yellow     {Disc(darkGreen, lemon),                   Argb{0x80FFFF80}};
    const Family yellowArray{Cluster(darkGreen, lemon),                yellow.linkColour};
    const Family red        {Disc(Argb{0xFF600000}, Argb{0xFFFF8080}), Argb{0x80FF0000}};
    const Family grey       {Disc(Argb{0xFF606060}, kWhite),           Argb{0x80FFFFFF}};
    const Family blue       {Disc(Argb{0xFF000080}, Argb{0xFF8080FF}), Argb{0x800000FF}};
    const Family dark       {Disc(darkGrey, halfBlack),                halfBlack, Argb{0xFF747474}};
    const Family undecided  {dark.base,                                darkGrey};
    const Family black      {Disc(kBlack, Argb{0xFFE1E1E1}),           halfBlack, Argb{0xFFD2D2D2}};
    const Family white      {Disc(kWhite, Argb{0xFF400000}),           Argb{0x80400000}};
    const Family memory     {Chip(),                                   halfBlack};
    const Family memories   {TwoChips(),                               halfBlack};

    const Shapes letterC{Arc(-.4, -.4, .8, .8, 45, 270)};
    const Shapes letterD{Line(-.2, -.5, 0, 1), Arc(-.7, -.5, 1, 1, -90, 180)};
    const Shapes letterF{Line(-.1, -.5, 0, 1), Line(-.1, -.5, .4, 0), Line(-.1, 0, .3, 0)};
    const Shapes letterI{Line(0, -.5, 0, 1), Line(-.2, -.5, .4, 0), Line(-.2, .5, .4, 0)};
    const Shapes letterS{Arc(-.2, -.4, .4, .4, 90, 240), Arc(-.2, 0, .4, .4, -90, 240)};
    const Shapes wave   {Arc(-.6, -.3, .6, .6, 180, 180), Arc(0, -.3, .5, .5, 0, 180)};
    const Shapes square {Line(-.4, -.4, .8, 0), Line(-.4, -.4, 0, .8), Line(.4, .4, 0, -.8), Line(.4, .4, -.8, 0)};
    const Shapes pulse  {Line(-.5, .3, .3, 0), Line(-.2, .3, 0, -.6), Line(-.2, -.3, .4, 0), Line(.2, -.3, 0, .6),
                         Line(.2, .3, .3, 0)};

    return {
        {String,        green,       letterS},
        {Float,         green,       letterF},
        {Int,           green,       letterI},
        {Boolean,       green,       pulse},
        {Trigger,       green,       {Line(-.5, .3, 1, 0), Line(0, .3, 0, -.6)}},
        {Code,          green,       letterC},
        {Preset,        green,       {Line(-.1, -.5, 0, 1), Arc(-.4, -.5, .6, .6, -90, 180)}},
        {DataBase,      green,       {Arc(.1, -.4, .3, .4, -90, 240), Arc(.1, 0, .3, .4, -90, 240),
                                      Line(-.4, -.4, 0, .8), Arc(-.4, -.4, .3, .8, -90, 240)}},
        {RecordSet,     green,       {Line(-.4, -.4, 0, .8), Arc(-.4, -.4, .3, .4, -90, 240), Line(-.4, 0, .3, .4)}},
        {StringArray,   greenArray,  letterS},
        {FloatArray,    greenArray,  letterF},
        {IntArray,      greenArray,  letterI},

        {View,          yellow,      {Line(-.4, -.4, .4, .8), Line(.4, -.4, -.4, .8)}},
        {Area,          yellow,      {Line(0, -.5, -.3, .7), Line(0, -.5, .3, .7), Line(-.1, 0, .3, 0)}},
        {Graph,         yellow,      {Line(-.3, -.3, 0, .3), Line(0, -.1, 0, .2), Line(.3, .1, 0, .3)}},
        {Mouse,         yellow,      {Line(-.5, .3, 1, 0), Arc(-.5, -.5, 1, 1.5, -180, 180)}},
        {Colour,        yellow,      letterC},
        {ColourMatrix,  yellow,      {Line(-.35, -.3, 0, .6), Line(.35, -.3, 0, .6)}},
        {Pen,           yellow,      {Line(-.2, -.5, 0, .8), Line(.2, -.5, 0, .8), Line(-.2, -.5, .4, 0),
                                      Line(-.2, .3, .2, .2), Line(.2, .3, -.2, .2)}},
        {Font,          yellow,      {Line(-.2, .4, .4, 0), Line(-.2, -.1, .4, 0), Line(0, -.4, 0, .8),
                                      Arc(0, -.5, .3, .3, 180, 180)}},
        {StringFormat,  yellow,      {Arc(-.4, -.4, .3, .4, 90, 240), Arc(-.4, 0, .3, .4, -90, 240),
                                      Line(.2, -.4, 0, .8), Line(.2, -.4, .2, 0), Line(.2, 0, .1, 0)}},
        {Bitmap,        yellow,      square},
        {Pointer,       yellow,      {Line(-.4, 0, .8, 0), Line(.4, 0, -.4, -.4), Line(.4, 0, -.4, .4)}},
        {BitmapArray,   yellowArray, square},
        {PointArray,    yellowArray, {Dot(-.3, -.3, .6)}},

        {Midi,          red,         {Line(-.3, -.3, 0, .6), Line(-.3, -.3, .3, .3), Line(0, 0, .3, -.3),
                                      Line(.3, -.3, 0, .6)}},
        {Voices,        red,         {Line(-.3, -.3, .3, .6), Line(.3, -.3, -.3, .6)}},

        {Poly,          grey,        wave},
        {PolyBoolean,   grey,        pulse},
        {PolyInt,       grey,        letterI},
        {PolyDouble,    grey,        letterD},
        {Frame,         grey,        {Line(-.3, -.4, .6, 0), Line(-.3, 0, .6, 0), Line(-.3, .4, .6, 0)}},
        {Mono,          blue,        {Dot(-.2, -.2, .4)}},
        {MonoBoolean,   blue,        pulse},
        {MonoInt,       blue,        letterI},
        {MonoDouble,    blue,        letterD},
        {Mono4,         blue,        {Dot(-.45, -.45, .4), Dot(.05, -.45, .4), Dot(-.45, .05, .4), Dot(.05, .05, .4)}},
        {Mono4Double,   blue,        letterD},
        {Stream,        dark,        wave},
        {StreamBoolean, dark,        pulse},
        {StreamDouble,  dark,        letterD},

        {Mem,           memory,      {}},
        {MemMono,       memory,      {Dot(-.2, -.2, .4)}},
        {MemStereo,     memory,      {Dot(-.5, -.2, .4), Dot(.1, -.2, .4)}},
        {MemArray,      memories,    {}},

        {Template,      undecided,   {}},
        {Bus,           black,       {Line(-.2, -.4, 0, .8), Arc(-.2, -.4, .4, .4, -90, 180),
                                      Arc(-.2, 0, .4, .4, -90, 180)}},
        {Rule,          white,       {}},
    };
    // clang-format on
}

CSymbolConnector Compose(const Look& look)
{
    CSymbolConnector drawing{look.family.base, look.family.linkColour};
    for (CSymbElement stroke : look.glyph) {
        std::visit([&](auto& shape) { shape.colour = look.family.glyphColour; }, stroke);
        drawing.shapes.push_back(stroke);
    }
    return drawing;
}

} // namespace

const CSymbolConnector& GetConnectorDrawing(ConnectorType type)
{
    static const auto drawings = [] {
        std::array<CSymbolConnector, kConnectorTypeCount> byCode;
        for (const Look& look : AllLooks())
            byCode[static_cast<size_t>(look.type)] = Compose(look);
        return byCode;
    }();
    return drawings[static_cast<size_t>(ToConnectorType(static_cast<int>(type)).value_or(ConnectorType::None))];
}

void DrawConnectorSymbol(Graphics& graphics, ConnectorType type, const RectF& box)
{
    if (!box.IsEmpty())
        DrawElements(graphics, GetConnectorDrawing(type).shapes, std::min(box.width, box.height) / 2, box.Centre());
}
