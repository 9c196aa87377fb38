/// Pictures in a View.
#pragma once

#include "components/gui/drawing/primitive.h"
#include "platform/drawing/colour_matrix.h"
#include "platform/drawing/image.h"

class PicturePrimitive : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

protected:
    /// Through the colour matrix at an input, if there is one.
    void PaintThrough(int matrixIn, Graphics& graphics, const Image& picture, const RectF& box, const RectF& source);

private:
    struct Recolouring {
        int64_t edition = 0;
        Rect part;
        ColourMatrix matrix;

        bool operator==(const Recolouring&) const = default;
    };

    Recolouring m_recolouring;
    Image m_recoloured;
};

/// Draws all of a picture. Without an area it lies in the view's corner, pixel for pixel at the default zoom.
class WholePicture : public PicturePrimitive {
public:
    using PicturePrimitive::PicturePrimitive;

protected:
    enum { kPicture = 2 };

private:
    std::optional<RectF> PullArea(int id) override;
};

/// "Bitmap Draw"
class CInstDrawBitmap : public WholePicture {
public:
    using WholePicture::WholePicture;

private:
    enum { kAlpha = 3 };

    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};

/// "Bitmap Draw Transform"
class CInstDrawBitmapRC : public WholePicture {
public:
    using WholePicture::WholePicture;

private:
    enum { kMatrix = 3 };

    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};

/// "Bitmap Area": a part of a picture, such as one frame of a knob's film strip.
class CInstDrawBitmapArea : public PicturePrimitive {
public:
    using PicturePrimitive::PicturePrimitive;

private:
    enum { kPicture = 1, kSource, kDestination, kMatrix };

    std::optional<RectF> PullArea(int id) override { return In(kDestination).GetArea(id); }
    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};
