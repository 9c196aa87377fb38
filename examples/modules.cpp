// The ways into a module: through its ports, through the air, and by reference.

#include "kit/remark.h"
#include "writer/example.h"

namespace {

using enum ConnectorType;

/// Adds the wireless "Offset" to a number, at the bottom of so many modules.
void Nest(const Recipe& module, int depth)
{
    const auto in = module.Input(Float, {4, 8}, "In");
    const auto out = module.Output(Float, {44, 8}, "Out");
    if (depth > 1) {
        const Recipe inner = module.Module({24, 8}, "Inner");
        Nest(inner, depth - 1);
        in >> inner >> out;
    } else {
        const auto sum = in >> module.Add(Kind::FloatAdd, {24, 8});
        module.WirelessIn(Float, {4, 14}, "Offset") >> sum[1] >> out;
    }
}

const Example example({.title = "Modules"}, [](Recipe& root) {
    const Recipe outer = root.Module({28, 4}, "Outer");
    Nest(outer, 3);
    root.Add(Kind::Float, {4, 4}, "Number").Holding(40) >> outer >> root.Add(Kind::Float, {44, 4}, "Sum");
    root.Add(Kind::Float, {4, 12}).Holding(2) >> root.WirelessOut(Float, {28, 12}, "Offset");

    const auto child = root.Add(Kind::Pointer, {4, 20}) >> root.Add(Kind::Child, {28, 20});
    root.Add(Kind::String, {4, 28}).Holding("Outer") >> child[1] >> root.Add(Kind::Reference, {44, 20});
    Remark(root, "The ways into a module: through its ports, through the air, and by reference.", {4, 38});
});

} // namespace
