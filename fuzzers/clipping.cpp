// What the clipboard holds, as the editor pastes it. One that is refused halfway is undone.

#include "reader.h"
#include "schematics.h"

#include "components/factory.h"
#include "editor/editing/clipping.h"
#include "editor/editing/refusal.h"
#include "editor/editing/schematic_modifier.h"
#include "model/synth.h"

namespace {

Bytes ClipAll(CInstCustom& module)
{
    InstList all;
    for (const auto& inst : module.Insts())
        all.push_back(inst.get());
    return MakeClipping(all);
}

std::vector<Bytes> MakeSeeds()
{
    std::vector<Bytes> seeds;
    ForEachSeedSchematic([&](CInstCustom& root) { seeds.push_back(ClipAll(root)); });
    return seeds;
}

bool Read(ByteSpan clipping)
{
    CSynth synth(GetComponentFactory());
    CInstCustom& module = *Recipe(synth).Module(); // some kinds can't stand in the root
    try {
        CSchematicModifier(synth).Paste(module, clipping, {8, 8});
        return true;
    } catch (const Refusal&) {
        if (!module.Insts().empty())
            throw std::logic_error("A paste that was refused has left components behind.");
        return false;
    }
}

Bytes Grown(ByteSpan clipping, std::mt19937& random)
{
    CSynth synth(GetComponentFactory());
    CInstCustom& module = *Recipe(synth).Module();
    PasteClipping(module, clipping, {});
    Grow(module, random);
    return ClipAll(module);
}

} // namespace

const Reader kClippingReader{"clipping", MakeSeeds, Read, Grown};
