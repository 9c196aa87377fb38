#include "model/editing/field_frame.h"

#include "catalogue/palette.h"
#include "model/inst.h"
#include "platform/drawing/graphics.h"
#include "platform/text/numbers.h"

void PlaceOutputBeside(CInst& inst, float fieldWidth)
{
    inst.Out(0).SetPinOffset({TruncateToInt(fieldWidth + 2), inst.Out(0).GetPinOffset().y});
}

void DrawFramedField(const CInst& inst, Graphics& graphics, float zoom, PointF at, const RectF& field, Colour frame,
                     Colour paper)
{
    const auto drawPins = [&](auto draw) {
        for (const auto& input : inst.Inputs())
            (*input.*draw)(graphics, zoom, at);
        for (const auto& output : inst.Outputs())
            (*output.*draw)(graphics, zoom, at);
    };
    const RectF outline = FrameAround(field).Moved(at);
    graphics.FillRectangle(palette::kShadow, outline.Moved(palette::kShadowOffset).Scaled(zoom));
    drawPins(&Connector::DrawPinShadow);
    graphics.FillRectangle(frame, outline.Scaled(zoom));
    drawPins(&Connector::DrawPin);
    graphics.FillRectangle(paper, field.Moved(at).Scaled(zoom));
}
