#include "catalogue/symbol_layout.h"

#include "catalogue/artwork.h"
#include "catalogue/kind_table.h"
#include "catalogue/palette.h"

namespace {

using namespace palette;
using Form = Body::Form;

constexpr float kCaptionSize = 0.8f;

// ---- Boxes ----------------------------------------------------------------------------------------------------------

constexpr int kFirstBoxRow = 3;
constexpr float kTitleHeight = 1.5f;
constexpr float kLabelIndent = 0.7f;
constexpr float kLabelHeight = 1.6f;

CSymbText InputLabel(std::string_view text, int index, int width)
{
    const auto pinY = static_cast<float>(kFirstBoxRow + kPinSpacing * index);
    const RectF tab{kLabelIndent, pinY - kLabelHeight / 2, static_cast<float>(width), kLabelHeight};
    return {text, kCaptionSize, tab, kGrey, kWhite};
}

CSymbText OutputLabel(std::string_view text, int index, const Body& box)
{
    CSymbText label = InputLabel(text, index, box.labelWidth);
    label.box.x = static_cast<float>(box.width) - label.box.Right();
    label.roundEnd = RoundEnd::Left;
    return label;
}

SymbolLayout TitleBar(const Body& body)
{
    const auto width = static_cast<float>(body.width);
    return {.bounds = {-1, 0, body.width + 2, kFirstBoxRow + kPinSpacing * body.rows},
            .firstInput = {0, kFirstBoxRow},
            .firstOutput = {body.width, kFirstBoxRow},
            .shapes = {CSymbRoundRect{{0, 0, width, kTitleHeight}, kWhite},
                       CSymbText{body.caption, kCaptionSize, {0.5f, 0, width - 1, kTitleHeight}, kWhite, kBlack}}};
}

SymbolLayout Box(const Body& body, std::span<const Pin> inputs, std::span<const Pin> outputs)
{
    SymbolLayout layout = TitleBar(body);
    auto& shapes = layout.shapes;
    shapes.insert(shapes.begin(), CSymbRoundRect{ToRectF({0, 0, body.width, layout.bounds.height}), kBoxGrey});
    for (int index = 0; index < std::ssize(inputs); ++index)
        if (!inputs[index].label.empty())
            shapes.push_back(InputLabel(inputs[index].label, index, body.labelWidth));
    for (int index = 0; index < std::ssize(outputs); ++index)
        if (!outputs[index].label.empty())
            shapes.push_back(OutputLabel(outputs[index].label, index, body));
    return layout;
}

// ---- Discs ----------------------------------------------------------------------------------------------------------

struct Stroke {
    PointF start;
    PointF extent;
};

/// A sign that is drawn rather than written.
struct Sign {
    std::string_view name;
    float penWidth;
    std::initializer_list<Stroke> strokes;
    std::initializer_list<PointF> dots;
};

// clang-format off
constexpr Sign kSigns[] = {
    {"Add",  .2, {{{1.6, 2}, {.8, 0}}, {{2, 1.6}, {0, .8}}}},
    {"Sub",  .2, {{{1.6, 2}, {.8, 0}}}},
    {"Mult", .2, {{{1.6, 1.6}, {.8, .8}}, {{1.6, 2.4}, {.8, -.8}}}},
    {"Div",  .2, {{{1.6, 2.4}, {.8, -.8}}}},
    {"Mod",  .2, {{{1.6, 2.4}, {.8, -.8}}}, {{1.5, 1.5}, {2.2, 2.2}}},
    {"Pow",  .2, {{{1.6, 2.4}, {.4, -.8}}, {{2.4, 2.4}, {-.4, -.8}}}},
    {"Or",   .2, {{{1.8, 1.6}, {0, .8}}, {{2.2, 1.6}, {0, .8}}}},
    {"<",    .1, {{{1.8, 2}, {.4, -.3}}, {{1.8, 2}, {.4, .3}}}},
    {"<=",   .1, {{{1.8, 2}, {.4, -.3}}, {{1.8, 2}, {.4, .3}}, {{1.75, 2.25}, {.4, .3}}}},
    {"<<",   .1, {{{1.6, 2}, {.4, -.3}}, {{2, 2}, {.4, -.3}}, {{1.6, 2}, {.4, .3}}, {{2, 2}, {.4, .3}}}},
    {">",    .1, {{{1.8, 1.7}, {.4, .3}}, {{1.8, 2.3}, {.4, -.3}}}},
    {">=",   .1, {{{1.8, 1.7}, {.4, .3}}, {{1.8, 2.3}, {.4, -.3}}, {{1.85, 2.55}, {.4, -.3}}}},
    {">>",   .1, {{{1.6, 1.7}, {.4, .3}}, {{2, 1.7}, {.4, .3}}, {{1.6, 2.3}, {.4, -.3}}, {{2, 2.3}, {.4, -.3}}}},
};
// clang-format on

void AddSign(std::vector<CSymbElement>& shapes, const Sign& sign, Colour colour)
{
    constexpr float dotSize = 0.3f;
    for (const Stroke& stroke : sign.strokes)
        shapes.push_back(CSymbLine{stroke.start, stroke.extent, sign.penWidth, colour});
    for (const PointF dot : sign.dots)
        shapes.push_back(CSymbFillEllipse{{dot.x, dot.y, dotSize, dotSize}, colour});
}

bool IsStream(ConnectorType type)
{
    using enum ConnectorType;
    return type == Stream || type == StreamDouble || type == Mono || type == PolyInt;
}

SymbolLayout Disc(const Body& body, std::span<const Pin> inputs)
{
    const bool worksOnStreams = IsStream(inputs.front().type);
    const Colour fill = worksOnStreams ? kWhite : kGreen;
    const Colour ink = worksOnStreams ? kBlue : kWhite;

    SymbolLayout layout{.bounds = {-1, 0, 6, kPinSpacing * static_cast<int>(inputs.size())},
                        .firstInput = {0, 1},
                        .firstOutput = {4, 2},
                        .shapes = {CSymbFillEllipse{{1, 1, 2, 2}, fill}}};

    const Sign* sign = std::ranges::find(kSigns, body.caption, &Sign::name);
    if (sign != std::end(kSigns))
        AddSign(layout.shapes, *sign, ink);
    else if (!body.name.empty())
        layout.shapes.push_back(CSymbText{body.caption, 1, {1.4f, 1.4f, 1.2f, 1.2f}, kTransparent, ink});
    else
        layout.shapes.push_back(CSymbText{body.caption, 1, {1.5f, 1.4f, 1.2f, 1.2f}, fill, ink});
    return layout;
}

// ---- Bars, strips and tabs ------------------------------------------------------------------------------------------

SymbolLayout Bar(const Body& body, Colour fill)
{
    return {.bounds = {-1, 0, 7, 4},
            .firstInput = {0, 2},
            .firstOutput = {5, 2},
            .shapes = {CSymbFillRect{{0, 1, 5, 1.6f}, fill},
                       CSymbText{body.caption, kCaptionSize, {0, 1.25f, 5, 1}, kTransparent, kWhite}}};
}

SymbolLayout Strip(const Body& body, int height)
{
    const int middle = height / 2;
    return {.bounds = {-1, 0, 7, height},
            .firstInput = {0, middle},
            .firstOutput = {5, middle},
            .shapes = {CSymbText{body.caption, kCaptionSize, ToRectF({0, middle - 1, 5, 1}), kGrey, kWhite}}};
}

SymbolLayout Rule(const Body& body, int rows)
{
    const RectF tab{0.5f, 0, static_cast<float>(body.width - 1), 2};
    return {.bounds = {-1, 0, body.width + 2, kPinSpacing * rows},
            .firstInput = {0, 1},
            .firstOutput = {body.width, 1},
            .shapes = {CSymbText{body.caption, kCaptionSize, tab, kWhite, kDarkRed}}};
}

SymbolLayout Converter(int rows)
{
    return {.bounds = {-1, 0, 6, kPinSpacing * rows},
            .firstInput = {0, 1},
            .firstOutput = {4, 1},
            .shapes = {CSymbRoundRect{{0, 0.4f, 4, 1.2f}, kBoxGrey}}};
}

// ---- Edit fields and ports ------------------------------------------------------------------------------------------

SymbolLayout EditField(ConnectorType type, Colour frame)
{
    const int width = type == ConnectorType::Boolean ? 8 : 12;
    const Rect field{1, 0, width - 2, 2};
    return {.bounds = {-1, -1, width + 2, 4},
            .firstInput = {0, 1},
            .firstOutput = {width, 1},
            .shapes = {CSymbFillRect{{0, -0.4f, static_cast<float>(width), 2.8f}, frame},
                       CSymbFillRect{ToRectF(field), kWhite}},
            .editArea = field};
}

Colour PortColour(ConnectorType type)
{
    using enum ConnectorType;
    // clang-format off
    switch (type) {
    case String: case Float: case Int: case Trigger:              return kGreen;
    case View: case Area: case Colour: case Bitmap: case Pointer: return kOlive;
    case Midi:                                                    return kRed;
    case Poly:                                                    return kBoxGrey;
    case Mono:                                                    return kSlate;
    default:                                                      return kDarkGrey;
    }
    // clang-format on
}

SymbolLayout Port(const Body& body, std::span<const Pin> inputs, std::span<const Pin> outputs)
{
    const bool pinIsLeft = !inputs.empty();
    const Colour plate = PortColour((pinIsLeft ? inputs : outputs).front().type);
    return {.bounds = {pinIsLeft ? -1 : 0, 0, 8, 2},
            .firstInput = {0, 1},
            .firstOutput = {7, 1},
            .shapes = {CSymbFillRect{{0, 0, 7, 2}, plate},
                       CSymbText{body.caption, 1.2f, {0.2f, 0.2f, 6, 1.6f}, plate, kWhite}}};
}

SymbolLayout LayOutBody(const Body& body, std::span<const Pin> inputs, std::span<const Pin> outputs)
{
    const auto rows = static_cast<int>(std::max(inputs.size(), outputs.size()));
    switch (body.form) {
    case Form::Box: return Box(body, inputs, outputs);
    case Form::Title: return TitleBar(body);
    case Form::Disc: return Disc(body, inputs);
    case Form::Bar: return Bar(body, kGrey);
    case Form::BrownBar: return Bar(body, kBrownGrey);
    case Form::Strip: return Strip(body, 2);
    case Form::TallStrip: return Strip(body, 4);
    case Form::Rule: return Rule(body, rows);
    case Form::Converter: return Converter(rows);
    case Form::Value: return EditField(inputs.front().type, kGreen);
    case Form::Variable: return EditField(inputs.front().type, kRed);
    case Form::Port: return Port(body, inputs, outputs);
    case Form::Drawn: break;
    }
    return {};
}

} // namespace

SymbolLayout LayOutSymbol(const KindRow& row)
{
    SymbolLayout layout = LayOutBody(row.body, row.Inputs(), row.Outputs());
    AddArtwork(row.kind, layout);
    return layout;
}
