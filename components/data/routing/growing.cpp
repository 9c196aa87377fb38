#include "components/data/routing/growing.h"

#include "catalogue/palette.h"
#include "catalogue/shape.h"

void DrawGrownBox(Graphics& graphics, float zoom, PointF at, SizeF body)
{
    const CSymbElement box[] = {CSymbRoundRect{{0, 0, body.width, body.height}, palette::kBoxGrey}};
    DrawElementShadows(graphics, box, zoom, at * zoom);
    DrawElements(graphics, box, zoom, at * zoom);
}
