#include "catalogue/pin.h"

#include "catalogue/connector_drawing.h"

namespace {

template <typename Declaration>
const Declaration* FindTemplate(ConnectorType type)
{
    static constexpr auto templates = [] {
        std::array<Declaration, kConnectorTypeCount> byCode{};
        for (int code = 0; code < kConnectorTypeCount; ++code)
            byCode[code].type = static_cast<ConnectorType>(code);
        return byCode;
    }();
    const int code = static_cast<int>(type);
    return ToConnectorType(code) ? &templates[code] : nullptr;
}

} // namespace

void Pin::Draw(Graphics& graphics, float zoom, float gridX, float gridY) const
{
    DrawElements(graphics, GetConnectorDrawing(type).shapes, zoom, PointF{gridX, gridY} * zoom);
}

void Pin::DrawShadow(Graphics& graphics, float zoom, int gridX, int gridY) const
{
    DrawElementShadows(graphics, GetConnectorDrawing(type).shapes, zoom, ToPointF({gridX, gridY}) * zoom);
}

const CSymbInput* GetInputPinTemplate(ConnectorType type)
{
    return FindTemplate<CSymbInput>(type);
}

const CSymbOutput* GetOutputPinTemplate(ConnectorType type)
{
    return FindTemplate<CSymbOutput>(type);
}
