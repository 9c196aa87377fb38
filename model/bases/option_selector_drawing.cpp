// The picture of an option list: a dark body, a white title, and a tab for each option.

#include "catalogue/palette.h"
#include "catalogue/symbol.h"
#include "model/bases/option_selector.h"
#include "platform/drawing/labels.h"
#include "platform/drawing/shapes.h"

#include <cmath>

namespace {

constexpr Colour kRowColour{0xFF808080};
constexpr Colour kBlockedRowColour{0xFF737373};
constexpr Colour kBlockedTextColour{0xFFC0C0C0};

// In grid squares.
constexpr float kTitleHeight = 1.5f;
constexpr float kTitleDrop = 0.125f;
constexpr float kTextSize = 1.1f;
constexpr float kTextDrop = 0.1f;
constexpr float kTextMargin = 0.25f;
constexpr float kOutlineWidth = 0.25f;
constexpr float kLineWidth = 0.4f;

// Cuts the fractions off, toward zero: (12.7, 3.2) becomes (12, 3). The selection line passes both
// its ends through here, so they lie on whole pixels at any zoom.
PointF InWholePixels(PointF point)
{
    return {std::trunc(point.x), std::trunc(point.y)};
}

} // namespace

// Paints from back to front: shadow, body, rows, connectors, title, label. The title comes after
// the rows and so covers whatever reaches into the top 1.5 squares. The rectangles here stay in
// grid squares until Scaled(zoom) turns them into pixels.
void CInstOptionSelector::Draw(Graphics& graphics, float zoom)
{
    const PointF at = ToPointF(GetPos());
    const RectF body{at.x, at.y, m_width, static_cast<float>(GetListRows())};
    FillRoundRect(graphics, palette::kShadow, body.Moved(palette::kShadowOffset).Scaled(zoom), zoom);
    FillRoundRect(graphics, palette::kBoxGrey, body.Scaled(zoom), zoom);

    for (int option = 0; option < GetOptionCount(); ++option)
        DrawOptionRow(option, at, graphics, zoom);
    if (GetOptionCount() == 0)
        DrawEmptyText(at, graphics, zoom);
    DrawConnectors(graphics, zoom, at);

    const RectF title{at.x, at.y, m_width, kTitleHeight};
    FillRoundRect(graphics, kWhite, title.Scaled(zoom), zoom);
    graphics.DrawString(GetSymbol().GetDisplayName(), {.size = kTextSize * zoom}, kBlack,
                        title.Moved({0, kTitleDrop}).Scaled(zoom), kCentredText);
    DrawLabel(graphics, zoom, at);
}

void CInstOptionSelector::DrawOptionRow(int option, PointF at, Graphics& graphics, float zoom)
{
    // From here on the row is in pixels, which is why the widths below are multiplied by zoom.
    const RectF row = GetRowRect(option).Moved(at).Scaled(zoom);
    const bool selected = IsOptionSelected(option);
    // Drawn before the tab, so that the tab's fill lies over the line where the two meet.
    // Whichever option is selected, the line ends at the body's right edge, level with row 0.
    if (selected && m_look.selectionLine && m_mode == Mode::Single) {
        const PointF tip{row.Right() - kOutlineWidth * zoom, row.Centre().y};
        const PointF firstOutput = (at + PointF{m_width, RowCentre(0)}) * zoom;
        graphics.DrawLine({m_look.highlight, kLineWidth * zoom}, InWholePixels(tip), InWholePixels(firstOutput));
    }

    const Path tab = TabPath(row, m_look.leftAligned ? RoundEnd::Right : RoundEnd::Left);
    // Selected wins over blocked: an option that is both gets the selected fill here, and white
    // bold text in DrawOptionText.
    graphics.FillPath(selected ? m_look.selected : IsOptionBlocked(option) ? kBlockedRowColour : kRowColour, tab);
    DrawOptionText(option, row, graphics, zoom);
    if (selected)
        graphics.DrawPath({m_look.highlight, kOutlineWidth * zoom}, tab);
}

void CInstOptionSelector::DrawOptionText(int option, const RectF& row, Graphics& graphics, float zoom)
{
    const bool selected = IsOptionSelected(option);
    const Font font{.size = kTextSize * zoom, .style = selected ? Font::kBold : Font::kRegular};
    const Colour colour = !selected && IsOptionBlocked(option) ? kBlockedTextColour : kWhite;
    DrawRowText(m_options[option], font, colour, row, selected ? 2 * kTextMargin : kTextMargin, graphics, zoom);
}

void CInstOptionSelector::DrawEmptyText(PointF at, Graphics& graphics, float zoom) const
{
    RectF row = GetRowRect(0).Moved(at);
    row.width += 1; // there is no round end to keep clear of
    // The indent of 1 takes back the square added to the width, so the text box is as wide as the
    // row, less m_look.textIndent.
    DrawRowText(GetEmptyText(), {.size = kTextSize * zoom}, kWhite, row.Scaled(zoom), 1, graphics, zoom);
}

void CInstOptionSelector::DrawRowText(std::string_view text, const Font& font, Colour colour, RectF box, float indent,
                                      Graphics& graphics, float zoom) const
{
    // Indents are in squares, the box in pixels. At zoom 10, a box 100 wide with indent 0.25 and
    // no textIndent shrinks to 97.5, and the text is shortened to fit 95. Right-aligned text needs
    // no shift, since the narrower box already leaves the gap at its right.
    const float indentPixels = (indent + m_look.textIndent) * zoom;
    box.width -= indentPixels;
    box = box.Moved({m_look.leftAligned ? indentPixels : 0, kTextDrop * zoom});
    graphics.DrawString(Shortened(text, font, box.width - kTextMargin * zoom), font, colour, box,
                        {m_look.leftAligned ? Alignment::Near : Alignment::Far, Alignment::Centre});
}
