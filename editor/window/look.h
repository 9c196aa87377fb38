/// The editor's colours and letters: dark all round, so that the eye goes to the paper.
#pragma once

#include "platform/drawing/font.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/shapes.h"

namespace look {

inline constexpr Colour kPane{0xFF1E2127}, kRaised{0xFF2C3038}, kWell{0xFF111317}, kLine{0xFF3A3F48};
inline constexpr Colour kText{0xFFE4E7EC}, kDimText{0xFF8D96A5}, kAccent{0xFFFFB02E}, kWarning{0xFFFF8A70};
/// Dark enough for the white and the yellow links, light enough for the bodies.
inline constexpr Colour kPaper{0xFFA0A4AA}, kInk{0xFF2C3038};
inline constexpr Colour kBesidePaper{0xFF92969C}, kBesideWhite{0xFFE8E9EB}; ///< where nothing can be placed

inline const Font kFont{"Arial", 13}, kBoldFont{"Arial", 13, Font::kBold}, kSmallFont{"Arial", 11};
inline constexpr StringFormat kOneLine{Alignment::Near, Alignment::Centre, StringFormat::kNoWrap};
inline constexpr float kCorner = 10;

/// Whole coordinates are the centres of pixels: this box has its edges between them, and so is filled sharply.
inline RectF Sharp(const Rect& box)
{
    return ToRectF(box).Moved({-0.5f, -0.5f});
}

inline void FillPlate(Graphics& graphics, Colour colour, const Rect& box, float corner = kCorner)
{
    FillRoundRect(graphics, colour, Sharp(box), corner);
}

} // namespace look
