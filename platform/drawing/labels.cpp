#include "platform/drawing/labels.h"

#include "platform/drawing/shapes.h"
#include "platform/text/encoding.h"

#include <cmath>

namespace {

constexpr float kWidestTagText = 400;
constexpr Colour kTagBottom{0xC8D2D2D2};
constexpr Colour kTagTop{0xC8F0F0F0};
constexpr Colour kTagOutline{0xFFC0C0C0};
constexpr Colour kTagText{0xFF404040};
constexpr float kUpwards = 270;

constexpr Colour kHighlightedPlate{0xFFFF8080};

} // namespace

std::string Shortened(std::string_view text, const Font& font, float width)
{
    const auto fits = [&](std::string_view candidate) { return MeasureString(candidate, font).width < width; };
    if (fits(text))
        return std::string(text);
    std::string longest = "...";
    for (size_t length = 1; length < text.size(); ++length) {
        if (ContinuesCharacter(text[length]))
            continue;
        std::string longer = std::string(text.substr(0, length)) + "...";
        if (!fits(longer))
            break;
        longest = std::move(longer);
    }
    return longest;
}

void DrawNameTag(Graphics& graphics, std::string_view text, PointF position, float size, int width)
{
    if (text.empty())
        return;

    const Font font{"Arial", size};
    const std::string shown = Shortened(text, font, kWidestTagText);
    const auto [textWidth, textHeight] = MeasureString(shown, font);
    const float overhang = std::max(textWidth - static_cast<float>(width), 0.0f) / 2;
    const RectF plate{position.x - overhang, position.y - 0.3f * textHeight, textWidth + 0.6f * textHeight,
                      1.4f * textHeight};
    const float corner = 0.2f * plate.height;

    FillRoundRect(graphics, LinearGradient{plate, kTagBottom, kTagTop, kUpwards}, plate, corner);
    DrawRoundRect(graphics, {kTagOutline, 0.05f * textHeight}, plate, corner);

    const PointF centre = plate.Centre();
    graphics.DrawStringAt(shown, font, kTagText, {centre.x, std::trunc(centre.y + 0.1f * textHeight + 1.5f)},
                          kCentredText);
}

void DrawAxisLabel(Graphics& graphics, std::string_view text, PointF topCentre, float size, Emphasis emphasis)
{
    const auto box = [&](float width) { return RectF{topCentre.x - width / 2, topCentre.y, width, size}; };
    const bool highlighted = emphasis == Emphasis::Highlighted;

    FillRoundRect(graphics, highlighted ? kHighlightedPlate : kWhite, box(4 * size), size / 2);
    graphics.DrawString(text, {"Arial", size}, kBlack, box(highlighted ? 4 * size : 8 * size), kCentredText);
}
