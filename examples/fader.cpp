// How a control is made: an area that takes the mouse, a value that follows the drag, and a shape drawn from the value.

#include "kit/remark.h"
#include "writer/example.h"

#include "model/panel/module_gui.h"

namespace {

constexpr SizeF kPanel{48, 28};
constexpr RectF kTrack{21, 3, 6, 22};
constexpr float kCapHeight = 2;
constexpr float kFirstCapTop = 12;
constexpr int kHideAndHoldPointer = 1;

Ingredient Number(const Recipe& recipe, float value)
{
    return recipe.Add(Kind::Float).Holding(value);
}

/// A rounded box of one colour. It is drawn over those that were linked to the view before it.
void Box(const Recipe& recipe, Ingredient view, Ingredient area, const char* colour)
{
    const auto box = recipe.Add(Kind::FilledRoundRectangle);
    view >> box;
    area >> box["Area"];
    recipe.Add(Kind::String).Holding(colour) >> box["Colour"];
    Number(recipe, 1) >> box["Corner"];
}

Ingredient Area(const Recipe& recipe, float x, Ingredient y, float width, float height)
{
    const auto area = recipe.Add(Kind::FloatToArea);
    Number(recipe, x) >> area["x"];
    y >> area["y"];
    Number(recipe, width) >> area["w"];
    Number(recipe, height) >> area["h"];
    return area;
}

Ingredient Area(const Recipe& recipe, const RectF& rect)
{
    return Area(recipe, rect.x, Number(recipe, rect.y), rect.width, rect.height);
}

void Fill(Recipe& root)
{
    const auto view = root.Add(Kind::ModuleGui);
    view.As<CInstModStart>().SetSize(kPanel);
    const auto track = Area(root, kTrack);

    // The value is where the cap is. It moves half as far as the mouse, for fine control.
    const auto top = root.Add(Kind::YDragAccumulate).Record(kFirstCapTop);
    const auto hotSpot = root.Add(Kind::MouseArea);
    view >> hotSpot >> top;
    track >> hotSpot["Area"];
    Number(root, kTrack.y) >> top["min"];
    Number(root, kTrack.Bottom() - kCapHeight) >> top["max"];
    Number(root, 0.5f) >> top["scale"];
    root.Add(Kind::Int).Holding(kHideAndHoldPointer) >> top["curs"];

    Box(root, view, Area(root, RectF{0, 0, kPanel.width, kPanel.height}.Inflated(1)), "(255:34:37:43)");
    Box(root, view, track, "(255:12:13:16)");
    Box(root, view, Area(root, kTrack.x, top, kTrack.width, kCapHeight), "(255:255:176:46)");

    const auto redraw = root.Add(Kind::RedrawArea);
    view >> redraw;
    track >> redraw["Area"];
    top["After Change"] >> redraw["DoIt"];
    Remark(root, "A control: an area that takes the mouse, a value that follows the drag, and a shape drawn from it. "
                 "Try it under Panel.");
}

const Example example({.title = "Fader", .panelSize = {384, 224}}, Fill);

} // namespace
