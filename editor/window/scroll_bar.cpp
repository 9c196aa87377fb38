#include "editor/window/scroll_bar.h"

#include "editor/window/look.h"

namespace {

constexpr int kShortestThumb = 36, kAroundThumb = 3;

} // namespace

int ScrollBar::ThumbLength() const
{
    return std::max<int>(Length() * Length() / total, kShortestThumb);
}

bool ScrollBar::Contains(Point pixel) const
{
    const int fromEdge = edge == Along::Right ? area.Right() - pixel.x : area.Bottom() - pixel.y;
    return total > Length() && area.Contains(pixel) && fromEdge <= kThickness;
}

float ScrollBar::PositionAt(Point pixel) const
{
    const int along = edge == Along::Right ? pixel.y - area.y : pixel.x - area.x;
    const float share = float(along - ThumbLength() / 2) / std::max(Length() - ThumbLength(), 1);
    return std::clamp(share, 0.0f, 1.0f) * (total - Length());
}

Rect ScrollBar::GetThumb() const
{
    const int start = std::max(position, 0.0f) / (total - Length()) * (Length() - ThumbLength());
    return edge == Along::Right ? Rect{area.Right() - kThickness, area.y + start, kThickness, ThumbLength()}
                                : Rect{area.x + start, area.Bottom() - kThickness, ThumbLength(), kThickness};
}

void ScrollBar::Draw(Graphics& graphics, Colour colour) const
{
    if (total > Length())
        look::FillPlate(graphics, colour, GetThumb().Inflated(-kAroundThumb));
}
