/// How one line of text stands for a colour, a pen, a font, a format or an area. Words count in any case, and what
/// makes no sense gives a default instead of an error. Sizes are in grid squares.
#pragma once

#include "model/interface/values.h"

/// "Red", "TRed" for half of it, or "(alpha:red:green:blue)"; anything else is white.
Colour ParseColourText(std::string_view text);
std::string ToColourText(Colour colour);

/// "White,0.18,dot"
Pen ParsePenText(std::string_view text);

/// "Arial,1.1,bold". A face counts only together with a size.
Font ParseFontText(std::string_view text);

/// "nowrap,center,center"
StringFormat ParseFormatText(std::string_view text);

/// "x,y,width,height". Fields that are missing are the first ones.
RectF ParseAreaText(std::string_view text);

/// "1,2,3"
StringArray ParseListText(std::string_view text);
