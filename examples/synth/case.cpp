/*
 * Draws the fixed parts of a synthesizer's panel: its back, its cards and the bed of its keys.
 * Where a card's display and knobs go is worked out from the card's rectangle alone, so moving a
 * card moves its contents too. Nothing is kept between calls; they share only the painter and the
 * rectangles that the caller passes in.
 */
#include "case.h"

#include "look.h"

void DrawCase(const Painter& panel, SizeF size, const char* name, const char* firstLine, const char* secondLine)
{
    constexpr Lettering kSmallPrint{look::kDim, "Arial,1.4", look::kFromRight};
    const double left = size.width - 52.8;
    panel.Blend(RectF{0, 0, size.width, size.height}.Inflated(1), "rect", look::kBackTop, look::kBackBottom);
    panel.Text({2.5, 1.5, 30, 5}, {look::kSilver, "Arial,3.4,bold", look::kFromLeft}, "Velomander");
    panel.Text({23, 1.5, 20, 5}, {look::kAmber, "Arial,3.4", look::kFromLeft}, name);
    panel.Text({left, 1.9, 50, 2}, kSmallPrint, firstLine);
    panel.Text({left, 4.1, 50, 2}, kSmallPrint, secondLine);
}

void DrawCard(const Painter& panel, const RectF& card, const char* heading)
{
    panel.Box(card.Moved({0, 0.35f}), Colour{0x50000000}, 2);
    panel.Box(card, look::kCard, 2);
    panel.Frame(card, {look::kCardEdge, 0.125f}, 2);
    panel.Text({card.x + 1.2, card.y + 0.6, card.width, 2}, look::kHeading, heading);
}

RectF DisplayOf(const RectF& card)
{
    return {card.x + 1, card.y + 3, card.width - 2, 10};
}

PointF KnobOf(const RectF& card, int column)
{
    // Column 2 of a card at {3, 8} gives 3 + 1 + 20 = 24 and 8 + 14 = 22, one unit below the
    // display's end at 21.
    return {card.x + 1 + 10 * column, card.y + 14};
}

void DrawKeyBed(const Painter& panel, const RectF& keys)
{
    panel.Box({keys.x - 0.4, keys.y - 0.9, keys.width + 0.7, keys.height + 1.3}, look::kWell, 1.2f);
    panel.Box({keys.x, keys.y - 0.4, keys.width - 0.2, 0.4}, look::kAmber);
}
