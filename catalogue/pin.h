#pragma once

#include "catalogue/connector_type.h"

#include <string_view>

class Graphics;

/// The declaration of one connector: what it carries, where it sits on its symbol and what it is for.
struct Pin {
    ConnectorType type = ConnectorType::None;
    int x = 0; ///< in grid units from the component's position
    int y = 0;
    std::string_view label; ///< drawn beside the pin; most pins have none
    std::string_view text;  ///< the tooltip, and the name of a connector that was given none

    /// Draws the picture of the pin's type with its centre at a grid position. The zoom is in pixels per grid unit.
    void Draw(Graphics& graphics, float zoom, float gridX, float gridY) const;
    void DrawShadow(Graphics& graphics, float zoom, int gridX, int gridY) const;
};

struct CSymbInput : Pin {};
struct CSymbOutput : Pin {};
