#pragma once

#include "platform/bytes.h"
#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

#include <memory>
#include <optional>

class QImage;

enum class ImageFormat { Png, Jpeg, Bmp, Gif, Tiff };

/// By its name: "png", "jpeg", "bmp", "gif" or "tiff".
std::optional<ImageFormat> FindImageFormat(std::string_view name);
/// By a file's first bytes.
std::optional<ImageFormat> RecogniseImageFormat(ByteSpan file);

/// A picture in memory, 32 bits a pixel. Copies share their pixels until one is changed.
/// An image that could not be made (too large, no memory, a damaged file) is null: 0 by 0, and harmless to use.
///
/// On a scaled display a window has several pixels to a unit of its coordinates: its density. An image that is drawn
/// for such a window has the same density, and its size is in those units. All others have a density of 1.
class Image {
public:
    static constexpr int kMaxSide = 32767;              ///< Film strips of knobs are narrow and very long.
    static constexpr int kMaxPixels = 32 * 1024 * 1024; ///< 128 MB

    Image();
    explicit Image(Size size, Colour fill = kTransparent);
    /// Transparent.
    Image(Size size, float density);
    Image(const Image& other);
    Image& operator=(const Image& other);
    ~Image();

    /// Row by row. Null unless there are as many pixels as the size asks for.
    Image(Size size, std::span<const Colour> pixels);

    /// Reads the contents of a file. Its size is checked before a pixel is allocated.
    static Image Decode(ByteSpan file);

    /// The contents of a file; empty for a null image.
    Bytes Encode(ImageFormat format) const;
    Bytes EncodePng() const { return Encode(ImageFormat::Png); }

    bool IsNull() const;
    int Width() const;
    int Height() const;
    Size GetSize() const { return {Width(), Height()}; }
    Rect Bounds() const { return {0, 0, Width(), Height()}; }
    float GetDensity() const { return m_density; }
    /// How many units beside an area its outermost pixels show, too: one where a unit isn't a whole number of pixels.
    int GetSharedRim() const { return m_density == static_cast<int>(m_density) ? 0 : 1; }

    /// Transparent outside the image.
    Colour Pixel(int x, int y) const;
    /// Exactly; nothing happens outside the image.
    void SetPixel(int x, int y, Colour colour);
    /// Row by row.
    std::vector<Colour> Pixels() const;

    Image Cropped(const Rect& part) const;
    /// Where it shrinks, every pixel has its share.
    Image Resized(Size size) const;

    /// The same for copies until one is changed, and then never again: for callers that keep what they made of it.
    int64_t GetEdition() const;
    /// The memory of its pixels, for which that is true as well.
    ByteSpan GetMemory() const;

    /// The same size, and the same in all four channels of every pixel.
    bool operator==(const Image& other) const;

    /// For the rest of platform/ only.
    const QImage& Native() const { return *m_pixels; }
    QImage& Native() { return *m_pixels; }

private:
    std::unique_ptr<QImage> m_pixels;
    float m_density = 1;
};
