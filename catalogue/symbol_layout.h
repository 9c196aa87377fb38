#pragma once

#include "catalogue/shape.h"

#include <optional>
#include <vector>

struct KindRow;

/// The pins of one side stand in a column, this many grid units apart.
inline constexpr int kPinSpacing = 2;

/// Where everything on a symbol is, in grid units from the component's position.
struct SymbolLayout {
    Rect bounds;
    Point firstInput;
    Point firstOutput;
    std::vector<CSymbElement> shapes;
    std::optional<Rect> editArea;
};

/// The kind's standard body, with its artwork on top.
SymbolLayout LayOutSymbol(const KindRow& row);
