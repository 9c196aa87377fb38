// Every kind of component with something at each of its inputs. Whatever is edited, it answers as before.
#include "components/dsp/memory/mem.h"
#include "editing_fixture.h"
#include "editor/editing/clipping.h"
#include "model/module/host_kinds.h"
#include "model/module/ports.h"
#include "model/wiring/can_link.h"
#include "model/wiring/stream_types.h"
#include "platform/text/text.h"
#include "platform/threads/ui_thread.h"
#include "support/harmless_kinds.h"

#include <random>

namespace {

using K = Kind;
using Type = ConnectorType;

/// What feeds the inputs that a text can't.
constexpr std::pair<Type, K> kSources[] = {
    {Type::Bitmap, K::BitmapCreate},
    {Type::BitmapArray, K::BitmapArrayFromBitmap},
    {Type::ColourMatrix, K::ColourMatrix},
    {Type::Mem, K::FloatArrayToMem},
    {Type::MemArray, K::MemToMemArray},
    {Type::Midi, K::MidiEvent},
    {Type::PointArray, K::GraphToPointArray},
    {Type::Preset, K::PresetManager},
    {Type::View, K::ModuleGui},
};

/// They answer with a log, an address or cycles, or with the size of their module's box. No record holds what a trigger
/// has done to the last two, so undo can't take it back.
constexpr K kFickle[] = {
    K::Debug,     K::MessageLog,          K::MemToInteger, K::SignalAnalyser,
    K::ModuleGui, K::ModulePropertiesGui, K::FloatStack,   K::WaveFile,
};
/// No file holds what their triggers have done.
constexpr K kNotSaved[] = {K::AreaSampleAndHold, K::BitmapCreate, K::BitmapResize, K::BitmapSize,
                           K::BitmapToArgb,      K::DrawToBitmap, K::IntLoop,      K::MacAddress,
                           K::MidiInSelect,      K::MidiSplitter, K::SfzParser,    K::StateMachine};

class EveryKind : public Editing {
protected:
    void Build(K kind)
    {
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        const Recipe root(*synth);
        const Ingredient inst = root.Add(kind);
        inst->SetLabel("X");
        Feed(root, *inst);
        root.Finish();
        for (const char* text : {"2", "1,0.5,3,2"}) // so that whatever acts on triggers has acted
            for (CInst* box : Boxes())
                box->PropSetValues({text});
    }

    CInst& X() const
    {
        CInst* found = nullptr;
        Root().ForEachModule([&](CInstCustom& module) {
            for (const auto& inst : module.Insts())
                found = inst->GetLabel() == "X" ? inst.get() : found;
        });
        return *found;
    }

    InstList Boxes() const
    {
        InstList boxes = Pointers(Root().Insts());
        std::erase_if(boxes, [](CInst* inst) { return inst->GetKind() != K::String || !inst->GetLabel().empty(); });
        return boxes;
    }

    StringArray Look() const
    {
        RunPendingUiWork();
        StringArray seen = X().PropGetValues();
        for (const auto& output : X().Outputs())
            seen.push_back(Answer(*output));
        return seen;
    }

private:
    static void Feed(const Recipe& root, CInst& inst)
    {
        for (int in = 0; in < std::min(inst.InputCount(), 16); ++in) {
            const Type type = inst.GetInput(in)->GetType();
            const auto source = std::ranges::find(kSources, type, &std::pair<Type, K>::first);
            if (source != std::end(kSources) && source->second != inst.GetKind()) {
                CInst* gui = type == Type::View ? root->FindChildByKind(source->second) : nullptr;
                const Ingredient other = gui ? Ingredient(*gui) : root.Add(source->second);
                if (type != Type::View && type != Type::Preset)
                    Feed(root, *other);
                other >> Ingredient(inst)[in];
            } else if (CanLink(Type::String, type) && !IsStream(type)) {
                root.Add(K::String).Holding("1") >> Ingredient(inst)[in];
            }
        }
    }

    static std::string Answer(CInstOutput& output)
    {
        CInst& inst = output.GetOwner();
        const int id = inst.NewTriggerId(), out = output.GetIndex();
        if (output.GetType() == Type::Bitmap) {
            const Image* picture = inst.R2L_GetBitmap(id, out);
            return picture ? ToHex(picture->EncodePng()) : "";
        }
        if (output.GetType() == Type::Mem) {
            const CMem* mem = inst.R2L_GetMem(id, out);
            return mem ? ToHex(mem->Data()) : "";
        }
        if (output.GetType() == Type::Area) {
            const RectF area = inst.R2L_GetArea(id, out).value_or(RectF());
            return Format("%g %g %g %g", area.x, area.y, area.width, area.height);
        }
        if (output.GetType() == Type::Colour)
            return Format("%08X", inst.R2L_GetColor(id, out).value_or(Colour()).argb);
        return IsStream(output.GetType()) ? "" : output.GetString(id);
    }
};

} // namespace

TEST_F(EveryKind, AnswersAsBeforeAfterEveryEdit)
{
    for (const K kind : HarmlessKinds()) {
        if (StandInFor(kind) || std::ranges::count(kFickle, kind) > 0)
            continue;
        Build(kind);
        SCOPED_TRACE(X().GetName());
        const StringArray before = Look();
        const auto undo = [&](const char* edited) {
            edit->Undo();
            EXPECT_EQ(Look(), before) << edited << " and undone";
        };
        const auto makeModule = [&](CInst& inst) {
            if (dynamic_cast<CInstPort*>(&inst) || inst.GetKind() == K::ModuleWirelessOutput) // they stay outside
                return;
            edit->MakeModule({&inst});
            EXPECT_EQ(Look(), before) << "a module made of " << inst.GetName();
            undo("a module made");
        };
        edit->Delete({{&X()}});
        undo("deleted");
        makeModule(X());
        for (size_t box = 0; box < Boxes().size(); ++box) {
            makeModule(*Boxes()[box]);
            edit->Delete({{Boxes()[box]}});
            undo("a source deleted");
            TypeInto(*Boxes()[box], "0");
            undo("typed");
        }
        if (std::ranges::count(kNotSaved, kind) > 0)
            continue;
        try {
            const InstList all = Pointers(Root().Insts());
            edit->Paste(Root(), MakeClipping(all), {100, 100});
            edit->Delete({all});
            EXPECT_EQ(Look(), before) << "pasted";
        } catch (const Refusal&) { // there can be only one of them
        }
        Start(LoadModuleFile(File(), GetComponentFactory()).synth);
        EXPECT_EQ(Look(), before) << "opened";
    }
    TakeMessages();
}

TEST_F(EveryKind, KeepsWhatIsSavedWhenALoadTriggersIt)
{
    constexpr int kDevice = 1; // of which a MIDI In Select tells on loading
    constexpr int kStates = 40, kTextsBetween = 8;
    const ScratchFolder folder;
    StringArray texts = {"0", "1", "2", "1,0.5,3,2"};
    for (const auto& [name, file] : {std::pair{"a.wav", "52494646 26000000 57415645  666D7420 10000000 0100 0100"
                                                        "44AC0000 88580100 0200 1000  64617461 02000000 FF7F"},
                                     {"a.wt", "76617774 01000000 0100 0000  0000803F"}}) {
        WriteFile(folder / name, FromHex(file));
        texts.push_back(folder / name);
    }
    WriteFile(folder / "a.png", Image({1, 1}).EncodePng());
    texts.push_back(folder / "a.png");

    std::mt19937 random(1);
    const auto anyText = [&] { return StringArray{texts[random() % texts.size()]}; };
    for (const K kind : HarmlessKinds()) {
        for (int in = 0; Build(kind), in < X().InputCount(); ++in) {
            const Type type = X().In(in).GetType();
            if (StandInFor(kind) || IsStream(type) || !CanLink(Type::Int, type))
                continue;
            edit->Link(Place(K::MidiInSelect).Out(kDevice), X().In(in));
            const InstList boxes = Boxes();
            for (int state = 0; state < kStates; ++state) {
                for (int i = 0; i < kTextsBetween; ++i)
                    boxes[random() % boxes.size()]->PropSetValues(anyText());
                if (state % 2 == 1)
                    X().PropSetValues(anyText());
                const Bytes file = File();
                const LoadedModule opened = ReadModuleFile(file, GetComponentFactory());
                EXPECT_TRUE(SaveModuleFile(opened.synth->Root(), {}) == file) << X().GetName() << " " << in;
            }
        }
    }
    TakeMessages();
}
