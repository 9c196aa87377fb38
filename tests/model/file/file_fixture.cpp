/*
 * Builds the schematics that the file tests save and load. The factory adds Picture to the usual
 * components, so that bitmaps can be tested without the real component. FillWithEverything first
 * wires up by hand what needs particular names or settings, then has FillWithEveryKind add the
 * symbols of the catalogue in modules of their own.
 */
#include "file_fixture.h"

#include "catalogue/symbol.h"
#include "components/factory.h"
#include "model/factory.h"
#include "model/module/host_kinds.h"
#include "model/wiring/link.h"

#include <map>

namespace {

using enum ConnectorType;

struct FactoryWithPictures final : ComponentFactory {
    std::unique_ptr<CInst> Create(Kind kind, CInstCustom& parent, Point at) const override
    {
        // Comes before the general factory is asked, so Picture stands in for whatever that would
        // create for this kind.
        if (kind == Picture::kKind)
            return std::make_unique<Picture>(Placement{parent.GetSynth(), &parent, *GetSymbol(kind), at});
        return GetComponentFactory().Create(kind, parent, at);
    }
};

/// Each input is fed by the latest output of its type.
void FillWithEveryKind(const Recipe& outer)
{
    constexpr size_t kKindsInAModule = 100;
    CInstCustom* module = nullptr;
    std::map<ConnectorType, CInstOutput*> latest;
    for (const CSymbol* symbol : GetAllSymbols()) {
        if (StandInFor(symbol->GetKind())) // it loads as another
            continue;
        // A full module is followed by a new one. The outputs are forgotten with it, because links
        // are made only between components of the same module.
        if (!module || module->Insts().size() == kKindsInAModule) {
            module = &*outer.Module();
            latest.clear();
        }
        CInst* inst = module->AddInst(symbol->GetKind(), {4, static_cast<int>(module->Insts().size())});
        // A kind that can't be added here is passed over.
        if (!inst)
            continue;
        // Only first inputs and first outputs take part. The input is linked before the
        // component's own output is noted, so a component never feeds itself.
        if (inst->InputCount() > 0 && latest.contains(inst->In(0).GetType()))
            module->Connect(*latest[inst->In(0).GetType()], inst->In(0));
        if (inst->OutputCount() > 0)
            latest[inst->Out(0).GetType()] = &inst->Out(0);
    }
}

} // namespace

Picture& Picture::AddTo(const Recipe& module, ::Colour colour)
{
    Picture& picture = module.Add(kKind).As<Picture>();
    // The image always has the same size, so two pictures of one colour are equal and end up with
    // the same bitmap.
    picture.bitmap =
        picture.GetSynth().Service<CBitmapStore>().AddShared(std::make_shared<CVLBitmap>(Image({3, 2}, colour)));
    return picture;
}

const ComponentFactory& FileFixture::Factory()
{
    // Made at the first call and kept until the program ends, so it outlives the synths that are
    // built with it.
    static const FactoryWithPictures factory;
    return factory;
}

void FileFixture::FillWithEverything()
{
    const Recipe voice = root.Module({}, "Voice"), filter = voice.Module({}, "Filter"),
                 clock = root.Module({}, "Clock");
    for (const Recipe& module : {root, voice, filter})
        module->Panels().EnableWiring(PanelKind::Front);
    voice->Panels().EnableWiring(PanelKind::Properties);
    voice->SetSyncId(7);
    filter->Flags().locked = true;

    filter.Input(Stream, {}, "In") >> filter.Add(Kind::Glide) >> filter.Output(Stream, {}, "Out");
    // "Sound" comes from the root, one level above this module. "Tick", further down, comes from
    // `clock`, a module beside this one, and is received one level deeper.
    voice.WirelessIn(Mono, {}, "Sound") >> filter >> voice.Output(Mono);
    root.Add(Kind::Sine) >> root.WirelessOut(Mono, {}, "Sound");
    const Ingredient output = voice >> root.Output(Mono);
    // Gives the link a bend, so that there is a link whose course has to be saved too.
    output->In(0).Links()[0]->BendPoints().Add({20, 30});

    clock.Add(Kind::ModuleWirelessOutput, {}, "Tick").Typed(Trigger);
    filter.WirelessIn(Trigger, {}, "Tick");

    const Ingredient child = root.Add(Kind::Pointer) >> root.Add(Kind::Child);
    // The text is the name of the module made above.
    root.Add(Kind::String).Holding("Voice") >> child[1] >> root.Add(Kind::Reference);
    filter.Add(Kind::StringVariable).Holding("Cutoff");
    clock.Add(Kind::Float).Holding(0.5) >> clock.Add(Kind::Code).Holding("streamin a; streamout b; b = a * 2;");

    Picture::AddTo(filter, ::Colour{0x80FF4000});
    Picture::AddTo(root, ::Colour{0xFF2040C0});
    FillWithEveryKind(root);
    root.Finish();
}
