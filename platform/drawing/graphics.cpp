#include "platform/drawing/graphics.h"

#include "platform/drawing/image.h"
#include "platform/drawing/qt/canvas.h"
#include "platform/drawing/qt/text_layout.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

bool IsVertical(const StringFormat& format)
{
    return format.flags & StringFormat::kVertical;
}

/// Vertical text is laid out lying down: this turns a size from the one view into the other.
SizeF Turned(SizeF size, const StringFormat& format)
{
    return IsVertical(format) ? SizeF{size.height, size.width} : size;
}

bool ClipsText(const RectF& box, const StringFormat& format)
{
    return !box.IsEmpty() && !(format.flags & StringFormat::kNoClip);
}

bool CanLayOut(std::string_view text, const Font& font, SizeF box)
{
    return !text.empty() && font.size > 0 && box.width >= 0 && box.height >= 0 &&
           std::isfinite(font.size + box.width + box.height);
}

} // namespace

Graphics::SavedState::SavedState(Graphics& graphics) : m_graphics(graphics)
{
    m_graphics.m_canvas->Save();
}

Graphics::SavedState::~SavedState()
{
    m_graphics.m_canvas->Restore();
}

Graphics::Graphics(Image& image) : Graphics(image, image.Bounds()) {}

Graphics::Graphics(Image& image, const Rect& limit) : m_canvas(std::make_unique<Canvas>(image, limit)) {}

Graphics::~Graphics() = default;

float Graphics::GetDensity() const
{
    return m_canvas->GetDensity();
}

const Transform& Graphics::GetTransform() const
{
    return m_canvas->Current().transform;
}

void Graphics::SetTransform(const Transform& transform)
{
    m_canvas->Current().transform = transform;
}

void Graphics::SetSmoothing(Smoothing smoothing)
{
    m_canvas->Current().smoothing = smoothing;
}

void Graphics::Clip(const RectF& box, ClipMode mode)
{
    m_canvas->Clip(box, mode);
}

void Graphics::Clip(const Path& shape, ClipMode mode)
{
    m_canvas->Clip(shape, mode);
}

RectF Graphics::GetClipBounds() const
{
    const std::optional<Transform> fromPixels = GetTransform().Inverted();
    return fromPixels ? fromPixels->MapBounds(m_canvas->ClipBounds()) : RectF{};
}

bool Graphics::IsVisible(const RectF& box) const
{
    return m_canvas->IsVisible(box);
}

bool Graphics::IsTextVisible(const RectF& box, const StringFormat& format) const
{
    return !ClipsText(box, format) || IsVisible(box);
}

void Graphics::Clear(Colour colour)
{
    m_canvas->Clear(colour);
}

void Graphics::DrawLine(const Pen& pen, PointF from, PointF to)
{
    if (IsVisible(BoundsOf(std::array{from, to}).Inflated(pen.width)))
        m_canvas->StrokeLine(pen, from, to);
}

void Graphics::DrawRectangle(const Pen& pen, const RectF& box)
{
    if (IsVisible(box.Inflated(pen.width)))
        DrawPath(pen, Path::Rectangle(box));
}

void Graphics::DrawEllipse(const Pen& pen, const RectF& box)
{
    if (IsVisible(box.Inflated(pen.width)))
        DrawPath(pen, Path::Ellipse(box));
}

void Graphics::DrawArc(const Pen& pen, const RectF& box, float startAngle, float sweepAngle)
{
    if (IsVisible(box.Inflated(pen.width)))
        DrawPath(pen, Path().AddArc(box, startAngle, sweepAngle));
}

void Graphics::DrawPath(const Pen& pen, const Path& path)
{
    m_canvas->Stroke(pen, path);
}

void Graphics::DrawArrow(const Pen& pen, PointF from, PointF to)
{
    // One polygon, so that a translucent arrow is no darker where shaft and head meet. The head is equilateral.
    const float length = Length(to - from);
    const PointF along = (to - from) / length;
    const PointF side = PointF{-along.y, along.x} * (pen.width / 2);
    const float headLength = std::numbers::sqrt3_v<float> * pen.width;
    const PointF neck = to - along * headLength;
    const PointF tail = length > headLength ? from : neck;
    const PointF outline[] = {tail + side, neck + side, neck + side * 2, to, neck - side * 2, neck - side, tail - side};
    FillPath(pen.colour, Path().AddLines(outline).Close());
}

void Graphics::FillRectangle(const Brush& brush, const RectF& box)
{
    if (IsVisible(box))
        FillPath(brush, Path::Rectangle(box));
}

void Graphics::FillEllipse(const Brush& brush, const RectF& box)
{
    if (IsVisible(box))
        FillPath(brush, Path::Ellipse(box));
}

void Graphics::FillPath(const Brush& brush, const Path& path)
{
    m_canvas->Fill(brush, path);
}

void Graphics::DrawString(std::string_view text, const Font& font, Colour colour, const RectF& box,
                          const StringFormat& format)
{
    if (!IsTextVisible(box, format) || !CanLayOut(text, font, box.GetSize()))
        return;

    const SavedState saved(*this);
    if (ClipsText(box, format))
        Clip(box);
    constexpr Transform kQuarterTurn{0, 1, -1, 0};
    PrependTransform(IsVertical(format) ? kQuarterTurn.Then(Transform::Translation({box.Right(), box.y}))
                                        : Transform::Translation(box.TopLeft()));
    m_canvas->DrawText(TextLayout::Get(text, font, Turned(box.GetSize(), format), format), font.size, colour);
}

void Graphics::DrawStringAt(std::string_view text, const Font& font, Colour colour, PointF point,
                            const StringFormat& format)
{
    DrawString(text, font, colour, {point.x, point.y, 0, 0}, format);
}

void Graphics::DrawImage(const Image& image, PointF topLeft)
{
    const RectF whole = ToRectF(image.Bounds());
    DrawImage(image, whole.Moved(topLeft), whole);
}

void Graphics::DrawImage(const Image& image, const RectF& target, const RectF& source, float opacity)
{
    if (!image.IsNull() && !target.IsEmpty() && !source.IsEmpty() && IsFinite(source) && opacity > 0)
        m_canvas->DrawImage(image, target, source, opacity);
}

SizeF MeasureString(std::string_view text, const Font& font, SizeF box, const StringFormat& format)
{
    if (!CanLayOut(text, font, box))
        return {};
    return Turned(TextLayout::Get(text, font, Turned(box, format), format).Extent(), format);
}
