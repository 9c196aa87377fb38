/// The words by which a schematic names styles, in any case. Each may also be given as its number, and a text that
/// names nothing gives the plain style.
#pragma once

#include "platform/drawing/font.h"
#include "platform/drawing/pen.h"

/// The whole text is one of dash, dot, dashdot and dashdotdot.
DashStyle ParseDashStyle(std::string_view text);

/// Any of bold, italic, underline and strike, anywhere in the text.
unsigned ParseFontStyle(std::string_view text);

/// `flags` has any of righttoleft, vertical and nowrap in it; `horizontal` center or right; `vertical` center or
/// bottom.
StringFormat ParseStringFormat(std::string_view flags, std::string_view horizontal, std::string_view vertical);
