#include "schematics.h"
#include "reader.h"

#include "catalogue/symbol.h"
#include "components/factory.h"
#include "model/file/module_file.h"
#include "model/recipe.h"
#include "model/wiring/can_link.h"
#include "model/wiring/link.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <set>

namespace {

using enum ConnectorType;

/// The first kind that gives this type.
std::optional<Kind> MakerOf(ConnectorType type)
{
    for (const CSymbol* symbol : GetAllSymbols())
        if (!symbol->GetClassName().empty() && !symbol->GetOutputs().empty() && symbol->GetOutputs()[0].type == type)
            return symbol->GetKind();
    return {};
}

void Supply(const Recipe& root, Ingredient inst, int depth);

std::optional<Ingredient> SourceOf(const Recipe& root, ConnectorType type, int depth)
{
    switch (type) {
    case Int:
    case Boolean: return root.Add(Kind::Int).Holding(2);
    case Float:
    case Template: return root.Add(Kind::Float).Holding(0.5);
    case String:
    case FloatArray:
    case IntArray:
    case StringArray: return root.Add(Kind::String).Holding("1,2,3");
    case Trigger: return root.Add(Kind::AfterLoad);
    case Stream:
    case Mono: return root.Add(Kind::Sine);
    case Area: return root.Add(Kind::FloatToArea);
    case Preset: return root.Add(Kind::PresetManager);
    case Mem:
    case MemMono:
    case MemStereo: return root.Add(Kind::String).Holding("1,2,3,4") >> root.Add(Kind::FloatArrayToMem);
    default: break;
    }
    const std::optional<Kind> kind = type == Bitmap ? Kind::BitmapCreate : MakerOf(type);
    if (!kind || depth == 0)
        return {};
    const Ingredient source = root.Add(*kind);
    Supply(root, source, depth - 1);
    return source;
}

void Supply(const Recipe& root, Ingredient inst, int depth)
{
    for (int in = 0, count = inst->InputCount(); in < count && in < inst->InputCount(); ++in)
        if (const auto source = SourceOf(root, inst->In(in).GetType(), depth))
            root->Connect((*source)->Out(0), inst->In(in));
}

/// Values are pulled by a text, and streams by the player.
Ingredient SinkOf(const Recipe& root, ConnectorType type)
{
    if (type == Stream || type == Mono)
        return root.Output(Mono);
    if (type != Poly)
        return CanLink(type, String) ? root.Add(Kind::String) : root.Output(type);
    const Ingredient sum = root.Add(Kind::PolyToMono);
    sum >> root.Output(Mono);
    return sum;
}

template <class List>
const auto& AnyOf(const List& list, std::mt19937& random)
{
    return list[random() % std::size(list)];
}

CInst* AddAnything(CInstCustom& module, std::mt19937& random)
{
    constexpr Kind kBoxes[] = {Kind::Int, Kind::Float, Kind::String};
    constexpr const char* kValues[] = {"0",          "1",           "-1",   "3",   "255",      "9999", "32767",
                                       "2147483647", "-2147483648", "1e38", "nan", "1,-2,3,4", "%s"};
    if (random() % 3 != 0)
        return module.AddInst(AnyOf(GetAllSymbols(), random)->GetKind(), {});
    CInst* box = module.AddInst(AnyOf(kBoxes, random), {});
    if (box)
        box->PropSetValues({AnyOf(kValues, random)});
    return box;
}

bool LeadsTo(const CInst& from, const CInst& to, std::set<const CInst*>&& seen = {})
{
    if (&from != &to && seen.insert(&from).second)
        for (const auto& output : from.Outputs())
            for (const CLink* link : output->Links())
                if (LeadsTo(link->End().GetOwner(), to, std::move(seen)))
                    return true;
    return &from == &to;
}

/// Tells neither end: what comes of the link is for the reader to find. Loops are rare, since they take their time.
void TryToLink(CInst& from, CInst& to, std::mt19937& random)
{
    if (from.OutputCount() == 0 || to.InputCount() == 0 || (LeadsTo(to, from) && random() % 32 != 0))
        return;
    CInstOutput& start = *AnyOf(from.Outputs(), random);
    CInstInput& end = *AnyOf(to.Inputs(), random);
    if (CanLink(start.GetType(), end.GetType()) || random() % 4 == 0)
        from.GetParent()->Contents().AddLink(start, end);
}

} // namespace

void Grow(CInstCustom& root, std::mt19937& random)
{
    std::vector<CInstCustom*> modules;
    root.ForEachModule([&](CInstCustom& module) { modules.push_back(&module); });
    CInstCustom& module = *AnyOf(modules, random);
    CInst* added = AddAnything(module, random);
    for (int tries = random() % 8; added && tries >= 0; --tries) {
        const auto any = [&]() -> CInst& { return *AnyOf(module.Insts(), random); };
        TryToLink(*added, any(), random);
        TryToLink(any(), tries % 4 == 3 ? any() : *added, random);
    }
}

void ForEachSeedSchematic(const std::function<void(CInstCustom&)>& visit)
{
    for (const CSymbol* symbol : GetAllSymbols()) {
        if (symbol->GetClassName().empty())
            continue;
        CSynth synth(GetComponentFactory());
        const Recipe root(synth);
        const Ingredient inst = root.Add(symbol->GetKind());
        visit(synth.Root()); // alone, it is few changes away from its older records
        Supply(root, inst, 1);
        for (int out = 0, count = inst->OutputCount(); out < count && out < inst->OutputCount(); ++out)
            root->Connect(inst->Out(out), SinkOf(root, inst->Out(out).GetType())->In(0));
        root.Finish();
        synth.FireAfterLoad(); // so that there are pictures and samples in the records
        visit(synth.Root());
    }

    for (const char* format : {"png", "jpeg", "bmp", "gif", "tiff"}) {
        CSynth synth(GetComponentFactory());
        const Recipe root(synth);
        const Ingredient holder = root.Add(Kind::BitmapSampleAndHold);
        root.Add(Kind::String).Holding(format) >> holder[2];
        root->Connect((*SourceOf(root, Bitmap, 1))->Out(0), holder->In(0));
        synth.FireAfterLoad();
        Fire(holder[1]);
        visit(synth.Root());
    }

    const std::string examples = JoinPath(GetPluginFolder(), "../examples");
    for (const std::string& name : FindFiles(JoinPath(examples, "*.vlm")))
        visit(OpenModuleFile(JoinPath(examples, name), GetComponentFactory()).synth->Root());
}
