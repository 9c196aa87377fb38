#include "platform/drawing/image.h"

#include <QBuffer>
#include <QImage>
#include <QImageReader>

namespace {

constexpr QImage::Format kPixelFormat = QImage::Format_ARGB32_Premultiplied;

/// Named, so that a file never picks for itself some other decoder that happens to be installed.
constexpr const char* kFileFormats[] = {"png", "jpeg", "bmp", "gif"};

bool IsSensible(Size size)
{
    return size.width > 0 && size.height > 0 && size.width <= Image::kMaxSide && size.height <= Image::kMaxSide &&
           size.width * size.height <= Image::kMaxPixels;
}

} // namespace

Image::Image() : m_pixels(std::make_unique<QImage>()) {}

Image::Image(Size size, Colour fill) : Image()
{
    if (!IsSensible(size))
        return;
    *m_pixels = QImage(size.width, size.height, kPixelFormat);
    m_pixels->fill(qPremultiply(fill.argb));
}

Image::Image(const Image& other) : m_pixels(std::make_unique<QImage>(*other.m_pixels)) {}

Image& Image::operator=(const Image& other)
{
    *m_pixels = *other.m_pixels;
    return *this;
}

Image::~Image() = default;

Image Image::Decode(ByteSpan file)
{
    QByteArray bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()), std::ssize(file));
    Image image;
    for (const char* format : kFileFormats) {
        QBuffer buffer(&bytes);
        QImageReader reader(&buffer, format);
        reader.setAutoDetectImageFormat(false);
        if (!reader.canRead())
            continue;
        if (const QSize size = reader.size(); IsSensible({size.width(), size.height()}))
            *image.m_pixels = reader.read().convertToFormat(kPixelFormat);
        break;
    }
    return image;
}

Bytes Image::EncodePng() const
{
    QBuffer buffer;
    if (IsNull() || !m_pixels->save(&buffer, "png"))
        return {};
    return {buffer.data().begin(), buffer.data().end()};
}

bool Image::IsNull() const
{
    return m_pixels->isNull();
}

int Image::Width() const
{
    return m_pixels->width();
}

int Image::Height() const
{
    return m_pixels->height();
}

Colour Image::Pixel(int x, int y) const
{
    return m_pixels->valid(x, y) ? Colour{qUnpremultiply(m_pixels->pixel(x, y))} : kTransparent;
}

bool Image::operator==(const Image& other) const
{
    return *m_pixels == *other.m_pixels;
}
