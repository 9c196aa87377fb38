// How a control is made: an area that takes the mouse, a value that follows the drag, and a shape drawn from the value.

#include "kit/formula.h"
#include "kit/remark.h"
#include "writer/example.h"

#include "model/panel/module_gui.h"
#include "platform/text/text.h"

namespace {

constexpr SizeF kPanel{48, 28};
constexpr RectF kTrack{21, 3, 6, 22};
constexpr float kCapHeight = 2;
constexpr float kFirstCapTop = 12;
constexpr int kHideAndHoldPointer = 1;

/// The boxes that feed a component stand to its left, in rows below the link that leads into it.
Ingredient AddBeside(Ingredient fed, int row, Kind kind, int width)
{
    return Around(fed).Add(kind, fed->GetPos() + Point{-width - 3, 6 + 4 * row}).Sized({width, 2});
}

void Feed(const LinkEnd& input, int row, float number, Kind kind = Kind::Float)
{
    AddBeside(input.owner, row, kind, 11).Holding(number) >> input;
}

/// A String also serves as a colour or an area.
void Feed(const LinkEnd& input, int row, const std::string& text)
{
    AddBeside(input.owner, row, Kind::String, 17).Holding(text) >> input;
}

/// A rounded box of one colour. It is drawn over those that the view has passed before.
Ingredient Box(const Recipe& root, Point at, const char* label, const char* colour)
{
    const auto box = root.Add(Kind::FilledRoundRectangle, at, label);
    Feed(box["Colour"], 1, colour);
    Feed(box["Corner"], 2, 1);
    return box;
}

std::string ToText(const RectF& area)
{
    return Format("%g,%g,%g,%g", area.x, area.y, area.width, area.height);
}

void Fill(Recipe& root)
{
    constexpr int kMouseRow = 17, kDrawingRow = 50;
    const auto view =
        root.WirelessIn(ConnectorType::View, {4, kMouseRow + 2}, "") >> root.Add(Kind::ModuleGui, {14, kMouseRow});
    view.As<CInstModStart>().SetSize(kPanel);

    // The value is where the cap is. It moves half as far as the mouse, for fine control.
    const auto hotSpot = view >> root.Add(Kind::MouseArea, {46, kMouseRow}, "Where");
    Feed(hotSpot["Area"], 0, ToText(kTrack));
    const auto top = hotSpot >> root.Add(Kind::YDragAccumulate, {70, kMouseRow}, "Value").Record(kFirstCapTop);
    Feed(top["min"], 0, kTrack.y);
    Feed(top["max"], 1, kTrack.Bottom() - kCapHeight);
    Feed(top["scale"], 2, 0.5f);
    Feed(top["curs"], 3, kHideAndHoldPointer, Kind::Int);

    const auto capArea = top >> root.Add(Kind::FloatToArea, {100, kMouseRow - 2})["y"];
    Feed(capArea["x"], -2, kTrack.x);
    Feed(capArea["w"], 1, kTrack.width);
    Feed(capArea["h"], 2, kCapHeight);

    const auto back = view >> Box(root, {24, kDrawingRow}, "Back", "(255:34:37:43)");
    Feed(back["Area"], 0, ToText(RectF{0, 0, kPanel.width, kPanel.height}.Inflated(1)));
    const auto track = back >> Box(root, {53, kDrawingRow}, "Track", "(255:12:13:16)");
    Feed(track["Area"], 0, ToText(kTrack));
    const auto redraw = track >> root.Add(Kind::RedrawArea, {82, kDrawingRow});
    Feed(redraw["Area"], 1, ToText(kTrack));
    top["After Change"] >> redraw["DoIt"];
    const auto cap = redraw >> Box(root, {111, kDrawingRow}, "Cap", "(255:255:176:46)");
    capArea >> cap["Area"];
    Remark(root,
           "A control: an area that takes the mouse, a value that follows the drag, and a shape drawn from it. "
           "Try it under Panel. As a module, it also shows on the panel around it: the wireless input gets the view "
           "from there.");
}

const Example example({.title = "Fader", .panelSize = {384, 224}}, Fill);

} // namespace
