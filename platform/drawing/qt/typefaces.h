#pragma once

#include "platform/drawing/font.h"

#include <QFont>

/// Qt rounds the size of a font to whole pixels. So all text is laid out at this one em, unhinted, and scaled.
inline constexpr int kLayoutEm = 1024;

/// The family and style of `font` at `kLayoutEm`. Underline and strike-out are left to the caller.
QFont LayoutFont(const Font& font);
