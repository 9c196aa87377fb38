#include "app/logo.h"

#include "platform/drawing/shapes.h"
#include "platform/window/window.h"

#include <cmath>
#include <numbers>

namespace {

// The animal is 100 long and looks to the right. A place along it runs from 0, the tip of the tail, to 1, the nose.
constexpr float kLength = 100;
constexpr float kSwings = 1.6f;
constexpr float kLargestSwing = 15;

/// Half the body's width at even steps from tail to nose.
constexpr float kGirth[] = {0.2f, 1.0f, 1.8f, 2.6f, 3.4f, 4.4f, 5.6f, 6.4f, 6.4f, 5.6f, 4.6f, 6.6f, 5.8f, 0};
constexpr int kSteps = std::size(kGirth) - 1;

PointF Spine(float place)
{
    const float swing = kLargestSwing * (1 - 0.85f * place);
    return {kLength * place, swing * std::sin(2 * std::numbers::pi_v<float> * kSwings * place + 2.2f)};
}

/// So far ahead of a place on the spine, and so far to the animal's right.
PointF Beside(float place, float ahead, float right)
{
    const PointF step = Spine(place + 0.01f) - Spine(place - 0.01f);
    const PointF forward = step / Length(step);
    return Spine(place) + forward * ahead + PointF{-forward.y, forward.x} * right;
}

void DrawBody(Graphics& graphics)
{
    std::vector<PointF> outline;
    for (int step = -kSteps; step <= kSteps; ++step) {
        const int fromTail = kSteps - std::abs(step);
        outline.push_back(Beside(float(fromTail) / kSteps, 0, std::copysign(kGirth[fromTail], step)));
    }
    graphics.FillPath(kLogoColour, Path().AddCurve(outline).Close());
}

void DrawLeg(Graphics& graphics, float place, float side, float stride)
{
    const Pen pen{.colour = kLogoColour, .width = 3.2f, .cap = LineCap::Round, .join = LineJoin::Round};
    const PointF joints[] = {Spine(place), Beside(place, -stride / 3, 11 * side), Beside(place, stride, 16 * side)};
    graphics.DrawPath(pen, Path().AddLines(joints));
}

void DrawSpot(Graphics& graphics, PointF centre, float radius)
{
    graphics.FillEllipse(kWindowColour, RectF{centre.x, centre.y, 0, 0}.Inflated(radius));
}

} // namespace

void DrawLogo(Graphics& graphics, const RectF& box)
{
    const Graphics::SavedState saved(graphics);
    const float scale = box.width / kLength;
    graphics.PrependTransform(Transform::Scaling(scale, scale).Then(Transform::Translation({box.x, box.Centre().y})));

    DrawBody(graphics);
    for (const float side : {-1.0f, 1.0f}) {
        DrawLeg(graphics, 0.45f, side, -5);
        DrawLeg(graphics, 0.70f, side, 6);
        DrawSpot(graphics, Beside(0.91f, 0, 3.2f * side), 1.2f);
    }
}

Image MakeIcon()
{
    constexpr int kSide = 128;
    Image icon({kSide, kSide});
    const RectF box = ToRectF(icon.Bounds());
    {
        Graphics graphics(icon);
        FillRoundRect(graphics, kWindowColour, box.Inflated(-2), kSide / 2.5f);
        graphics.SetTransform(Transform::Rotation(-40, box.Centre()));
        DrawLogo(graphics, box.Inflated(-4));
    }
    return icon;
}
