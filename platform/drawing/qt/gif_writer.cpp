/*
 * Encodes a picture as a GIF in memory. Each pixel is first made opaque or absent, then the
 * distinct colours are counted: up to 256 become the palette unchanged, more are quantised to 255
 * and a transparent entry. The indexed picture then goes to giflib line by line, and a callback
 * gathers the output in the bytes that are returned.
 */
#include "platform/drawing/qt/gif_writer.h"

#include <QImage>

#include <array>
#include <gif_lib.h>
#include <unordered_set>

namespace {

constexpr int kBitsOfAnIndex = 8;

// UserData is the pointer that EGifOpen was given. Returning the full count tells giflib that the
// write succeeded.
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
        // The first entry with alpha 0 becomes the GIF's transparent index; without one the
        // extension marks none.
        if (qAlpha(colour) == 0 && control.TransparentColor == NO_TRANSPARENT_COLOR)
            control.TransparentColor = index;
        colours[index++] = {GifByteType(qRed(colour)), GifByteType(qGreen(colour)), GifByteType(qBlue(colour))};
    }
    const ColorMapObject palette{
        .ColorCount = colours.size(), .BitsPerPixel = kBitsOfAnIndex, .Colors = colours.data()};
    GifByteType extension[4];

    EGifSetGifVersion(gif, true);
    // The format fixes this order: the screen with its palette, then the control extension, which
    // applies to the image after it. The first failure skips the rest.
    bool written = EGifPutScreenDesc(gif, indexed.width(), indexed.height(), kBitsOfAnIndex, 0, &palette) &&
                   EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, EGifGCBToExtension(&control, extension), extension) &&
                   EGifPutImageDesc(gif, 0, 0, indexed.width(), indexed.height(), false, nullptr);
    for (int y = 0; y < indexed.height() && written; ++y)
        written = EGifPutLine(gif, indexed.scanLine(y), indexed.width());
    return written;
}

// Needs 32 bits a pixel: such lines have no padding, so pixel (x, y) is at y * width + x. The span
// only borrows the image's memory.
std::span<const QRgb> PixelsOf(const QImage& image)
{
    return {reinterpret_cast<const QRgb*>(image.constBits()), image.sizeInBytes() / sizeof(QRgb)};
}

/// Up to one more than a palette holds.
QList<QRgb> ColoursOf(const QImage& image)
{
    std::unordered_set<QRgb> colours;
    for (const QRgb pixel : PixelsOf(image))
        if (colours.insert(pixel); colours.size() > 1 << kBitsOfAnIndex)
            break;
    return {colours.begin(), colours.end()};
}

/// The toolkit would take one palette for all pictures, and speckle what is plain.
QImage WithPaletteOfItsOwn(const QImage& image)
{
    // The last index, 255, is kept back for absent pixels, which leaves the quantiser 0 to 254.
    constexpr int kTransparent = (1 << kBitsOfAnIndex) - 1;
    std::vector<GifByteType> red, green, blue, indexes(PixelsOf(image).size());
    for (const QRgb pixel : PixelsOf(image)) {
        red.push_back(qRed(pixel));
        green.push_back(qGreen(pixel));
        blue.push_back(qBlue(pixel));
    }
    std::array<GifColorType, kTransparent> colours{};
    int count = colours.size();
    if (GifQuantizeBuffer(image.width(), image.height(), &count, red.data(), green.data(), blue.data(), indexes.data(),
                          colours.data()) == GIF_ERROR)
        return {};

    QImage indexed(image.size(), QImage::Format_Indexed8);
    for (const GifColorType& colour : colours)
        indexed.setColor(&colour - colours.data(), qRgb(colour.Red, colour.Green, colour.Blue));
    // Alpha 0 is what Write looks for, and the entries before this one are all opaque.
    indexed.setColor(kTransparent, 0);
    for (int y = 0, pixel = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x, ++pixel)
            indexed.scanLine(y)[x] = qAlpha(PixelsOf(image)[pixel]) ? indexes[pixel] : kTransparent;
    return indexed;
}

/// So that one entry of the palette serves for all that isn't there.
QImage WithoutTranslucence(QImage image)
{
    image.convertTo(QImage::Format_ARGB32);
    // Alpha 127 becomes 0 and 128 becomes opaque; whatever colour an absent pixel had is dropped.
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
    const QImage opaque = WithoutTranslucence(image);
    const QList<QRgb> colours = ColoursOf(opaque);
    const bool written =
        Write(gif, colours.size() <= 1 << kBitsOfAnIndex ? opaque.convertToFormat(QImage::Format_Indexed8, colours)
                                                         : WithPaletteOfItsOwn(opaque));
    // Closing comes first so that it also runs after a failed write: it ends the file and releases
    // gif.
    return EGifCloseFile(gif, nullptr) && written ? file : Bytes();
}
