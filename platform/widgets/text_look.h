#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/font.h"

/// How a widget that stands in for a part of the picture shows its text. The colours' opacity doesn't count.
struct TextLook {
    Font font;
    Colour text = kBlack;
    Colour background = kWhite;
};
