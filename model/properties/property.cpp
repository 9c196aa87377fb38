#include "model/properties/property.h"

#include "catalogue/palette.h"
#include "model/editing/field_frame.h"
#include "platform/drawing/graphics.h"

void CInstProperty::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    constexpr PointF kCorner{5, 5};
    CInst::DrawBox(graphics, zoom, at);
    if (PropIsShown())
        DrawPanelMark(graphics, zoom, at + kCorner, palette::kBoxGrey);
}

void DrawPanelMark(Graphics& graphics, float zoom, PointF corner, Colour colour)
{
    constexpr SizeF kLobe{2.8f, 2.5f}, kLetter{0.42f, 0.75f};
    const RectF lobe{corner.x - kLobe.width, corner.y - kLobe.height / 2, kLobe.width, kLobe.height};
    const RectF neck{lobe.x, corner.y - 0.4f, lobe.width, 0.4f}; // fills out a rounded corner

    const Graphics::SavedState saved(graphics);
    graphics.PrependTransform(Transform::Scaling(zoom, zoom));
    graphics.Clip({neck.x, neck.y, neck.width + 1, kLobe.height});
    graphics.FillEllipse(palette::kShadow, lobe.Moved(palette::kShadowOffset));
    graphics.FillEllipse(colour, lobe);
    graphics.FillRectangle(colour, neck);

    const auto [x, y] = lobe.TopLeft() + PointF{1.26f, 1.375f};
    const auto [width, height] = kLetter;
    Path letter;
    letter.LineTo({x, y + height}).LineTo({x, y});
    letter.AddArc({x + width / 2, y, width / 2, height / 2}, -90, 180).LineTo({x, y + height / 2});
    graphics.DrawPath({Colour{0xFFE6E6E6}, 0.18f}, letter);
}
