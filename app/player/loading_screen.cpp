#include "app/player/loading_screen.h"

#include "app/logo.h"
#include "platform/drawing/shapes.h"
#include "platform/window/window.h"

namespace {

constexpr Colour kTrack{0xFF30343C};
constexpr Colour kLettering{0xFFE4E7EC};

constexpr int kBarHeight = 4;
constexpr int kLongestBar = 240;

void DrawLogoAbove(Graphics& graphics, const RectF& bar)
{
    const float unit = bar.width / 10;
    const Font font{.size = 1.1f * unit, .style = Font::kBold};
    graphics.DrawStringAt("Velomander", font, kLettering, {bar.Centre().x, bar.y - 1.4f * unit}, kCentredText);
    DrawLogo(graphics, {bar.x + 2 * unit, bar.y - 5.2f * unit, 6 * unit, 3 * unit});
}

} // namespace

Rect LoadingScreen::GetBar(Size window)
{
    const int width = std::min({kLongestBar, window.width * 3 / 4, window.height * 5 / 4});
    return {(window.width - width) / 2, window.height / 2 + width / 4, width, kBarHeight};
}

void LoadingScreen::Draw(Graphics& graphics, Size window) const
{
    graphics.Clear(kWindowColour);

    RectF bar = ToRectF(GetBar(window)).Moved({-0.5f, -0.5f}); // onto the edges of its pixels
    if (showsLogo)
        DrawLogoAbove(graphics, bar);
    FillRoundRect(graphics, kTrack, bar, kBarHeight);
    bar.width *= done;
    FillRoundRect(graphics, kLogoColour, bar, kBarHeight);
}
