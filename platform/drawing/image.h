#pragma once

#include "platform/bytes.h"
#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

#include <memory>

class QImage;

/// A picture in memory, 32 bits a pixel with premultiplied alpha. Copies share their pixels until one is changed.
/// An image that could not be made (too large, no memory, a damaged file) is null: 0 by 0, and harmless to use.
class Image {
public:
    static constexpr int kMaxSide = 32767;              ///< Film strips of knobs are narrow and very long.
    static constexpr int kMaxPixels = 32 * 1024 * 1024; ///< 128 MB

    Image();
    explicit Image(Size size, Colour fill = kTransparent);
    Image(const Image& other);
    Image& operator=(const Image& other);
    ~Image();

    /// Reads the contents of a PNG, JPEG, BMP or GIF file. Its size is checked before a pixel is allocated.
    static Image Decode(ByteSpan file);

    /// The contents of a PNG file; empty for a null image.
    Bytes EncodePng() const;

    bool IsNull() const;
    int Width() const;
    int Height() const;
    Size GetSize() const { return {Width(), Height()}; }
    Rect Bounds() const { return {0, 0, Width(), Height()}; }

    /// Transparent outside the image.
    Colour Pixel(int x, int y) const;

    /// The same size, and the same in all four channels of every pixel.
    bool operator==(const Image& other) const;

    /// For the rest of platform/ only.
    const QImage& Native() const { return *m_pixels; }
    QImage& Native() { return *m_pixels; }

private:
    std::unique_ptr<QImage> m_pixels;
};
