#include "components/gui/pictures/drawing.h"

#include "components/gui/pictures/picture_component.h"
#include "platform/drawing/graphics.h"
#include "platform/files/settings.h"

void PicturePrimitive::PaintThrough(int matrixIn, Graphics& graphics, const Image& picture, const RectF& box,
                                    const RectF& source)
{
    if (!graphics.IsVisible(box))
        return;
    const ColourMatrix* matrix = In(matrixIn).GetColourMatrix(NewTriggerId());
    if (!matrix)
        return graphics.DrawImage(picture, box, source);

    const Recolouring wanted{picture.GetEdition(), Enclosing(source).Intersected(picture.Bounds()), *matrix};
    if (std::exchange(m_recolouring, wanted) != wanted) {
        std::vector<Colour> pixels = picture.Cropped(wanted.part).Pixels();
        for (Colour& pixel : pixels)
            pixel = matrix->Apply(pixel);
        m_recoloured = Image(wanted.part.GetSize(), pixels);
    }
    graphics.DrawImage(m_recoloured, box, source.Moved(-ToPointF(wanted.part.TopLeft())));
}

std::optional<RectF> WholePicture::PullArea(int id)
{
    if (const std::optional<RectF> area = In(kArea).GetArea(id))
        return area;
    return ToRectF(PullPicture(In(kPicture), id).Bounds()).Scaled(1.0f / GetAppSettings().defaultZoom);
}

void CInstDrawBitmap::Paint(int id, const DrawRequest& request, const RectF& box)
{
    constexpr int kOpaque = 255;
    const Image picture = PullPicture(In(kPicture), id);
    const int alpha = In(kAlpha).IsLinked() ? std::min(In(kAlpha).GetInt(id), kOpaque) : kOpaque;
    request.graphics.DrawImage(picture, box, ToRectF(picture.Bounds()), static_cast<float>(alpha) / kOpaque);
}

void CInstDrawBitmapRC::Paint(int id, const DrawRequest& request, const RectF& box)
{
    const Image picture = PullPicture(In(kPicture), id);
    PaintThrough(kMatrix, request.graphics, picture, box, ToRectF(picture.Bounds()));
}

void CInstDrawBitmapArea::Paint(int id, const DrawRequest& request, const RectF& box)
{
    if (const std::optional<RectF> source = In(kSource).GetArea(id))
        PaintThrough(kMatrix, request.graphics, PullPicture(In(kPicture), id), box, *source);
}
