#include "editor/canvas/drags.h"

namespace {

class PaperDrag final : public Drag {
public:
    PaperDrag(ScrollTo scrollTo, PointF held) : m_scrollTo(std::move(scrollTo)), m_held(held) {}

    void Move(PointF to, const Viewport& viewport) override
    {
        m_scrollTo(viewport.origin + Rounded((m_held - to) * viewport.zoom));
    }
    bool Scrolls() const override { return true; }

private:
    ScrollTo m_scrollTo;
    PointF m_held; ///< stays under the pointer
};

class ScrollBarDrag final : public Drag {
public:
    ScrollBarDrag(ScrollTo scrollTo, const ScrollBar& bar, Point grip)
        : m_scrollTo(std::move(scrollTo)), m_bar(bar), m_grip(grip)
    {
    }

    void Move(PointF to, const Viewport& viewport) override
    {
        const int position = m_bar.PositionAt(Rounded(viewport.ToPixels(to)) + m_grip);
        m_scrollTo(m_bar.edge == ScrollBar::Along::Right ? Point{viewport.origin.x, position}
                                                         : Point{position, viewport.origin.y});
    }
    bool Scrolls() const override { return true; }

private:
    ScrollTo m_scrollTo;
    ScrollBar m_bar;
    Point m_grip; ///< from the pointer to the thumb's middle
};

} // namespace

std::unique_ptr<Drag> DragPaper(ScrollTo scrollTo, PointF at)
{
    return std::make_unique<PaperDrag>(std::move(scrollTo), at);
}

std::unique_ptr<Drag> DragScrollBar(ScrollTo scrollTo, const ScrollBar& bar, Point pixel)
{
    const Rect thumb = bar.GetThumb();
    return std::make_unique<ScrollBarDrag>(std::move(scrollTo), bar,
                                           thumb.Contains(pixel) ? thumb.Centre() - pixel : Point{});
}
