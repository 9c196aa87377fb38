#pragma once

#include "platform/drawing/brush.h"
#include "platform/drawing/font.h"
#include "platform/drawing/pen.h"

#include <memory>

class Canvas;
class Image;

/// How a shape combines with the clip that is already set.
enum class ClipMode {
    Replace,
    Intersect,
    Union,
    Complement, ///< The shape without the old clip.
    Exclude,    ///< The old clip without the shape.
    Xor,
};

enum class Smoothing { None, AntiAlias };

/// Draws into an image, which must outlive it and takes one `Graphics` at a time.
///
/// Whole coordinates are the centres of pixels: a one-pixel line along them is sharp, and a smoothed fill that ends
/// there covers half of its edge pixels. What cannot be drawn (a box of negative size, a coordinate that is NaN)
/// is left out in silence. What lies outside the clip costs next to nothing, so callers need not cull.
class Graphics {
public:
    /// Puts the transform, the clip and the smoothing back as they were when it goes out of scope.
    class SavedState {
    public:
        explicit SavedState(Graphics& graphics);
        ~SavedState();
        SavedState(const SavedState&) = delete;
        SavedState& operator=(const SavedState&) = delete;

    private:
        Graphics& m_graphics;
    };

    /// Starts smoothed, unclipped and untransformed.
    explicit Graphics(Image& image);

    /// For redrawing a part: no pixel outside `limit` changes, whatever becomes of the clip.
    Graphics(Image& image, const Rect& limit);
    ~Graphics();

    /// The image's own: that of a picture to be kept, and drawn here again.
    float GetDensity() const;

    /// From the coordinates of the calls below to those of the image.
    const Transform& GetTransform() const;
    void SetTransform(const Transform& transform);

    /// Applies `transform` to what is drawn from now on, before the transform that is already set.
    void PrependTransform(const Transform& transform) { SetTransform(transform.Then(GetTransform())); }

    /// Applies to shapes; text is always smoothed.
    void SetSmoothing(Smoothing smoothing);

    /// The clip is a set of whole pixels: those whose centres lie in the shape, or on its left or top edge.
    void Clip(const RectF& box, ClipMode mode = ClipMode::Intersect);
    void Clip(const Path& shape, ClipMode mode = ClipMode::Intersect);

    /// A box around all that the clip leaves, in the coordinates of the calls.
    RectF GetClipBounds() const;

    /// False when nothing drawn inside `box` would show.
    bool IsVisible(const RectF& box) const;
    bool IsTextVisible(const RectF& box, const StringFormat& format) const;

    /// Replaces every pixel in the clip, its alpha too.
    void Clear(Colour colour);

    void DrawLine(const Pen& pen, PointF from, PointF to);
    void DrawRectangle(const Pen& pen, const RectF& box);
    void DrawEllipse(const Pen& pen, const RectF& box);
    void DrawArc(const Pen& pen, const RectF& box, float startAngle, float sweepAngle);
    void DrawPath(const Pen& pen, const Path& path);

    /// A solid line that ends in a head twice as wide as the pen, with its tip at `to`.
    void DrawArrow(const Pen& pen, PointF from, PointF to);

    void FillRectangle(const Brush& brush, const RectF& box);
    void FillEllipse(const Brush& brush, const RectF& box);
    void FillPath(const Brush& brush, const Path& path);

    /// Wraps at words and clips to `box`, unless the format says otherwise. A side of 0 sets no limit.
    void DrawString(std::string_view text, const Font& font, Colour colour, const RectF& box,
                    const StringFormat& format = {});

    /// Never wraps; the format aligns the text to the point.
    void DrawStringAt(std::string_view text, const Font& font, Colour colour, PointF point,
                      const StringFormat& format = {});

    /// Images are placed by the edges of their pixels: drawn at whole coordinates, they are copied exactly.
    void DrawImage(const Image& image, PointF topLeft);

    /// Stretches the part `source` of the image over `target`, interpolating between its pixels.
    void DrawImage(const Image& image, const RectF& target, const RectF& source, float opacity = 1);

private:
    std::unique_ptr<Canvas> m_canvas;
};

/// The room that `DrawString` takes in a box of this size. It includes a sixth of an em before and after each line.
SizeF MeasureString(std::string_view text, const Font& font, SizeF box = {}, const StringFormat& format = {});
