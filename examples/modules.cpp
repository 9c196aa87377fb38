// How modules nest: a number goes in through three of them, and comes out again.

#include "writer/example.h"

namespace {

using enum ConnectorType;

/// Ports on both sides, and between them a smaller module of the same sort.
void Nest(Recipe module, int depth)
{
    const auto in = module.Input(Float, {4, 8}, "In");
    const auto out = module.Output(Float, {36, 8}, "Out");
    if (depth == 0) {
        in >> out;
        return;
    }
    Recipe inner = module.Module({20, 8}, "Inner");
    Nest(inner, depth - 1);
    in >> inner >> out;
}

const Example example({.title = "Modules"}, [](Recipe& root) { Nest(root, 3); });

} // namespace
