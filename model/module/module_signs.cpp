#include "model/module/module_signs.h"

#include "platform/drawing/graphics.h"

namespace {

constexpr Colour kSignGrey{0xFF606060};
constexpr Colour kSyncWhite{0x80FFFFFF};
constexpr Colour kButtonGrey{0xFF878787};
constexpr Colour kMarkLine{0xFFE6E6E6};
constexpr Colour kMarkFill{0xFFD2D2D2};

/// While it lives, drawing is in grid squares from a point.
class SignSpace {
public:
    SignSpace(Graphics& graphics, float zoom, PointF origin) : m_saved(graphics)
    {
        graphics.PrependTransform(Transform::Translation(origin).Then(Transform::Scaling(zoom, zoom)));
    }

private:
    Graphics::SavedState m_saved;
};

// The marks on the properties button lie in a square of this side, around the origin.
constexpr float kMarkSide = 0.65f;
constexpr float kHalf = kMarkSide / 2;
constexpr Pen kMarkPen{kMarkLine, 0.18f};

void DrawLetterP(Graphics& graphics)
{
    constexpr float kStem = -0.2f;
    const RectF bowl{-0.15f, -kHalf, 0.4f, 0.4f};
    graphics.DrawPath(kMarkPen, Path()
                                    .LineTo({kStem, kHalf + 0.1f})
                                    .LineTo({kStem, bowl.y})
                                    .AddArc(bowl, 270, 180)
                                    .LineTo({kStem, bowl.Bottom()}));
}

void DrawCross(Graphics& graphics)
{
    graphics.DrawLine(kMarkPen, {-kHalf, kHalf}, {kHalf, -kHalf});
    graphics.DrawLine(kMarkPen, {-kHalf, -kHalf}, {kHalf, kHalf});
}

void DrawPushPin(Graphics& graphics)
{
    constexpr RectF kHead{-0.25f, -0.45f, 0.5f, 0.12f};
    constexpr RectF kGrip{-0.15f, -0.35f, 0.3f, 0.35f};
    constexpr RectF kCollar{-kHalf, -0.02f, kMarkSide, 0.14f};
    graphics.DrawLine({kMarkLine, 0.125f}, {0, 0}, {0, 0.5f});
    for (const RectF& part : {kHead, kGrip, kCollar})
        graphics.FillRectangle(kMarkFill, part);
}

} // namespace

void DrawLockSign(Graphics& graphics, float zoom, PointF topLeft)
{
    constexpr float kTop = 0.375f, kHeight = 0.875f;
    constexpr RectF kCase{0.625f, kTop + kHeight / 2.2f, 0.75f, 0.525f};
    constexpr RectF kShackle{0.75f, kTop - kHeight / 20, 0.5f, kHeight * (2.0f / 3 + 1.0f / 5)};

    const SignSpace space(graphics, zoom, topLeft);
    graphics.SetSmoothing(Smoothing::None);
    graphics.FillRectangle(kSignGrey, kCase);
    graphics.SetSmoothing(Smoothing::AntiAlias);
    graphics.DrawRectangle({kSignGrey, 0.125f}, kCase);
    graphics.DrawArc({kSignGrey, 0.19f}, kShackle, 180, 180);
}

void DrawSyncSign(Graphics& graphics, float zoom, PointF bottomLeft)
{
    constexpr RectF kRing{0, 0, 1, 1};
    constexpr float kArrow = 0.32f;

    const SignSpace space(graphics, zoom, bottomLeft + PointF{0.5f, -1.5f});
    for (const float start : {-20, 160})
        graphics.DrawArc({kSyncWhite, 0.18f}, kRing, start, 110);
    graphics.DrawArrow({kSyncWhite, kArrow}, {1 - kArrow, 0}, {1, 0});
    graphics.DrawArrow({kSyncWhite, kArrow}, {kArrow, 1}, {0, 1});
}

void DrawPropertiesButton(Graphics& graphics, float zoom, PointF bottomRight, PropertiesButton look)
{
    constexpr RectF kDisc = RectF{}.Inflated(0.7f);

    const SignSpace space(graphics, zoom, bottomRight - PointF{1, 1});
    graphics.FillEllipse(kButtonGrey, kDisc);
    switch (look) {
    case PropertiesButton::Open: return DrawLetterP(graphics);
    case PropertiesButton::Close: return DrawCross(graphics);
    case PropertiesButton::Pinned: graphics.DrawEllipse({kSignGrey, 0.18f}, kDisc); return DrawPushPin(graphics);
    }
}
