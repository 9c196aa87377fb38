// Edits and their history, on a schematic that plays.
#include "components/dsp/memory/mem.h"
#include "editor/editing/clipping.h"
#include "editor/editing/schematic_modifier.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/offline/offline_hardware.h"
#include "model/contents/contents_look.h"
#include "model/messages/midi_message.h"
#include "model/module/ports.h"
#include "model/wiring/can_link.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "platform/threads/timer.h"
#include "platform/threads/ui_thread.h"
#include "support/fixtures.h"
#include "support/harmless_kinds.h"
#include "support/schematic.h"
#include "support/time_limit.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <random>

namespace {

using Type = ConnectorType;

template <class Items>
InstList Pointers(const Items& items)
{
    InstList list;
    for (const auto& item : items)
        list.push_back(&*item);
    return list;
}

class Editing : public testing::Test {
protected:
    void SetUp() override
    {
        GetAppSettings().fileCompression = false;
        Start(std::make_unique<CSynth>(GetComponentFactory()));
    }

    void TearDown() override { GetAppSettings().fileCompression = true; }

    void Start(std::unique_ptr<CSynth> schematic)
    {
        edit.reset();
        synth = std::move(schematic);
        edit.emplace(*synth);
    }

    void OpenSynth()
    {
        Start(OpenModuleFile(GetPluginFolder() + "/../examples/synth.vlm", GetComponentFactory()).synth);
    }

    CInstCustom& Root() const { return synth->Root(); }
    Bytes File() const { return SaveModuleFile(Root(), {}); }
    CInst& Place(Kind kind, Point at = {10, 10}) { return edit->Place(Root(), kind, at); }

    void TypeInto(CInst& inst, const std::string& text)
    {
        const StringArray before = inst.PropGetValues();
        synth->SetCurrentModule(*inst.GetParent());
        edit->OnEditStarted();
        inst.PropSetValues({text});
        edit->OnEditFinished(inst, before);
    }

    CInst& Number(const std::string& text, Point at = {2, 2})
    {
        CInst& box = Place(Kind::Float, at);
        TypeInto(box, text);
        return box;
    }

    /// The peak of the next few buffers.
    float Loudness()
    {
        float peak = 0;
        for (int buffer = 0; buffer < 16; ++buffer) {
            const Bytes data = hardware.PlayBuffer().data;
            for (const float sample :
                 std::span(reinterpret_cast<const float*>(data.data()), data.size() / sizeof(float)))
                peak = std::max(peak, std::abs(sample));
        }
        return peak;
    }

    OfflineHardware hardware{{}};
    HardwareScope scope{hardware};
    std::unique_ptr<CSynth> synth;
    std::optional<CSchematicModifier> edit;
};

/// For an edit that may as well be refused.
void Try(const std::function<void()>& edit)
{
    try {
        edit();
    } catch (const Refusal&) {
    }
}

/// Does what a restless user might.
class Monkey {
public:
    Monkey(CSchematicModifier& edit, std::span<const Kind> kinds, unsigned seed)
        : m_edit(edit), m_kinds(kinds), m_random(seed)
    {
    }

    void Act(const std::function<void(CInst&, std::string)>& type)
    {
        std::vector<CInstCustom*> modules;
        m_edit.GetSynth().Root().ForEachModule([&](CInstCustom& module) { modules.push_back(&module); });
        CInstCustom& module = *Any(modules);
        m_edit.GetSynth().SetCurrentModule(module);
        const InstList insts = Pointers(module.Insts());
        const LinkList links = module.Contents().Links();
        const bool isCrowded = m_edit.GetSynth().Root().CountComponents() > 70;
        if (insts.size() < 3 && !isCrowded)
            return void(m_edit.Place(module, Any(m_kinds), Spot()));
        if (insts.empty())
            return;

        CInst& inst = *Any(insts);
        InstList some = {&inst};
        std::ranges::copy_if(insts, std::back_inserter(some),
                             [&](CInst* each) { return each != &inst && Below(4) == 0; });
        switch (isCrowded && Below(2) ? 0 : Below(22)) {
        case 0: return m_edit.Delete({isCrowded ? some : InstList{&inst}});
        case 1: return m_edit.Move(some, {Below(21) - 10, Below(21) - 10});
        case 2: return inst.IsSizeable() ? m_edit.Resize(inst, {4 + Below(20), 3 + Below(12)}) : void();
        case 3: return void(m_edit.MakeModule(some));
        case 4: return void(m_edit.Paste(*Any(modules), MakeClipping(some), Spot()));
        case 5: return void(m_edit.PasteSynchronised(*Any(modules), some, Spot()));
        case 6: return m_edit.SetLabelText(inst, Any(kLabels));
        case 7: return m_edit.ChooseType(inst, Any(kTypes));
        case 8: return type(inst, NewTextFor(inst));
        case 9: return links.empty() ? void() : m_edit.Delete({{}, {Any(links)}});
        case 10: return links.empty() ? void() : m_edit.Bend(*Any(links), {Spot(), Spot()});
        case 11: return links.empty() ? void() : m_edit.SetOrder(*Any(links), Below(2));
        case 12:
            if (CLink* link = links.empty() ? nullptr : Any(links);
                link && inst.InputCount() > 0 && !ClosesSlowLoop(link->Start(), inst))
                m_edit.Replug(*link, *Any(inst.Inputs()));
            return;
        case 13:
            return m_edit.EditWithCopies("Panel", module,
                                         [](CInst& each) { each.AsModule()->Panels().ToggleWiring(PanelKind::Front); });
        case 14: return void(Below(3) ? m_edit.Undo() : m_edit.Redo());
        case 15:
        case 16: return void(m_edit.Place(module, Any(m_kinds), Spot()));
        default: return LinkFrom(inst, insts);
        }
    }

    /// Fills a module with components that are well linked.
    void Furnish(CInstCustom& module, int count)
    {
        for (int placed = 0; placed < count; ++placed)
            Try([&] { m_edit.Place(module, Any(m_kinds), Spot()); });
        const InstList insts = Pointers(module.Insts());
        for (int tries = 0; tries < 8 * count; ++tries)
            Try([&] { LinkFrom(*Any(insts), insts); });
    }

private:
    static constexpr Type kTypes[] = {Type::Template, Type::Float, Type::Stream, Type::Mono, Type::Midi, Type::View};
    static constexpr const char* kLabels[] = {"", "a", "b", "a\\ncaption"};
    static constexpr const char* kPrograms[] = {"streamin a; streamout b; b = a * 0.5;", "streamout b; b = 0.25;",
                                                "streamin c; streamin a; streamout b; b = a + c;"};

    int Below(int count) { return m_random() % count; }
    Point Spot() { return {Below(60), Below(60)}; }
    template <class Items>
    auto Any(const Items& items) -> decltype(items[0])
    {
        return items[Below(std::size(items))];
    }

    /// Never the one that it has: typing that again sends triggers, but is no edit.
    std::string NewTextFor(const CInst& inst)
    {
        const std::string number = std::to_string(++m_typed);
        if (inst.GetKind() == Kind::Code)
            return Any(kPrograms) + ("// " + number);
        return inst.GetKind() == Kind::String && Below(2) ? "a,b," + number : number + ".0123456789";
    }

    /// Streams may run in circles. An event that does so takes a thousand rounds to freeze, which the loops' own tests
    /// see to.
    static bool ClosesSlowLoop(const CInstOutput& start, const CInst& sink)
    {
        std::vector<const CInst*> reached{&sink};
        for (size_t i = 0; i < reached.size(); ++i)
            for (const auto& output : reached[i]->Outputs())
                for (const CLink* link : output->Links())
                    if (std::ranges::count(reached, &link->End().GetOwner()) == 0)
                        reached.push_back(&link->End().GetOwner());
        return !IsStream(start.GetType()) && std::ranges::count(reached, &start.GetOwner()) > 0;
    }

    void LinkFrom(CInst& source, const InstList& insts)
    {
        for (int tries = 0; tries < 10 && source.OutputCount() > 0; ++tries) {
            CInstOutput& start = *Any(source.Outputs());
            if (CInst& sink = *Any(insts); sink.InputCount() > 0)
                if (CInstInput& end = *Any(sink.Inputs());
                    WhyNotLink(start, end).empty() && !ClosesSlowLoop(start, sink))
                    return m_edit.Link(start, end);
        }
    }

    CSchematicModifier& m_edit;
    std::span<const Kind> m_kinds;
    std::mt19937 m_random;
    int m_typed = 1000;
};

} // namespace

TEST_F(Editing, AnOutputPortSoundsWithoutDevicesInTheFile)
{
    CInst& sine = Place(Kind::Sine);
    edit->Link(Number("0.05").Out(0), sine.In(0));
    edit->Link(sine.Out(0), Place(Kind::ModuleOutput).In(0));
    EXPECT_NEAR(Loudness(), 1, 0.01);
    EXPECT_EQ(LoadModuleFile(File(), GetComponentFactory()).synth->Root().Insts().size(), 3u);

    edit->Undo();
    EXPECT_EQ(Loudness(), 0);
    EXPECT_EQ(Root().Out(0).GetType(), Type::Template);
    edit->Redo();
    EXPECT_NEAR(Loudness(), 1, 0.01);
}

TEST_F(Editing, UndoPutsBackWhatALinkOverwroteAndKeepsWhatChangedSince)
{
    CInst &source = Number("1"), &held = Number("440.000031"), &knob = Number("5"), &power = Place(Kind::FloatPower);
    edit->Link(held.Out(0), power.In(1));
    edit->Link(source.Out(0), power.In(0));
    edit->Link(source.Out(0), held.In(0));
    knob.PropSetValues({"6"});
    edit->Undo();

    EXPECT_EQ(held.Out(0).GetFloat(held.NewTriggerId()), 440.000031f);
    EXPECT_FLOAT_EQ(power.Out(0).GetFloat(held.NewTriggerId()), 440.000031f);
    EXPECT_EQ(knob.PropGetValues().front(), "6");
}

TEST_F(Editing, SamplesAreNotCopiedForAnEditAndRecordingIsNoPartOfIt)
{
    CInst &buffer = Place(Kind::MemCreate), &size = Number("100000000"), &button = Place(Kind::TriggerButton);
    const auto samples = [&] { return buffer.R2L_GetMem(buffer.NewTriggerId(), 0); };
    edit->Link(size.Out(0), buffer.In(0));
    edit->Link(button.Out(0), buffer.In(1));
    ASSERT_TRUE(samples());

    const std::clock_t start = std::clock();
    edit->Move({&size}, {1, 1});
    edit->Undo();
    EXPECT_LT(std::clock() - start, kASecondOfWork / 20);

    const StringArray before = size.PropGetValues();
    edit->OnEditStarted();
    samples()->Data().back() = 7;
    size.PropSetValues({"8"});
    edit->OnEditFinished(size, before);
    edit->Undo();
    EXPECT_EQ(samples()->Data().back(), 7);

    edit->Link(button.Out(0), buffer.In(2)); // which deletes them
    ASSERT_FALSE(samples());
    edit->Undo();
    ASSERT_TRUE(samples());
    EXPECT_EQ(samples()->Size(), 100'000'000);
    EXPECT_EQ(samples()->Data().back(), 7);
}

TEST_F(Editing, AStoredPictureIsNotCopiedForAnEditAndComesBack)
{
    const ScratchFolder folder;
    std::vector<Colour> noise(128 * 128);
    std::ranges::generate(noise, [random = std::mt19937(1)]() mutable { return Colour{uint32_t(random())}; });
    WriteFile(folder / "noise.png", Image({128, 128}, noise).EncodePng());
    CInst &path = Place(Kind::String), &picture = Place(Kind::BitmapLoad), &held = Place(Kind::BitmapSampleAndHold);
    CInst& encoder = Place(Kind::String);
    TypeInto(path, folder / "noise.png");
    TypeInto(encoder, "png");
    edit->Link(path.Out(0), picture.In(0));
    edit->Link(encoder.Out(0), held.In(2));
    edit->Link(picture.Out(0), held.In(0));
    edit->Link(path.Out(0), held.In(1));
    picture.L2R_Trigger(picture.NewTriggerId(), 1);
    held.L2R_Trigger(held.NewTriggerId(), 1);
    const Bytes before = File();
    ASSERT_GT(before.size(), noise.size());
    EXPECT_LT(InstContent::Of(held).record.size(), 100u);

    picture.L2R_Trigger(picture.NewTriggerId(), 2);
    TypeInto(path, "none"); // so it samples no picture
    ASSERT_LT(File().size(), noise.size());
    edit->Undo();
    EXPECT_EQ(File(), before);
}

TEST_F(Editing, UndoGivesNoOrdersButWorksOutWhatFollowsFromAValue)
{
    const ScratchFolder folder;
    const std::string file = folder / "saved.txt";
    CInst &path = Place(Kind::String), &saver = Place(Kind::TextSave), &held = Place(Kind::FloatSampleAndHold);
    CInst &source = Number("1"), &between = Place(Kind::FloatToTrigger);
    TypeInto(path, file);
    edit->Link(path.Out(0), saver.In(1));
    edit->Link(source.Out(0), held.In(0));
    edit->Link(source.Out(0), held.In(1));
    edit->Link(between.Out(0), saver.In(2));
    edit->Link(source.Out(0), between.In(0));
    TypeInto(source, "2");
    ASSERT_TRUE(std::filesystem::remove(file));

    edit->Undo();
    EXPECT_EQ(held.Out(0).GetFloat(held.NewTriggerId()), 1);
    EXPECT_FALSE(std::filesystem::remove(file)) << "by a value";
    edit->Undo();
    edit->Redo();
    EXPECT_FALSE(std::filesystem::remove(file)) << "by a link";
    TypeInto(source, "3");
    EXPECT_TRUE(std::filesystem::remove(file));
}

TEST_F(Editing, ARefusedEditSaysWhyAndChangesNothing)
{
    CInst &sine = Place(Kind::Sine), &box = Number("1"), &edge = Place(Kind::Float, {250, 40});
    CInst& wide = Place(Kind::Float, {230, 40});
    edit->Link(box.Out(0), sine.In(0));
    const Bytes clipping = MakeClipping({&sine, &box});
    while (Root().Insts().size() < 254)
        Root().AddInst(Kind::FloatAdd, {});
    const Bytes file = File();

    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { edit->Link(sine.Out(0), box.In(0)); }, "Stream can't be linked to Float"},
        {[&] { edit->Link(box.Out(0), sine.In(0)); }, "linked already"},
        {[&] {
             edit->Move({&sine, &edge}, {6, 0});
         },
         "256 squares"},
        {[&] {
             edit->Resize(wide, {40, 2});
         },
         "256 squares"},
        {[&] { edit->Paste(Root(), clipping, {}); }, "255 components"},
        {[&] { edit->Bend(*box.Out(0).Links()[0], std::vector<Point>(256)); }, "255 times"},
        {[&] { Place(Kind::ToParentGui); }, "schematic itself none"},
    };
    for (const auto& [step, reason] : cases) {
        EXPECT_THAT(step, testing::ThrowsMessage<Refusal>(testing::HasSubstr(reason)));
        EXPECT_TRUE(File() == file) << reason;
    }
    EXPECT_EQ(edit->History().NextToUndo()->GetName(), "Link");
}

TEST_F(Editing, AModuleMadeOfASelectionDoesWhatTheSelectionDid)
{
    const Recipe root(*synth);
    const auto text = [&](const char* held, int row) { return root.Add(Kind::String, {4, row}).Holding(held); };
    const auto a = text("a", 4), b = text("b", 8), c = text("c", 12), joined = text("", 16), result = text("", 20);
    b >> joined, a >> joined, c >> joined;
    joined >> result, a >> result;
    const Bytes before = File();

    CInstCustom& module = edit->MakeModule({&*a, &*joined});
    EXPECT_EQ(std::pair(module.InputCount(), module.OutputCount()), std::pair(2, 2));
    b.Holding("B");
    EXPECT_EQ(result->PropGetValues().front(), "Baca");
    b.Holding("b");
    edit->Undo();
    EXPECT_TRUE(File() == before);
}

TEST_F(Editing, WhatGoesIntoAModuleWorksOutItsValueFromTheInputsThatStayOutside)
{
    CInst &power = Place(Kind::FloatPower), &sum = Place(Kind::FloatAdd);
    edit->Link(Number("3").Out(0), power.In(0));
    edit->Link(Number("2").Out(0), power.In(1));
    edit->Link(power.Out(0), sum.In(0));
    edit->MakeModule({&power});
    EXPECT_EQ(sum.Out(0).GetFloat(sum.NewTriggerId()), 8);
}

TEST_F(Editing, SynchronisedCopiesShareEditsButNotTheirPlaces)
{
    CInstCustom& first = edit->MakeModule({&Number("1")});
    CInstCustom& second = *edit->PasteSynchronised(Root(), {&first}, {40, 4}).front()->AsModule();
    CInstCustom& plain = *edit->Paste(Root(), MakeClipping({&first}), {80, 4}).front()->AsModule();

    CInst& port = edit->Place(second, Kind::ModuleOutput, {40, 4});
    edit->Link(second.Insts()[0]->Out(0), port.In(0));
    TypeInto(*second.Insts()[0], "7");
    edit->Move({&second}, {0, 10});
    ASSERT_EQ(first.OutputCount(), 1);
    EXPECT_EQ(first.Out(0).GetFloat(first.NewTriggerId()), 7);
    EXPECT_NE(first.GetPos().y, second.GetPos().y);
    EXPECT_EQ(plain.OutputCount(), 0);

    first.Flags().syncSuspended = true;
    edit->Place(first, Kind::Sine, {});
    first.Flags().syncSuspended = false;
    edit->Place(second, Kind::Float, {});
    EXPECT_FALSE(first.IsSynced());
}

TEST_F(Editing, ADamagedClippingIsRefusedOrPastedAndLeavesNothingBehind)
{
    CInst& sine = Place(Kind::Sine);
    edit->Link(Number("1").Out(0), sine.In(0));
    CInstCustom& module = edit->MakeModule({&sine});
    const Bytes clipping = MakeClipping(Pointers(Root().Insts())), file = File();
    for (size_t at = 0; at < clipping.size(); ++at) {
        Bytes damaged = clipping;
        damaged[at] ^= 0x81;
        for (const ByteSpan bytes : {ByteSpan(damaged), ByteSpan(clipping).first(at)}) {
            try {
                edit->Paste(module, bytes, {4, 4});
                edit->Undo();
            } catch (const Refusal&) {
            }
            ASSERT_TRUE(File() == file) << at;
        }
    }
    TakeMessages();
}

TEST_F(Editing, MovingAndTypingANumberLeaveAHeldNoteAlone)
{
    OpenSynth();
    CInst& box = Number("1", {200, 200});
    edit->Undo(); // what could have been redone is dropped by the next edit
    synth->Service<SynthMidi>().SendFromKeyboard({MidiMessage::kNoteOn, 1, 60, 100});
    ASSERT_GT(Loudness(), 0.01);

    edit->Move(Pointers(Root().Insts()), {1, 1});
    edit->Move({Root().InPorts().front()}, {0, 50});
    TypeInto(box, "2");
    edit->SetLabelText(box, "Two");
    edit->Undo(), edit->Undo(), edit->Redo();
    for (int tenth = 0; tenth < 5; ++tenth)
        EXPECT_GT(Loudness(), 0.01);

    edit->Delete({{&box}});
    Loudness();
    EXPECT_LT(Loudness(), 0.001);
}

TEST_F(Editing, DeletingAnythingOfTheSynthIsUndoneByteForByte)
{
    OpenSynth();
    const Bytes file = File();
    InstList all;
    Root().ForEachModule(
        [&](CInstCustom& module) { std::ranges::copy(Pointers(module.Insts()), std::back_inserter(all)); });
    std::ranges::shuffle(all, std::mt19937(1));
    for (CInst* inst : all | std::views::take(CountFromEnvironment("DELETIONS", 6))) {
        edit->Delete({{inst}});
        edit->Undo();
        ASSERT_TRUE(File() == file) << inst->GetName() << " in " << inst->GetParent()->GetLabel();
    }
}

TEST_F(Editing, RandomActionsAreAllUndoneAndRedoneByteForByte)
{
    static constexpr Kind kKinds[] = {
        Kind::Float,          Kind::Float,         Kind::Int,          Kind::String,         Kind::FloatAdd,
        Kind::FloatPower,     Kind::Sine,          Kind::StreamAdd,    Kind::StreamMultiply, Kind::FloatSampleAndHold,
        Kind::ModuleInput,    Kind::ModuleOutput,  Kind::ModuleOutput, Kind::Module,         Kind::ModuleGui,
        Kind::WirelessOutput, Kind::WirelessInput, Kind::Code,         Kind::Selector,       Kind::MidiToVoices,
        Kind::VoicesToPoly,   Kind::PolyToMono,    Kind::BusCreate,    Kind::BusExtract,     Kind::YDragAccumulate,
    };
    constexpr int kActionsPerSchematic = 250;
    const int first = CountFromEnvironment("FIRST_SEED", 1);
    for (int seed = first; seed < first + CountFromEnvironment("RANDOM_ACTIONS", 500) / kActionsPerSchematic; ++seed) {
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        CInst& sine = Place(Kind::Sine);
        edit->Link(Number("0.05").Out(0), sine.In(0));
        edit->Link(sine.Out(0), Place(Kind::ModuleOutput).In(0));
        edit->PasteSynchronised(Root(), {&edit->MakeModule({&sine})}, {30, 30});
        Start(LoadModuleFile(File(), GetComponentFactory()).synth);

        const Bytes start = File();
        Monkey monkey(*edit, kKinds, seed);
        for (int action = 0; action < kActionsPerSchematic; ++action) {
            const Bytes before = File();
            try {
                monkey.Act([&](CInst& inst, std::string text) { TypeInto(inst, text); });
            } catch (const Refusal& refusal) {
                ASSERT_TRUE(File() == before) << "seed " << seed << ", action " << action << ": " << refusal.what();
            }
            hardware.PlayBuffer();
        }
        while (edit->Redo()) {
        }
        const Bytes end = File();
        while (edit->Undo())
            hardware.PlayBuffer();
        ASSERT_TRUE(File() == start) << "seed " << seed;
        EXPECT_FALSE(synth->IsModified());
        EXPECT_NEAR(Loudness(), 1, 0.01);
        while (edit->Redo())
            hardware.PlayBuffer();
        ASSERT_TRUE(File() == end) << "seed " << seed;
    }
    TakeMessages(); // of streams that were linked in circles
}

TEST_F(Editing, RandomActionsWithAllKindsBreakNothingAndEndWithinASecond)
{
    constexpr int kActionsPerSchematic = 100;
    constexpr int kKindsPerSchematic = 24; // among fewer kinds, more links fit
    const int first = CountFromEnvironment("FIRST_SEED", 1);
    for (int seed = first; seed < first + CountFromEnvironment("RANDOM_ACTIONS", 200) / kActionsPerSchematic; ++seed) {
        SCOPED_TRACE(seed);
        std::vector kinds = {Kind::Float, Kind::Int, Kind::String, Kind::ModuleOutput, Kind::ModuleGui};
        std::ranges::sample(HarmlessKinds(), std::back_inserter(kinds), kKindsPerSchematic, std::mt19937(seed));

        SimulatedTime time;
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        Monkey monkey(*edit, kinds, seed);
        CInst &keys = Place(Kind::MidiToVoices), &voices = Place(Kind::VoicesToPoly), &sum = Place(Kind::PolyToMono);
        edit->Link(Place(Kind::MidiInPort).Out(0), keys.In(0));
        edit->Link(keys.Out(0), voices.In(0));
        edit->Link(voices.Out(0), sum.In(0));
        edit->Link(sum.Out(0), Place(Kind::ModuleOutput).In(0));
        monkey.Furnish(Root(), 30);

        Image picture({160, 120});
        for (int16_t action = 0; action < kActionsPerSchematic; ++action) {
            const std::clock_t start = std::clock();
            Try([&] { monkey.Act([&](CInst& inst, std::string text) { TypeInto(inst, text); }); });
            EXPECT_LT(std::clock() - start, kASecondOfWork) << "action " << action;

            const int16_t note = 60 + action % 5, velocity = action % 3 * 50;
            synth->Service<SynthMidi>().SendFromKeyboard({MidiMessage::kNoteOn, 1, note, velocity});
            hardware.PlayBuffer();
            time.Advance(std::chrono::milliseconds(10));
            RunPendingUiWork();
            if (action % 10 == 0) {
                Graphics graphics(picture);
                synth->GetCurrentModule().SetZoom(2);
                synth->GetCurrentModule().DrawContents(graphics, {});
            }
        }
        EXPECT_NO_THROW(LoadModuleFile(File(), GetComponentFactory()));
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        TakeMessages();
    }
}
