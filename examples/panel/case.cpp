#include "case.h"

#include "../kit/remark.h"
#include "look.h"
#include "model/module/ports.h"
#include "platform/text/text.h"

namespace {

constexpr float kCardHeight = 27.6f, kShadow = 0.35f;

} // namespace

void DrawCase(const Painter& back, SizeF size, const char* name, const char* firstLine, const char* secondLine)
{
    constexpr Lettering kSmallPrint{look::kDim, "Arial,1.4", look::kFromRight};
    const double left = size.width - 52.8;
    const auto whole = back.Add(Kind::ViewSize); // so that the panel can grow
    back.Blend(Area::Of(-1, -1, Formula(whole[0]) + 2, Formula(whole[1]) + 2), "rect", look::kBackTop,
               look::kBackBottom);
    back.Text({2.5, 1.5, 30, 5}, {look::kSilver, "Arial,3.4,bold", look::kFromLeft}, "Velomander");
    back.Text({23, 1.5, 20, 5}, {look::kAmber, "Arial,3.4", look::kFromLeft}, name);
    back.Text({left, 1.9, 50, 2}, kSmallPrint, firstLine);
    back.Text({left, 4.1, 50, 2}, kSmallPrint, secondLine);
}

void DrawCard(const Painter& back, const RectF& card, const char* heading)
{
    back.Box(card.Moved({0, kShadow}), Colour{0x50000000}, 2);
    back.Box(card, look::kCard, 2);
    back.Frame(card, {look::kCardEdge, 0.125f}, 2);
    back.Text({card.x + 1.2, card.y + 0.6, card.width, 2}, look::kHeading, heading);
}

Case::Case(const Recipe& root, SizeF size, Point at, const char* name, const char* firstLine, const char* secondLine)
    : panel(Painter::Panel(root, size, at)), back(panel.Tuck("Back", at + Point{16, -2}))
{
    panel.Broadcast(at + Point{16, 5});
    DrawCase(back, size, name, firstLine, secondLine);
}

void Case::DrawKeyBed(const RectF& keys) const
{
    back.Box({keys.x - 0.4, keys.y - 0.9, keys.width + 0.7, keys.height + 1.3}, look::kWell, 1.2f);
    back.Box({keys.x, keys.y - 0.4, keys.width - 0.2, 0.4}, look::kAmber);
}

Card::Card(const Painter& panel, const RectF& place, Point at, const char* name, const char* remark)
    : m_place(place), m_nested(panel.Nest(name, place, at))
{
    Remark(m_nested.first, remark);
    DrawCard(Face().Tuck("Back"), {0, 0, place.width, kCardHeight}, ToUpper(name).c_str());
}

Knob Card::AddKnob(float column, const KnobDesign& design) const
{
    const PointF corner{1 + 10 * column, 14};
    const int row = 10 + 19 * int(column); // on the schematic they stand below each other
    const Knob knob = ::AddKnob(Face(), corner, design, m_place.x + corner.x, {5, row});
    knob.value >> m_nested.first.Output(ConnectorType::Float, {100, row + 1}, design.name);
    return knob;
}

void Card::operator>>(const Recipe& module) const
{
    for (const CInstAllOut* port : m_nested.first->OutPorts())
        m_nested.first[port->GetLabel()] >> module[port->GetLabel()];
}
