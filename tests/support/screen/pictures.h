/// Making pictures in tests, and asking what is in them.
#pragma once

#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"

#include <functional>
#include <iosfwd>

/// What `draw` leaves on a transparent image, pixel by pixel.
Image Drawn(Size size, const std::function<void(Graphics&)>& draw, float density = 1);
/// An image of a scaled display as one with a unit to each pixel.
Image Magnified(const Image& image);

/// The box around the pixels that are not transparent; all zeros when there are none.
Rect InkOf(const Image& image);

/// The largest difference in any channel, each weighed by its alpha: 0 to 255.
int Difference(Colour a, Colour b);
int LargestDifference(const Image& a, const Image& b);

void PrintTo(const Rect& rect, std::ostream* stream);
void PrintTo(const RectF& rect, std::ostream* stream);
void PrintTo(Colour colour, std::ostream* stream);
