#include "support/screen/pictures.h"

#include "platform/text/text.h"

#include <ostream>

Image Drawn(Size size, const std::function<void(Graphics&)>& draw, float density)
{
    Image image(size, density);
    {
        Graphics graphics(image);
        draw(graphics);
    }
    return Magnified(image);
}

Image Magnified(const Image& image)
{
    return image.GetDensity() == 1 ? image : Image::Decode(image.EncodePng());
}

Rect InkOf(const Image& image)
{
    Rect ink;
    for (int y = 0; y < image.Height(); ++y) {
        for (int x = 0; x < image.Width(); ++x) {
            if (const Rect pixel{x, y, 1, 1}; image.Pixel(x, y).Alpha() > 0)
                ink = ink.IsEmpty() ? pixel : ink.United(pixel);
        }
    }
    return ink;
}

int Difference(Colour a, Colour b)
{
    const auto apart = [&](int ofA, int ofB) { return std::abs(ofA * a.Alpha() - ofB * b.Alpha()) / 255; };
    return std::max({apart(255, 255), apart(a.Red(), b.Red()), apart(a.Green(), b.Green()), apart(a.Blue(), b.Blue())});
}

int LargestDifference(const Image& a, const Image& b)
{
    const Rect both = a.Bounds().United(b.Bounds());
    int largest = 0;
    for (int y = 0; y < both.height; ++y) {
        for (int x = 0; x < both.width; ++x)
            largest = std::max(largest, Difference(a.Pixel(x, y), b.Pixel(x, y)));
    }
    return largest;
}

void PrintTo(const Rect& rect, std::ostream* stream)
{
    PrintTo(ToRectF(rect), stream);
}

void PrintTo(const RectF& rect, std::ostream* stream)
{
    *stream << Format("%g x %g at (%g, %g)", rect.width, rect.height, rect.x, rect.y);
}

void PrintTo(Colour colour, std::ostream* stream)
{
    *stream << Format("#%08X", colour.argb);
}
