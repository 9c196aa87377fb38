#include "platform/drawing/image.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/drawing/qt/gif_writer.h"
#include "platform/files/archive.h"

#include <QBuffer>
#include <QImage>
#include <QImageReader>

#include <cmath>

namespace {

using namespace std::string_view_literals;

/// The first is quicker to draw, but the fainter a pixel, the coarser its colour. The second is exact.
constexpr QImage::Format kPremultiplied = QImage::Format_ARGB32_Premultiplied;
constexpr QImage::Format kStraight = QImage::Format_ARGB32;

struct FileFormat {
    const char* name;
    std::string_view signature, otherSignature = signature;
};

/// In the order of ImageFormat. A file never picks for itself some other decoder that happens to be installed.
constexpr FileFormat kFileFormats[] = {
    {"png", "\x89PNG"}, {"jpeg", "\xFF\xD8"}, {"bmp", "BM"}, {"gif", "GIF8"}, {"tiff", "II*\0"sv, "MM\0*"sv},
};

const char* NameOf(ImageFormat format)
{
    return kFileFormats[static_cast<int>(format)].name;
}

std::optional<ImageFormat> FindFormat(auto fits)
{
    const auto found = std::ranges::find_if(kFileFormats, fits);
    return found != std::end(kFileFormats) ? std::optional(ImageFormat(found - kFileFormats)) : std::nullopt;
}

/// Three of the decoders would fill up what is missing, and call that a success.
bool HasLostItsEnd(ByteSpan file, ImageFormat format)
{
    const std::string_view text = AsText(file);
    switch (format) {
    case ImageFormat::Jpeg: return text.find("\xFF\xD9", text.rfind("\xFF\xDA")) == text.npos; // the last scan's end
    case ImageFormat::Gif: return text.find("\0;"sv, text.size() - std::min<size_t>(text.size(), 16)) == text.npos;
    case ImageFormat::Bmp: return file.size() < 6 || ArchiveReader(file.subspan(2)).ReadU32() > file.size();
    default: return false;
    }
}

bool IsSensible(Size size)
{
    return size.width > 0 && size.height > 0 && size.width <= Image::kMaxSide && size.height <= Image::kMaxSide &&
           size.width * size.height <= Image::kMaxPixels;
}

/// 10 times 1.6 can come to a little more than 16, and 16 by 1.6 to a little less than 10.
constexpr float kSlack = 1.0f / 64;

/// As many as they touch.
int CountPixels(int units, float density)
{
    return std::ceil(units * density - kSlack);
}

/// As many as they fill.
int CountUnits(int pixels, float density)
{
    return std::floor(pixels / density + kSlack);
}

/// Thirty-five bytes of GIF can give one size and then take the largest. Nothing unpacks to more than 64 KB a byte:
/// a blank picture at a bit a pixel comes to half of that.
QImage ReadWithinReason(QImageReader& reader, size_t fileSize)
{
    const int usualMegabytes = QImageReader::allocationLimit();
    QImageReader::setAllocationLimit(std::min<size_t>(usualMegabytes, 1 + fileSize / 16));
    const QImage pixels = reader.read();
    QImageReader::setAllocationLimit(usualMegabytes);
    return pixels;
}

} // namespace

std::optional<ImageFormat> FindImageFormat(std::string_view name)
{
    return FindFormat([&](const FileFormat& format) { return name == format.name; });
}

std::optional<ImageFormat> RecogniseImageFormat(ByteSpan file)
{
    return FindFormat([text = AsText(file)](const FileFormat& format) {
        return text.starts_with(format.signature) || text.starts_with(format.otherSignature);
    });
}

Image::Image() : m_pixels(std::make_unique<QImage>()) {}

Image::Image(Size size, Colour fill) : Image()
{
    if (!IsSensible(size))
        return;
    *m_pixels = QImage(size.width, size.height, kPremultiplied);
    m_pixels->fill(qPremultiply(fill.argb));
}

Image::Image(Size size, float density)
    : Image(Size{CountPixels(size.width, density), CountPixels(size.height, density)})
{
    m_density = density;
}

Image::Image(Size size, std::span<const Colour> pixels) : Image()
{
    if (IsSensible(size) && std::ssize(pixels) == size.width * size.height)
        *m_pixels = QImage(reinterpret_cast<const uchar*>(pixels.data()), size.width, size.height, kStraight).copy();
}

Image::Image(const Image& other) : m_pixels(std::make_unique<QImage>(*other.m_pixels)), m_density(other.m_density) {}

Image& Image::operator=(const Image& other)
{
    *m_pixels = *other.m_pixels;
    m_density = other.m_density;
    return *this;
}

Image::~Image() = default;

Image Image::Decode(ByteSpan file)
{
    const std::optional<ImageFormat> format = RecogniseImageFormat(file);
    if (!format || HasLostItsEnd(file, *format))
        return {};

    QByteArray bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()), std::ssize(file));
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer, NameOf(*format));
    reader.setAutoDetectImageFormat(false);
    Image image;
    if (const QSize size = reader.size(); IsSensible({size.width(), size.height()}))
        *image.m_pixels = ReadWithinReason(reader, file.size());
    image.m_pixels->convertTo(image.m_pixels->hasAlphaChannel() ? kStraight : kPremultiplied);
    return image;
}

Bytes Image::Encode(ImageFormat format) const
{
    if (IsNull())
        return {};
    if (format == ImageFormat::Gif)
        return EncodeGif(*m_pixels);
    QBuffer buffer;
    if (!buffer.open(QIODevice::ReadWrite) || !m_pixels->convertToFormat(kStraight).save(&buffer, NameOf(format)))
        return {};
    return {buffer.data().begin(), buffer.data().end()};
}

bool Image::IsNull() const
{
    return m_pixels->isNull();
}

int Image::Width() const
{
    return CountUnits(m_pixels->width(), m_density);
}

int Image::Height() const
{
    return CountUnits(m_pixels->height(), m_density);
}

Colour Image::Pixel(int x, int y) const
{
    if (!m_pixels->valid(x, y))
        return kTransparent;
    const QRgb pixel = m_pixels->pixel(x, y);
    return {m_pixels->format() == kStraight ? pixel : qUnpremultiply(pixel)};
}

void Image::SetPixel(int x, int y, Colour colour)
{
    if (!m_pixels->valid(x, y))
        return;
    if (qPremultiply(colour.argb) != colour.argb)
        m_pixels->convertTo(kStraight);
    m_pixels->setPixel(x, y, colour.argb);
}

std::vector<Colour> Image::Pixels() const
{
    const QImage straight = m_pixels->convertToFormat(kStraight);
    const auto* first = reinterpret_cast<const Colour*>(straight.constBits());
    return {first, first + straight.width() * straight.height()};
}

Image Image::Cropped(const Rect& part) const
{
    Image cropped;
    if (const Rect inside = part.Intersected(Bounds()); !inside.IsEmpty())
        *cropped.m_pixels = m_pixels->copy(ToQt(inside));
    return cropped;
}

Image Image::Resized(Size size) const
{
    Image resized;
    if (IsSensible(size) && !IsNull())
        *resized.m_pixels = m_pixels->scaled(size.width, size.height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return resized;
}

int64_t Image::GetEdition() const
{
    return m_pixels->cacheKey();
}

ByteSpan Image::GetMemory() const
{
    return {m_pixels->constBits(), static_cast<size_t>(m_pixels->sizeInBytes())};
}

bool Image::operator==(const Image& other) const
{
    if (m_pixels->format() == other.m_pixels->format())
        return *m_pixels == *other.m_pixels;
    return GetSize() == other.GetSize() && Pixels() == other.Pixels();
}
