#include "catalogue/artwork.h"

#include "catalogue/kinds.h"
#include "catalogue/palette.h"

namespace {

using namespace palette;

/// What is given replaces what the standard body has, except for the shapes, which are drawn on top.
struct Artwork {
    Kind kind;
    std::optional<Rect> bounds;
    std::optional<Point> firstInput;
    std::optional<Point> firstOutput;
    std::vector<CSymbElement> shapes;
    std::optional<Rect> editArea;
};

constexpr std::nullopt_t kNoPins = std::nullopt;
constexpr Rect kTextArea{2, 2, 32, 38};

constexpr CSymbRoundRect Screen(float width, float height, Colour colour = Colour{0xFF000020})
{
    return {{1, 1, width, height}, colour};
}

constexpr CSymbFillRect Plate(Colour colour)
{
    return {{0, 0, 7, 2}, colour};
}

constexpr CSymbText PlateText(std::string_view text, float size, float left, float width, Colour plate)
{
    return {text, size, {left, 0.2f, width, 1.6f}, plate, kWhite};
}

constexpr CSymbLine Line(float x, float y, float dx, float dy, Colour colour)
{
    return {{x, y}, {dx, dy}, 0.2f, colour};
}

// clang-format off
std::vector<Artwork> AllArtwork() { return {
    // Whole pictures
    //                       bounds               first input  first output  shapes, edit area
    {Kind::Module,           Rect{-1, -2,  9,  4}, kNoPins,     kNoPins,      {CSymbFillRect{{0, 0, 7, 3}, Colour{0x80000000}}}},

    {Kind::WirelessOutput,   Rect{-1,  0,  8,  2}, Point{0, 1}, kNoPins,      {Plate(kDarkGrey), PlateText("Link", 1.2, 0.2, 6, kDarkGrey)}},
    {Kind::WirelessInput,    Rect{ 0,  0,  8,  2}, kNoPins,     Point{ 7, 1}, {Plate(kDarkGrey), PlateText("Link", 1.2, 1.2, 5, kDarkGrey)}},
    {Kind::ExternalMonoOut,  Rect{-1,  0,  9,  2}, Point{0, 1}, kNoPins,      {Plate(kSlate), PlateText("XOut", 1, 1, 5, kSlate)}},
    {Kind::ExternalLeftOut,  Rect{-1,  0,  9,  2}, Point{0, 1}, kNoPins,      {Plate(kSlate), PlateText("XLeft", 1, 1, 5, kSlate)}},
    {Kind::ExternalRightOut, Rect{-1,  0,  9,  2}, Point{0, 1}, kNoPins,      {Plate(kSlate), PlateText("XRight", 1, 1, 5, kSlate)}},
    {Kind::ExternalMidiIn,   Rect{-1,  0,  9,  2}, kNoPins,     Point{ 7, 1}, {Plate(kRed), PlateText("XMIDI", 1, 0, 5, kRed)}},
    {Kind::ExternalMidiOut,  Rect{-1,  0,  9,  2}, Point{0, 1}, kNoPins,      {Plate(kDarkRed), PlateText("XMIDI", 1, 3, 5, kDarkRed)}},

    {Kind::Code,             Rect{-1,  0, 20, 18}, kNoPins,     Point{22, 1}, {}, kTextArea},
    {Kind::Assembler,        Rect{-1,  0, 20, 18}, kNoPins,     Point{22, 1}, {}, kTextArea},
    {Kind::Events,           Rect{-1,  0, 20, 18}, kNoPins,     Point{22, 1}, {}, kTextArea},
    {Kind::CodeGraphEdit,    Rect{-1,  0, 38, 42}, kNoPins,     Point{36, 3}, {Screen(34, 40)}, kTextArea},
    {Kind::TextBox,          Rect{-1,  0, 10, 18}, Point{0, 1}, Point{12, 1}, {}, kTextArea},
    {Kind::MultiLineEdit,    Rect{-1,  0, 38, 42}, Point{0, 3}, Point{36, 3}, {Screen(34, 40, Colour{0xFFF0F0F0})}, kTextArea},

    {Kind::Slider,           Rect{-1,  0, 28, 18}, kNoPins,     Point{24, 2}, {Screen(22, 4, kBlack)}},
    {Kind::AdsrControl,      Rect{-1,  0, 28, 18}, Point{0, 3}, Point{26, 3}, {}},
    {Kind::WaveDisplay,      Rect{-1,  0, 88, 48}, Point{0, 2}, kNoPins,      {Screen(84, 46)}},
    {Kind::FftDisplay,       Rect{-1,  0, 43, 22}, Point{0, 2}, kNoPins,      {Screen(40, 20)}},
    {Kind::FftDisplayLogged, Rect{-1,  0, 43, 22}, Point{0, 2}, kNoPins,      {Screen(40, 20)}},
    {Kind::PolyDisplay,      Rect{-1,  0, 18,  8}, Point{0, 3}, Point{16, 3}, {Screen(14, 6)}},
    {Kind::EnvelopeDisplay,  Rect{-1,  0, 88,  8}, Point{0, 3}, kNoPins,      {Screen(84, 6)}},

    {Kind::TriggerSwitch,    Rect{-1,  0,  6,  4}, Point{0, 1}, Point{ 4, 1}, {CSymbText{">>", 0.8, {0.5, 0, 3, 2}, kGreen, kWhite}}},
    {Kind::RuleStar,         Rect{-1,  0,  6,  2}, Point{0, 1}, Point{ 4, 1}, {CSymbFillEllipse{{1, 0, 2, 2}, kWhite},
                                                                               Line(1.6, 0.6, 0.8, 0.8, kDarkRed),
                                                                               Line(1.6, 1.4, 0.8, -0.8, kDarkRed),
                                                                               Line(2, 0.5, 0, 1, kDarkRed),
                                                                               Line(1.5, 1, 1, 0, kDarkRed)}},

    // Shapes on top of a standard body
    {.kind = Kind::TriggerButton,      .shapes = {CSymbRoundRect{{1, 2, 2, 2}, Colour{0x80FF0000}}}},
    {.kind = Kind::BoolToTrueTrigger,  .shapes = {Line(1.7, 2, 0.8, 0, kWhite), Line(2.5, 2, 0, -0.6, kWhite), Line(2.5, 1.4, 0.8, 0, kWhite)}},
    {.kind = Kind::BoolToFalseTrigger, .shapes = {Line(1.7, 1.4, 0.8, 0, kWhite), Line(2.5, 1.4, 0, 0.6, kWhite), Line(2.5, 2, 0.8, 0, kWhite)}},
    // Its sign is written, where the other comparisons draw theirs
    {.kind = Kind::FloatLess,          .shapes = {CSymbText{"<", 1, {1.4, 1.4, 1.2, 1.2}, kTransparent, kWhite}}},
    // Its second label is wider than its first
    {.kind = Kind::GuiTest,            .shapes = {CSymbText{"in1", 0.8, {0.7, 4.2, 5, 1.6}, kGrey, kWhite}}},

    // Pins that are not where their box would put them
    {.kind = Kind::Reference,    .firstInput = Point{0, 1}},
    {.kind = Kind::MidiIn,       .firstOutput = Point{12, 3}},
    {.kind = Kind::Settings,     .firstOutput = Point{12, 3}},
    {.kind = Kind::ArgbToBitmap, .firstOutput = Point{5, 3}},
    {.kind = Kind::BitmapToArgb, .firstOutput = Point{5, 3}},
}; }
// clang-format on

} // namespace

void AddArtwork(Kind kind, SymbolLayout& layout)
{
    static const std::vector<Artwork> all = AllArtwork();
    const auto artwork = std::ranges::find(all, kind, &Artwork::kind);
    if (artwork == all.end())
        return;
    layout.bounds = artwork->bounds.value_or(layout.bounds);
    layout.firstInput = artwork->firstInput.value_or(layout.firstInput);
    layout.firstOutput = artwork->firstOutput.value_or(layout.firstOutput);
    layout.shapes.insert(layout.shapes.end(), artwork->shapes.begin(), artwork->shapes.end());
    if (artwork->editArea)
        layout.editArea = artwork->editArea;
}
