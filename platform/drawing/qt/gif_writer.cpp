#include "platform/drawing/qt/gif_writer.h"

#include <QImage>

#include <array>
#include <gif_lib.h>

namespace {

constexpr int kBitsOfAnIndex = 8;

int Append(GifFileType* gif, const GifByteType* bytes, int count)
{
    auto& file = *static_cast<Bytes*>(gif->UserData);
    file.insert(file.end(), bytes, bytes + count);
    return count;
}

bool Write(GifFileType* gif, QImage indexed)
{
    std::array<GifColorType, 1 << kBitsOfAnIndex> colours{};
    GraphicsControlBlock control{.TransparentColor = NO_TRANSPARENT_COLOR};
    for (int index = 0; const QRgb colour : indexed.colorTable()) {
        if (qAlpha(colour) == 0 && control.TransparentColor == NO_TRANSPARENT_COLOR)
            control.TransparentColor = index;
        colours[index++] = {GifByteType(qRed(colour)), GifByteType(qGreen(colour)), GifByteType(qBlue(colour))};
    }
    const ColorMapObject palette{
        .ColorCount = colours.size(), .BitsPerPixel = kBitsOfAnIndex, .Colors = colours.data()};
    GifByteType extension[4];

    EGifSetGifVersion(gif, true);
    bool written = EGifPutScreenDesc(gif, indexed.width(), indexed.height(), kBitsOfAnIndex, 0, &palette) &&
                   EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, EGifGCBToExtension(&control, extension), extension) &&
                   EGifPutImageDesc(gif, 0, 0, indexed.width(), indexed.height(), false, nullptr);
    for (int y = 0; y < indexed.height() && written; ++y)
        written = EGifPutLine(gif, indexed.scanLine(y), indexed.width());
    return written;
}

/// So that one entry of the palette serves for all that isn't there.
QImage WithoutTranslucence(QImage image)
{
    image.convertTo(QImage::Format_ARGB32);
    for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(image.bits()), image.sizeInBytes() / sizeof(QRgb)))
        pixel = qAlpha(pixel) < 128 ? 0 : qRgb(qRed(pixel), qGreen(pixel), qBlue(pixel));
    return image;
}

} // namespace

Bytes EncodeGif(const QImage& image)
{
    Bytes file;
    GifFileType* gif = EGifOpen(&file, Append, nullptr);
    if (!gif)
        return {};
    const bool written = Write(gif, WithoutTranslucence(image).convertToFormat(QImage::Format_Indexed8));
    return EGifCloseFile(gif, nullptr) && written ? file : Bytes();
}
