// "It plays on while you change it."
#include "editing_fixture.h"
#include "monkey.h"

#include "catalogue/symbol.h"
#include "editor/editing/clipping.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/streams/poly/poly_source.h"
#include "engine/streams/sound_output.h"
#include "engine/streams/stream_engine.h"
#include "model/bases/option_selector.h"
#include "model/messages/midi_message.h"
#include "model/module/ports.h"
#include "platform/threads/ui_thread.h"
#include "support/probe.h"
#include "support/sound/organ.h"

#include <random>
#include <set>

namespace {

/// A chord on an organ with an echo, and the tail of a key that is up already.
class PlayingOn : public Editing {
protected:
    void OpenOrgan()
    {
        auto schematic = std::make_unique<CSynth>(GetComponentFactory());
        const Recipe root(*schematic), organ = root.Module();
        BuildOrgan(organ);
        const Ingredient echo = root.Add(Kind::StreamAdd), delay = root.Add(Kind::Delay);
        const Ingredient half = root.Add(Kind::StreamMultiply);
        root.Input(ConnectorType::Midi) >> organ >> echo >> delay >> half >> echo[1];
        root.Add(Kind::Float).Holding(0.5) >> half[1];
        root.Add(Kind::Int).Holding(5000) >> delay["NS"];
        echo >> root.Output(ConnectorType::Mono);
        root.Finish();
        Start(std::move(schematic));
        for (const int16_t key : {60, 64, 67, 72})
            Send(MidiMessage::kNoteOn, key);
        Play(50); // until the echo has come
        Send(MidiMessage::kNoteOff, 72);
    }

    /// What the Module Output plays.
    CInstOutput& Echo() { return Root().FindChildByKind(Kind::StreamAdd)->Out(0); }

    /// Another organ, which only the right channel plays.
    CInstCustom& AddOrganOnTheRight()
    {
        CInst& organ = *edit->Paste(Root(), MakeClipping({Root().FindChildByKind(Kind::Module)}), {40, 40}).front();
        edit->Link(Root().InPorts().front()->Out(0), organ.In(0));
        edit->Link(organ.Out(0), Place(Kind::ModuleOutput, {60, 200}).In(0));
        return *organ.AsModule();
    }

    void Send(MidiMessage::Status status, int16_t key)
    {
        synth->Service<SynthMidi>().SendFromKeyboard({status, 1, key, 100});
    }

    /// One of the devices that the editor plugs in.
    CInstOptionSelector& Hidden(Kind kind)
    {
        return static_cast<CInstOptionSelector&>(*edit->Devices().Rack().FindChildByKind(kind));
    }

    std::map<Kind, std::set<int>> TickedDevices()
    {
        std::map<Kind, std::set<int>> ticked;
        for (const auto& device : edit->Devices().Rack().Insts())
            ticked[device->GetKind()] = Hidden(device->GetKind()).SelectedOptions();
        return ticked;
    }

    /// The left channel.
    std::vector<float> Play(int buffers)
    {
        std::vector<float> sound;
        for (; buffers > 0; --buffers) {
            std::ranges::copy(hardware.PlayBuffer().Channel(0), std::back_inserter(sound));
            RunPendingUiWork();
        }
        return sound;
    }
};

TEST_F(PlayingOn, NoSampleDiffersWhateverIsEditedBesideTheSound)
{
    CInst *number = nullptr, *sine = nullptr, *port = nullptr;
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"place a value",
         [&] {
             number = &Place(Kind::Float, {2, 2});
         }},
        {"type into it", [&] { TypeInto(*number, "0.01"); }},
        {"place a stream",
         [&] {
             sine = &Place(Kind::Sine, {10, 2});
         }},
        {"link them", [&] { edit->Link(number->Out(0), sine->In(0)); }},
        {"undo that", [&] { edit->Undo(); }},
        {"redo it", [&] { edit->Redo(); }},
        {"move all",
         [&] {
             edit->Move(Pointers(Root().Insts()), {1, 1});
         }},
        {"name the organ", [&] { edit->SetLabelText(*Root().FindChildByKind(Kind::Module), "organ"); }},
        {"copy it",
         [&] {
             edit->Paste(Root(), MakeClipping({Root().FindChildByKind(Kind::Module)}), {40, 40});
         }},
        {"bend a link",
         [&] {
             edit->Bend(*Root().Contents().Links().front(), {{3, 3}, {5, 5}});
         }},
        {"another sound on the right",
         [&] {
             port = &Place(Kind::ModuleOutput, {60, 200});
             edit->Link(sine->Out(0), port->In(0));
         }},
        {"another pitch there", [&] { TypeInto(*number, "0.02"); }},
        {"make a module of it",
         [&] {
             edit->MakeModule({number, sine});
         }},
        {"undo that, too", [&] { edit->Undo(); }},
        {"delete it",
         [&] {
             edit->Delete({{number, sine, port}});
         }},
    };
    constexpr int kBuffers = 10;

    OpenOrgan();
    const std::vector<float> undisturbed = Play(3 * kBuffers * std::size(edits));
    ASSERT_GT(*std::ranges::max_element(undisturbed), 0.1f);

    OpenOrgan();
    auto expected = undisturbed.begin();
    const auto goesOn = [&] { return std::ranges::all_of(Play(kBuffers), [&](float x) { return x == *expected++; }); };
    for (const auto& [name, change] : edits) {
        change();
        ASSERT_TRUE(goesOn()) << name;
    }
    while (edit->Undo())
        ASSERT_TRUE(goesOn()) << "undone until "
                              << (edit->History().NextToUndo() ? edit->History().NextToUndo()->GetName() : "");
    while (edit->Redo())
        ASSERT_TRUE(goesOn()) << "redone until " << edit->History().NextToUndo()->GetName();
}

TEST_F(PlayingOn, AModuleOutputThatIsDraggedBelowAnotherMovesToTheRightChannel)
{
    OpenOrgan();
    edit->Link(Place(Kind::Sine).Out(0), Place(Kind::ModuleOutput, {60, 100}).In(0)); // of no pitch, so it is silent
    edit->Move({Root().OutPorts().front()}, {0, 120});
    EXPECT_THAT(Play(1), testing::Each(0));
}

TEST_F(PlayingOn, NothingIsLeftOfVoicesWhoseSourceIsDeleted)
{
    auto schematic = std::make_unique<CSynth>(GetComponentFactory());
    BuildOrgan(Recipe(*schematic));
    Recipe(*schematic).Finish();
    Start(std::move(schematic));
    Send(MidiMessage::kNoteOn, 60);
    Play(10);
    edit->Delete({{Root().FindChildByKind(Kind::VoicesToPoly)}});
    EXPECT_THAT(Play(1), testing::Each(0));
}

TEST_F(PlayingOn, AnIdleSourceOfVoicesBesideTheirOwnSilencesNoFile)
{
    auto schematic = std::make_unique<CSynth>(GetComponentFactory());
    BuildOrgan(Recipe(*schematic));
    Recipe(*schematic).Finish();
    Start(std::move(schematic));
    CInst* const voices = Root().FindChildByKind(Kind::VoicesToPoly);
    edit->Link(Place(Kind::VoicesToPoly).Out(0), Root().FindChildByKind(Kind::Sine)->In(1));
    edit->MakeModule({voices}); // which puts it behind the idle one in the file
    Start(LoadModuleFile(File(), GetComponentFactory()).synth);
    Send(MidiMessage::kNoteOn, 60);
    EXPECT_THAT(Play(10), testing::Contains(testing::Gt(0.1f)));
    EXPECT_THAT(TakeMessages(), testing::Each(testing::HasSubstr("only the first is heard")));
}

TEST_F(PlayingOn, ANameThatIsTypedForABusExtractIsHeardAtOnce)
{
    CInst &bus = Place(Kind::BusCreate), &extract = Place(Kind::BusExtract), &wanted = Place(Kind::String);
    CInst &names = Place(Kind::String), &code = Place(Kind::Code);
    TypeInto(names, "a,b");
    TypeInto(wanted, "a");
    TypeInto(code, "streamout y; float level; stage(0) { level = 0.5; } y = level;");
    edit->Link(names.Out(0), bus.In(0));
    edit->Link(wanted.Out(0), extract.In(0));
    edit->Link(*code.Outputs().back(), bus.In(2));
    edit->Link(bus.Out(0), extract.In(1));
    edit->Link(extract.Out(0), Place(Kind::ModuleOutput).In(0));
    for (const auto& [name, level] : {std::pair("b", 0.5f), std::pair("a", 0.0f)}) {
        TypeInto(wanted, name);
        EXPECT_EQ(Loudness(), level) << name;
    }
    for (const float level : {0.5f, 0.0f, 0.5f}) {
        level > 0 ? edit->Undo() : edit->Redo();
        EXPECT_EQ(Loudness(), level);
    }
}

TEST_F(PlayingOn, NoSampleOrDeviceDiffersBesideAComponentOfAnyKindThatIsPlacedAndUndone)
{
    OpenOrgan();
    const std::vector<float> undisturbed = Play(2 * GetAllSymbols().size());
    OpenOrgan();
    Hidden(Kind::MidiIn).ToggleOption(CInstXMidiIn::OptionOf(0));
    auto expected = undisturbed.begin();
    const auto goesOn = [&] { return std::ranges::all_of(Play(1), [&](float x) { return x == *expected++; }); };
    const auto devices = TickedDevices();
    for (const CSymbol* symbol : GetAllSymbols()) {
        try {
            const std::string name = Place(symbol->GetKind()).GetName();
            EXPECT_TRUE(goesOn()) << name << " is placed";
            edit->Undo();
            EXPECT_TRUE(goesOn()) << name << " is undone";
            EXPECT_EQ(TickedDevices(), devices) << name;
        } catch (const Refusal&) { // of a kind that is made in another way
        }
    }
}

TEST_F(PlayingOn, AnOutputThatTheUserAddsTakesOverTheDeviceOnceItIsLinkedAndUndoGivesItBack)
{
    constexpr int kBuffers = 10;
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        CInstOptionSelector* own = nullptr;
        const auto undo = [&] { edit->Undo(); };
        const auto redo = [&] { edit->Redo(); };
        const auto place = [&] { own = static_cast<CInstOptionSelector*>(&Place(kind)); };
        const auto link = [&] { edit->Link(Echo(), *own->GetInput(0)); };
        const auto unlink = [&] { edit->Delete({{}, {own->In(0).Links().front()}}); };
        const std::tuple<const char*, std::function<void()>, bool> steps[] = {
            {"place", place, false},         {"link", link, true},
            {"undo", undo, false},           {"redo", redo, true},
            {"undo", undo, false},           {"undo", undo, false},
            {"redo the place", redo, false}, {"redo the link", redo, true},
            {"unlink", unlink, false},
        };
        const auto start = [&] {
            OpenOrgan();
            if (!Hidden(kind).IsOptionSelected(0))
                Hidden(kind).ToggleOption(0);
            Send(MidiMessage::kNoteOn, 60);
        };
        start();
        const std::vector<float> undisturbed = Play(kBuffers * std::size(steps));
        start();
        const auto devices = TickedDevices();
        auto expected = undisturbed.begin();
        for (const auto& [name, step, takesDevice] : steps) {
            step();
            EXPECT_TRUE(std::ranges::all_of(Play(kBuffers), [&](float x) { return x == *expected++; })) << name;
            EXPECT_EQ(own->IsOptionSelected(0), takesDevice) << name;
            EXPECT_EQ(TickedDevices() == devices, !takesDevice) << name;
        }
        edit->Delete({{own}});
        EXPECT_EQ(TickedDevices(), devices);
        EXPECT_NE(StreamsOf(*synth).GetRunningOutput(), nullptr);
    }
}

TEST_F(PlayingOn, AnOutputInPlaceOfTheModuleOutputGivesTheDeviceBackOnceItsLinkIsUndone)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        OpenOrgan();
        Place(Kind::AsioIn);
        const auto devices = TickedDevices();
        edit->Delete({{Root().OutPorts().front()}});
        CInst& own = Place(kind);
        edit->Link(own.Out(0), Place(Kind::String).In(0));
        edit->Link(Echo(), *own.GetInput(0));
        EXPECT_NE(TickedDevices(), devices);
        while (edit->Undo())
            EXPECT_EQ(TickedDevices(), devices);
        Send(MidiMessage::kNoteOn, 60);
        EXPECT_THAT(Play(10), testing::Contains(testing::Gt(0.1f)));
    }
}

TEST_F(PlayingOn, AnIdleOutputThatIsTickedPlaysAgainOnceTheLinkThatGaveItsDeviceToTheModuleOutputIsUndone)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        OpenOrgan();
        edit->Delete({{}, {Echo().Links().back()}});
        auto& own = static_cast<CInstOptionSelector&>(Place(kind));
        own.ToggleOption(0);
        edit->Link(Echo(), Root().OutPorts().front()->In(0));
        EXPECT_FALSE(own.IsOptionSelected(0));
        edit->Undo();
        EXPECT_TRUE(own.IsOptionSelected(0));
        EXPECT_EQ(&StreamsOf(*synth).GetRunningOutput()->GetOwner(), &own);
    }
}

TEST_F(PlayingOn, ANewModuleOutputIsHeardAfterAnOutputThatWasUntickedAndDeleted)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        OpenOrgan();
        const auto devices = TickedDevices();
        edit->Delete({{Root().OutPorts().front()}});
        auto& own = static_cast<CInstOptionSelector&>(Place(kind));
        edit->Link(Echo(), *own.GetInput(0));
        own.ToggleOption(0);
        edit->Delete({{&own}});
        edit->Link(Echo(), Place(Kind::ModuleOutput).In(0));
        EXPECT_EQ(TickedDevices(), devices);
    }
}

TEST_F(PlayingOn, TheModuleOutputIsHeardAgainAfterAnOutputThatWasTickedAndUntickedBetweenTwoEdits)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        OpenOrgan();
        const auto devices = TickedDevices();
        auto& own = static_cast<CInstOptionSelector&>(Place(kind));
        own.ToggleOption(0);
        own.ToggleOption(0);
        edit->Delete({{&own}});
        EXPECT_EQ(TickedDevices(), devices);
    }
}

TEST_F(PlayingOn, UndoAndRedoStartAndStopTheDeviceThatTheUserHasTicked)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        OpenOrgan();
        CInst &own = Place(kind), &another = Place(kind);
        edit->Link(Root().FindChildByKind(Kind::Module)->Out(0), *own.GetInput(0));
        const auto plays = [&] {
            const SoundOutput* output = StreamsOf(*synth).GetRunningOutput();
            return output && &output->GetOwner() == &own;
        };
        for (CInst* clicked : {&another, &own}) {
            {
                const auto work = edit->StartHandWork();
                static_cast<CInstOptionSelector*>(clicked)->ToggleOption(0);
            }
            EXPECT_FALSE(plays());
            edit->Undo();
            EXPECT_TRUE(plays());
            edit->Redo();
            EXPECT_FALSE(plays());
            edit->Undo();
        }
    }
}

TEST_F(PlayingOn, TheTickedOutputPlaysAgainAfterItsCopyIsUndoneBesideAnAsioIn)
{
    Place(Kind::AsioIn);
    CInst *code = nullptr, *output = nullptr;
    for (const char* level : {"0.25", "0.5"}) {
        code = &Place(Kind::Code);
        output = &Place(Kind::AsioOut);
        TypeInto(*code, "streamout b; b = " + std::string(level) + ";");
        edit->Link(*code->Outputs().back(), *output->GetInput(0));
    }
    static_cast<CInstOptionSelector*>(output)->ToggleOption(0);
    edit->Paste(Root(), MakeClipping({code, output}), {40, 40});
    edit->Undo();
    EXPECT_EQ(Loudness(), 0.5f);
}

TEST_F(PlayingOn, AnOutputThatIsTickedBeforeItIsLinkedStaysTicked)
{
    OpenOrgan();
    Hidden(Kind::DirectSoundOut).ToggleOption(0);
    auto& own = static_cast<CInstOptionSelector&>(Place(Kind::AsioOut));
    {
        const auto work = edit->StartHandWork();
        own.ToggleOption(0); // now it has channels
    }
    TypeInto(*Root().FindChildByKind(Kind::Float), "0.4");
    EXPECT_TRUE(own.IsOptionSelected(0));
}

TEST_F(PlayingOn, AnAsioOutKeepsItsInputsWhileTheEditorsOutputTakesTheDriverFromItsUndoneTick)
{
    auto& own = static_cast<CInstOptionSelector&>(Place(Kind::AsioOut)); // before the driver runs
    {
        const auto work = edit->StartHandWork();
        own.ToggleOption(0);
    }
    edit->Undo();
    EXPECT_TRUE(Hidden(Kind::AsioOut).IsOptionSelected(0));
    EXPECT_EQ(own.InputCount(), 2);
}

TEST_F(PlayingOn, TheModuleOutputIsHeardThroughTheDriverOfAnAsioInThatIsTickedBesideAnIdleAsioOut)
{
    for (const bool isDeleted : {false, true}) {
        OpenOrgan();
        Hidden(Kind::DirectSoundOut).ToggleOption(0);
        CInst& idle = Place(Kind::AsioOut);
        if (isDeleted)
            edit->Delete({{&idle}});
        auto& input = static_cast<CInstOptionSelector&>(Place(Kind::AsioIn));
        input.ToggleOption(0);
        EXPECT_TRUE(Hidden(Kind::AsioOut).IsOptionSelected(0));
        Place(Kind::Float);
        EXPECT_TRUE(input.IsOptionSelected(0));
    }
}

TEST_F(PlayingOn, AnAsioInThatIsTickedStartsTheAsioOutThatHasPlayedLast)
{
    OpenOrgan();
    auto& own = static_cast<CInstOptionSelector&>(Place(Kind::AsioOut));
    for (CInst* output : {static_cast<CInst*>(&own), &Place(Kind::AsioOut)})
        edit->Link(Echo(), *output->GetInput(0));
    own.ToggleOption(0);
    static_cast<CInstOptionSelector&>(Place(Kind::AsioIn)).ToggleOption(0);
    EXPECT_TRUE(own.IsOptionSelected(0));
}

TEST_F(PlayingOn, NoEditStartsAnOutputThatTheUserHasLeftUnticked)
{
    OpenOrgan();
    edit->Link(Root().FindChildByKind(Kind::Module)->Out(0), *Place(Kind::DirectSoundOut).GetInput(0));
    auto& input = static_cast<CInstOptionSelector&>(Place(Kind::AsioIn));
    input.SelectAt(0, CInstOptionSelector::Notify::Yes);
    Place(Kind::Float);
    edit->Undo();
    EXPECT_TRUE(input.IsOptionSelected(0));
    EXPECT_FALSE(StreamsOf(*synth).GetRunningOutput());
}

/// Another program may have the sound card.
struct SharedHardware : Hardware {
    std::vector<std::string> Names(DeviceKind kind) override { return card.Names(kind); }
    bool IsThere(DeviceKind, int) override { return isThere; }
    bool Look() override { return std::exchange(hasChanged, false); }
    std::unique_ptr<AudioDriver> MakeDriver(int id) override
    {
        ++tries;
        return isBusy ? nullptr : card.MakeDriver(id);
    }
    PcmError OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream) override
    {
        ++tries;
        return isBusy ? PcmError::DeviceUnavailable : card.OpenPcmStream(request, stream);
    }

    OfflineHardware card{{}};
    bool isThere = true, isBusy = true, hasChanged = false;
    int tries = 0;
};

TEST_F(PlayingOn, ABusySoundCardIsToldOfOnceAndTriedAgainOnlyForAReason)
{
    SharedHardware shared;
    const HardwareScope scope(shared);
    OpenOrgan();
    EXPECT_EQ(TakeMessages().size(), 1u);
    Place(Kind::Float);
    edit->Undo();
    EXPECT_EQ(shared.tries, 2); // the driver, and the ordinary device

    shared.hasChanged = true;
    ASSERT_TRUE(FollowDevices(*synth));
    edit->Devices().FollowPorts();
    EXPECT_EQ(shared.tries, 4);
    EXPECT_EQ(TakeMessages().size(), 1u);

    edit->Devices().TryAgain();
    EXPECT_FALSE(StreamsOf(*synth).GetRunningOutput());
    shared.isBusy = false;
    edit->Devices().TryAgain();
    EXPECT_TRUE(StreamsOf(*synth).GetRunningOutput());

    CInst& own = Place(Kind::AsioOut);
    edit->Link(Root().FindChildByKind(Kind::Module)->Out(0), *own.GetInput(0));
    shared.isBusy = true;
    edit->Delete({{&own}});
    Place(Kind::Float);
    EXPECT_EQ(TakeMessages().size(), 1u);
    edit->Undo();
    edit->Undo(); // its own output tries
    EXPECT_EQ(TakeMessages().size(), 1u);
    edit.reset();
    synth.reset();
}

TEST_F(PlayingOn, ASoundCardThatComesBackBusyStaysTickedAndPlaysOnceItIsFree)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        SharedHardware shared;
        const HardwareScope scope(shared);
        shared.isBusy = false;
        OpenOrgan();
        if (kind == Kind::DirectSoundOut)
            Hidden(kind).ToggleOption(0);
        const auto devices = TickedDevices();

        for (const bool isThere : {false, true}) {
            AsioStop();
            CDXLMain::StopDirectSound();
            shared.isThere = isThere;
            shared.isBusy = shared.hasChanged = true;
            FollowDevices(*synth);
            edit->Devices().FollowPorts();
        }
        EXPECT_FALSE(TakeMessages().empty());
        shared.tries = 0;
        Place(Kind::Float);
        edit->Undo();
        EXPECT_EQ(shared.tries, 0);
        TakeDevices(*synth);
        EXPECT_EQ(TickedDevices(), devices);
        EXPECT_FALSE(StreamsOf(*synth).GetRunningOutput());

        shared.isBusy = false;
        TakeDevices(*synth);
        EXPECT_TRUE(StreamsOf(*synth).GetRunningOutput());
        edit.reset();
        synth.reset();
    }
}

TEST_F(PlayingOn, AnOutputThatIsLinkedWhileTheSoundCardIsAwayPlaysOnceItIsBack)
{
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        SharedHardware shared;
        const HardwareScope scope(shared);
        shared.isBusy = false;
        OpenOrgan();
        for (const bool isThere : {false, true}) {
            AsioStop();
            shared.isThere = isThere;
            shared.hasChanged = true;
            FollowDevices(*synth);
            edit->Devices().FollowPorts();
            if (!isThere)
                edit->Link(Echo(), *Place(kind).GetInput(0));
        }
        EXPECT_TRUE(StreamsOf(*synth).GetRunningOutput());
        edit.reset();
        synth.reset();
    }
}

TEST_F(PlayingOn, AnOutputThatIsTurnedOffWhileTheSoundCardIsAwayStaysOff)
{
    SharedHardware shared;
    const HardwareScope scope(shared);
    shared.isBusy = false;
    OpenOrgan();
    AsioStop();
    shared.isThere = false;
    auto& own = static_cast<CInstOptionSelector&>(Place(Kind::DirectSoundOut));
    edit->Link(Echo(), *own.GetInput(0));
    ASSERT_TRUE(own.IsOptionSelected(0));
    own.ToggleOption(0);
    Place(Kind::Float);
    EXPECT_FALSE(own.IsOptionSelected(0));
    edit.reset();
    synth.reset();
}

TEST_F(PlayingOn, ASoundCardThatWasBusyStaysOffOnceTheUserHasUntickedIt)
{
    SharedHardware shared;
    const HardwareScope scope(shared);
    OpenOrgan();
    EXPECT_EQ(TakeMessages().size(), 1u);
    shared.isBusy = false;
    auto& output = static_cast<CInstOptionSelector&>(*edit->Devices().Rack().FindChildByKind(Kind::AsioOut));
    output.ToggleOption(0);
    EXPECT_TRUE(StreamsOf(*synth).GetRunningOutput());
    output.ToggleOption(0);
    edit->Devices().TryAgain();
    EXPECT_FALSE(StreamsOf(*synth).GetRunningOutput());
    edit.reset();
    synth.reset();
}

TEST_F(PlayingOn, TheNextFileIsSilentIfTheUserHasTurnedTheSoundOff)
{
    auto& own = static_cast<CInstOptionSelector&>(Place(Kind::AsioOut));
    own.ToggleOption(0);
    own.ToggleOption(0);
    CSynth next(GetComponentFactory());
    BuildOrgan(Recipe(next));
    CSchematicModifier editing(next);
    editing.Devices().FollowPorts();
    EXPECT_TRUE(editing.Devices().IsNeeded());
    EXPECT_FALSE(StreamsOf(next).GetRunningOutput());
}

TEST_F(PlayingOn, AKeyboardGoesToTheComponentThatSelectsItAndThenBackToTheModuleInput)
{
    std::string heard;
    const auto listenTo = [&](CInst& source, char name) {
        Probe& probe = Probe::AddTo(Root(), {ConnectorType::Midi}, {});
        probe.onMidi = [&heard, name](const MidiMessage& message) {
            const std::string change{name, message.status == MidiMessage::kNoteOn ? '+' : '-'};
            heard += heard.ends_with(change) ? "" : change; // a key may be let go of twice
        };
        edit->Link(source.Out(0), probe.In(0));
    };
    const auto play = [&](const char* message) {
        hardware.SendMidi(FromHex(message));
        RunPendingUiWork();
    };
    listenTo(Place(Kind::MidiInPort), 'i');
    Hidden(Kind::MidiIn).ToggleOption(CInstXMidiIn::OptionOf(0));
    CInst &chooser = Place(Kind::MidiInSelect), &number = Place(Kind::Int);
    listenTo(chooser, 's');
    TypeInto(number, "1");
    play("90 45 64");
    edit->Link(number.Out(0), chooser.In(0));
    play("90 48 64");
    edit->Delete({{&chooser}});
    play("90 4C 64");
    edit->Undo();
    play("90 4D 64");
    play("80 4D 00");
    edit->Undo(); // the link, and with it the choice
    play("90 4F 64");
    edit->Redo();
    play("90 51 64");
    play("80 51 00");
    EXPECT_EQ(heard, "i+i-s+s-i+i-s+s-i+i-s+s-");
}

TEST_F(PlayingOn, NothingStopsAsItGoesIntoAModuleAndComesBack)
{
    constexpr int kEdits = 60;
    OpenOrgan();
    const std::vector<float> undisturbed = Play(kEdits);
    const int first = CountFromEnvironment("FIRST_SEED", 1), last = CountFromEnvironment("LAST_SEED", first + 4);
    for (int seed = first; seed <= last; ++seed) {
        OpenOrgan();
        std::mt19937 random(seed);
        auto expected = undisturbed.begin();
        for (int number = 0; number < kEdits; ++number) {
            std::vector<CInstCustom*> modules;
            Root().ForEachModule([&](CInstCustom& module) { modules.push_back(&module); });
            InstList some;
            std::ranges::copy_if(Pointers(modules[random() % modules.size()]->Insts()), std::back_inserter(some),
                                 [&](CInst*) { return random() % 3 == 0; });
            try {
                switch (random() % 4) {
                case 0: edit->Undo(); break;
                case 1: edit->Redo(); break;
                default: edit->MakeModule(some);
                }
            } catch (const Refusal&) { // nothing is selected
            }
            ASSERT_TRUE(std::ranges::all_of(Play(1), [&](float x) { return x == *expected++; }))
                << "after edit " << number << " of seed " << seed;
        }
    }
}

TEST_F(PlayingOn, NoFrameIsMissingWhateverBecomesOfAnotherSection)
{
    static constexpr Kind kKinds[] = {Kind::Float,        Kind::Sine,        Kind::StreamAdd,    Kind::StreamMultiply,
                                      Kind::Delay,        Kind::Adsr,        Kind::ModuleOutput, Kind::MidiToVoices,
                                      Kind::VoicesToPoly, Kind::PolyToMono,  Kind::Module,       Kind::Selector,
                                      Kind::BusCreate,    Kind::ModuleInput, Kind::BusExtract,   Kind::WirelessOutput,
                                      Kind::WirelessInput};
    constexpr int kEdits = 100;
    const auto playBoth = [&]() -> CInstCustom& {
        OpenOrgan();
        CInstCustom& other = AddOrganOnTheRight();
        Send(MidiMessage::kNoteOn, 62);
        return other;
    };
    playBoth();
    const std::vector<float> undisturbed = Play(kEdits);
    const int first = CountFromEnvironment("FIRST_SEED", 1), last = CountFromEnvironment("LAST_SEED", first + 2);
    for (int seed = first; seed <= last; ++seed) {
        Monkey monkey(*edit, kKinds, Monkey::kOrderly, seed, &playBoth());
        auto expected = undisturbed.begin();
        for (int number = 0; number < kEdits; ++number) {
            try {
                monkey.Act();
            } catch (const Refusal&) {
            }
            const int interrupted = std::ranges::count_if(Play(1), [&](float x) { return x != *expected++; });
            ASSERT_EQ(interrupted, 0) << "frames, by edit " << number << " of seed " << seed;
        }
    }
    TakeMessages(); // of streams that were linked in circles
}

TEST_F(PlayingOn, NoNoteHangsOnceAllKeysAreUpWhateverWasEditedMeanwhile)
{
    static constexpr Kind kKinds[] = {
        Kind::Int,          Kind::MidiChannelFilter, Kind::NoteEqual,  Kind::MidiFilterPort, Kind::MidiSetPort,
        Kind::Selector,     Kind::Multiplexer,       Kind::BusCreate,  Kind::BusExtract,     Kind::WirelessOutput,
        Kind::MidiToVoices, Kind::VoicesToPoly,      Kind::PolyToMono, Kind::Module,         Kind::WirelessInput};
    constexpr int kEdits = 40;
    const int first = CountFromEnvironment("FIRST_SEED", 1), last = CountFromEnvironment("LAST_SEED", first + 9);
    for (int seed = first; seed <= last; ++seed) {
        OpenOrgan();
        std::set<int16_t> down = {60, 64, 67};
        std::mt19937 random(seed);
        Monkey monkey(*edit, kKinds, Monkey::kOrderly, seed);
        for (int number = 0; number < kEdits; ++number) {
            const int16_t key = 60 + random() % 8;
            const bool isPressed = down.insert(key).second;
            Send(isPressed ? MidiMessage::kNoteOn : MidiMessage::kNoteOff, key);
            if (!isPressed)
                down.erase(key);
            try {
                monkey.Act();
            } catch (const Refusal&) {
            }
            Play(1);
        }
        for (const int16_t key : down)
            Send(MidiMessage::kNoteOff, key);
        for (const CInstPolySource* source : StreamsOf(*synth).PolySources().Members())
            for (const VoiceLane used : source->UsedLanes())
                EXPECT_FALSE(used.process->IsGateOn(used.lane)) << "after seed " << seed;
    }
    TakeMessages(); // of streams that were linked in circles
}

TEST_F(PlayingOn, AnEditLiftsTheKeysThatItCutsOffAndNoOther)
{
    using Keys = std::set<int>;
    const auto addSynth = [](CInstCustom& module, Keys& held) -> CInstInput& {
        Probe& synth = Probe::AddTo(module, {ConnectorType::Midi}, {});
        synth.onMidi = [&held](const MidiMessage& message) {
            message.status == MidiMessage::kNoteOn ? void(held.insert(message.data1)) : void(held.erase(message.data1));
        };
        return synth.In(0);
    };
    CInstCustom& box = *Place(Kind::Module).AsModule();
    Keys heldOnOne, heldInBox;
    CInstInput &one = addSynth(Root(), heldOnOne), &inBox = addSynth(box, heldInBox);
    CInstOutput& left = Probe::AddTo(Root(), {}, {ConnectorType::Midi}).Out(0);
    CInstOutput& right = Probe::AddTo(Root(), {}, {ConnectorType::Midi}).Out(0);
    CInst &air = Place(Kind::WirelessOutput), &receiver = edit->Place(box, Kind::WirelessInput, {2, 2});
    edit->Link(left, air.In(0));
    edit->Link(receiver.Out(0), inBox);
    edit->Link(left, one);
    edit->Link(right, one);
    left.Midi(0, {MidiMessage::kNoteOn, 1, 60, 100});
    right.Midi(0, {MidiMessage::kNoteOn, 1, 64, 100});

    edit->Link(right, air.In(0));
    EXPECT_EQ(heldOnOne, (Keys{60, 64}));
    EXPECT_EQ(heldInBox, Keys{60});
    edit->Delete({{}, {one.Links().front()}});
    EXPECT_EQ(heldOnOne, Keys{64});
    EXPECT_EQ(heldInBox, Keys{60});
    edit->SetLabelText(air, "elsewhere");
    EXPECT_EQ(heldOnOne, Keys{64});
    EXPECT_EQ(heldInBox, Keys{});
    edit->Delete({{&right.GetOwner()}});
    EXPECT_EQ(heldOnOne, Keys{});
}

} // namespace
