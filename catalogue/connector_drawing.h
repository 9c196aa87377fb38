#pragma once

#include "catalogue/connector_type.h"
#include "catalogue/shape.h"

#include <vector>

/// What a connector type looks like.
struct CSymbolConnector {
    std::vector<CSymbElement> shapes; ///< the picture on every pin of the type, around (0, 0)
    Colour colour = kTransparent;     ///< of the links that carry the type
};

/// An empty drawing for None and for numbers that are no type.
const CSymbolConnector& GetConnectorDrawing(ConnectorType type);

/// Draws the picture of a type as large as fits, in the middle of a box of pixels.
void DrawConnectorSymbol(Graphics& graphics, ConnectorType type, const RectF& box);
