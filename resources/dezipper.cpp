// The inside of a De-zipper: a Glide, and an Int that tells it how slowly to go.

#include "writer/built_in.h"

namespace {

using enum ConnectorType;

const BuiltIn builtIn(ModuleResource::Dezipper, [](Recipe& module) {
    const auto glide = module.Add(Kind::Glide, {43, 13});
    const auto slowness = module.Add(Kind::Int, {31, 28}).Holding(1000);
    const auto in = module.Input(Stream, {12, 15});
    const auto out = module.Output(Stream, {63, 15});
    module.Input(Int, {12, 21}); // the duration: the component reads it itself, and sets the Int

    slowness >> glide["Glide"];
    in >> glide >> out;
    module->SetSyncId(1);
});

} // namespace
