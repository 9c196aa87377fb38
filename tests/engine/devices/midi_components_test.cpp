#include "components/factory.h"
#include "editor/player_wnd.h"
#include "engine/devices/devices.h"
#include "engine/devices/hardware.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/midi_out.h"
#include "engine/devices/midi/pc_keyboard.h"
#include "engine/devices/midi/short_message.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/file/module_file.h"
#include "model/host.h"
#include "model/messages/midi_message.h"
#include "model/recipe.h"
#include "model/synth.h"
#include "platform/files/settings.h"
#include "platform/threads/ui_thread.h"
#include "platform/window/input.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

/// Two inputs and three outputs; the last of each doesn't open.
struct Studio : Hardware {
    struct Output : MidiOutputPort {
        Output(Studio& studio, int id) : studio(studio), id(id) {}
        void Send(ByteSpan message) override { studio.sent.emplace_back(id, Bytes(message.begin(), message.end())); }

        Studio& studio;
        int id;
    };

    std::vector<std::string> Names(DeviceKind kind) override
    {
        return kind == DeviceKind::MidiInput ? inputs : StringArray{"piano", "drums", "busy"};
    }

    std::unique_ptr<MidiInputPort> OpenMidiInput(int id, MidiInputPort::Handler handler) override
    {
        if (id != 0)
            throw MidiPortError("broken");
        keys = std::move(handler);
        return std::make_unique<MidiInputPort>();
    }

    std::unique_ptr<MidiOutputPort> OpenMidiOutput(int id) override
    {
        if (id == 2)
            throw MidiPortError("busy");
        return std::make_unique<Output>(*this, id);
    }

    void Play(std::string_view hex)
    {
        keys(FromHex(hex));
        RunPendingUiWork();
    }

    bool Look() override { return std::exchange(inputsSeen, std::ssize(inputs)) != std::ssize(inputs); }

    StringArray inputs{"keys", "broken"};
    int inputsSeen = 2;
    MidiInputPort::Handler keys;
    std::vector<std::pair<int, Bytes>> sent;
};

/// A MIDI In that is linked to a MIDI Out.
struct Thru {
    Thru() { synth.Root().Connect(in.Out(0), out.In(0)); }

    CInstOptionSelector& Add(Kind kind) { return static_cast<CInstOptionSelector&>(*synth.Root().AddInst(kind, {})); }

    CSynth synth{GetComponentFactory()};
    CInstOptionSelector& in = Add(Kind::MidiIn);
    CInstOptionSelector& out = Add(Kind::MidiOut);
};

std::pair<int, Bytes> To(int device, std::string_view hex)
{
    return {device, FromHex(hex)};
}

struct MidiComponents : testing::Test {
    Studio studio;
    HardwareScope scope{studio};
    Thru thru;
};

TEST_F(MidiComponents, PassMessagesToEveryTickedDevice)
{
    thru.in.ToggleOption(1);
    thru.out.ToggleOption(1);
    thru.out.ToggleOption(0);
    studio.Play("9F 3C 64");
    studio.Play("F0 7E 7F 06 01 F7");
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "9F 3C 64"), To(1, "9F 3C 64"), To(0, "F0 7E 7F 06 01 F7"),
                                         To(1, "F0 7E 7F 06 01 F7")));
}

TEST_F(MidiComponents, AnInputThatIsUntickedLetsGoOfWhatItHeldAndIsHeardNoMore)
{
    thru.in.ToggleOption(1);
    thru.out.ToggleOption(0);
    for (const char* message :
         {"90 3C 64", "91 3C 64", "90 40 64", "B0 40 7F", "B0 01 7F", "90 3C 00", "92 30 01", "82 30 40"})
        studio.Play(message);
    studio.sent.clear();

    thru.in.ToggleOption(1);
    studio.Play("90 3E 64");
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "81 3C 00"), To(0, "80 40 00"), To(0, "B0 40 00")));
}

TEST_F(MidiComponents, ANoteDoesNotWaitUntilTheWindowIsPainted)
{
    const Recipe root(thru.synth);
    root.Add(Kind::ModuleGui) >> root.Add(Kind::FilledEllipse);
    CSchematicWnd window({80, 80});
    window.Attach(thru.synth);
    thru.in.ToggleOption(1);
    thru.out.ToggleOption(0);

    studio.keys(FromHex("90 3C 64"));
    EXPECT_THAT(studio.sent, ElementsAre());
    window.GetWindow().GetPicture();
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "90 3C 64")));
}

TEST_F(MidiComponents, ADeviceThatDoesNotOpenStaysUnticked)
{
    thru.in.ToggleOption(2);
    thru.out.ToggleOption(2);
    EXPECT_EQ(thru.in.GetSelectionCount() + thru.out.GetSelectionCount(), 0);
    EXPECT_EQ(thru.out.GetOptionName(2), "<in use by other application>");
}

TEST_F(MidiComponents, ADeviceHasOneHolderThroughDeleteAndUndo)
{
    CInstCustomContents& contents = thru.synth.Root().Contents();
    CInstOptionSelector& second = thru.Add(Kind::MidiIn);
    thru.in.ToggleOption(0);
    thru.in.ToggleOption(1);
    second.ToggleOption(1);
    EXPECT_FALSE(second.IsOptionSelected(1));

    contents.RemoveInst(thru.in);
    second.ToggleOption(1);
    contents.RestoreInst(thru.in, 0);
    EXPECT_TRUE(second.IsOptionSelected(1) && !thru.in.IsOptionSelected(1));
    EXPECT_TRUE(thru.in.IsOptionSelected(0) && second.IsOptionBlocked(0));
}

TEST_F(MidiComponents, DevicesFollowTheFocusAndSurviveASchematicThatCloses)
{
    thru.in.ToggleOption(1);
    thru.out.ToggleOption(0);
    {
        Thru other;
        other.in.ToggleOption(1);
        other.out.ToggleOption(1);
        ReopenMidiDevices(&other.synth.Service<SynthMidi>());
        studio.Play("C0 01");
    }
    studio.Play("C0 02");
    ReopenMidiDevices(&thru.synth.Service<SynthMidi>());
    studio.Play("C0 03");
    EXPECT_THAT(studio.sent, ElementsAre(To(1, "C0 01"), To(0, "C0 03")));
}

TEST_F(MidiComponents, AreChosenByNumberFromTheirLists)
{
    const Recipe root(thru.synth);
    const auto inputs = root.Add(Kind::MidiInDevices), outputs = root.Add(Kind::MidiOutDevices);
    const auto in = root.Add(Kind::MidiInSelect), out = in >> root.Add(Kind::MidiOutSelect);
    const auto from = root.Add(Kind::Int).Holding(1), to = root.Add(Kind::Int).Holding(1);
    Probe& refusals = Probe::AddTo(thru.synth.Root(), {ConnectorType::Trigger}, {});
    in[2] >> Ingredient(refusals);
    out[1] >> Ingredient(refusals);
    from >> in;
    to >> out["Device"];
    refusals.triggers = 0;
    EXPECT_THAT(*inputs->R2L_GetStringArray(0, 1), ElementsAre("PC Keyboard", "keys", "broken"));

    studio.Play("90 3C 64");
    to.Holding(0); // the drums must not go on for ever
    EXPECT_THAT(studio.sent, ElementsAre(To(1, "90 3C 64"), To(1, "80 3C 00")));
    EXPECT_EQ(out[0].Output().GetInt(0), 0);
    EXPECT_EQ(refusals.triggers, 0);

    for (const int device : {2, 3, -2}) { // one that doesn't open, and two that there aren't
        from.Holding(device);
        to.Holding(device);
        EXPECT_EQ(in[1].Output().GetInt(0) + out[0].Output().GetInt(0), -2);
    }
    to.Holding(-1);
    EXPECT_EQ(refusals.triggers, 6);
    EXPECT_THAT(*inputs->R2L_GetIntArray(0, 2), ElementsAre(1, 1, 0));
    EXPECT_THAT(*outputs->R2L_GetIntArray(0, 2), ElementsAre(1, 1, 0));
}

TEST_F(MidiComponents, GiveADeviceUpAgainByUndo)
{
    const Recipe root(thru.synth);
    const auto in = root.Add(Kind::MidiInSelect), number = root.Add(Kind::Int).Holding(1);
    const UndoPoint unlinked(thru.synth);
    number >> in;
    EXPECT_EQ(in[1].Output().GetInt(0), 1);
    unlinked.Return();
    EXPECT_EQ(in[1].Output().GetInt(0), -1);
}

TEST_F(MidiComponents, TheListsGrowWhenADeviceComes)
{
    const Recipe root(thru.synth);
    const auto inputs = root.Add(Kind::MidiInDevices);
    Probe& listener = Probe::AddTo(thru.synth.Root(), {ConnectorType::StringArray}, {});
    inputs[1] >> Ingredient(listener);
    listener.triggers = 0;
    EXPECT_FALSE(FollowDevices(thru.synth));
    studio.inputs.push_back("pads");
    EXPECT_TRUE(FollowDevices(thru.synth));
    EXPECT_EQ(listener.triggers, 1);
    EXPECT_EQ(thru.in.GetOptionName(3), "pads");
}

struct SomeHost : Host {
    Type GetType() const override { return type; }
    Type type = Type::Vst;
};

TEST_F(MidiComponents, TicksMeanTheSameDevicesInAPlugin)
{
    for (const auto& [option, usesDevice] : {std::pair{CInstXMidiIn::kPcKeyboardOption, false}, {1, true}}) {
        Thru edited;
        edited.in.ToggleOption(option);
        const Bytes file = SaveModuleFile(edited.synth.Root(), {});

        SomeHost host;
        const HostScope hosted(host);
        const std::unique_ptr<CSynth> plugin = LoadModuleFile(file, GetComponentFactory()).synth;
        EXPECT_EQ(plugin->Service<SynthMidi>().UsesMidiIn(0), usesDevice) << option;
        EXPECT_FALSE(plugin->Service<SynthMidi>().UsesMidiIn(SynthMidi::kPcKeyboard));
    }
}

TEST_F(MidiComponents, AMessageWithoutAChannelGoesOutOnTheFirst)
{
    const MidiMessage fromEventCode{MidiMessage::kNoteOn, 0, 64, 100};
    EXPECT_THAT(midi::CShortMsg(fromEventCode).Wire(), ElementsAre(0x90, 64, 100)); // as plug-ins and hosts get it
}

TEST_F(MidiComponents, TheListsBeginAsTheHostWouldHaveIt)
{
    SomeHost host;
    const HostScope hosted(host);
    EXPECT_THAT(MidiInDeviceList().Names(), ElementsAre("keys", "broken"));
    host.type = Host::Type::Studio;
    EXPECT_THAT(MidiInDeviceList().Names(), ElementsAre("Dorvane Studio", "keys", "broken"));

    CInstOptionSelector& out = thru.Add(Kind::MidiOut);
    out.ToggleOption(1);
    out.L2R_Midi(0, {MidiMessage::kProgramChange, 1, 5}, 0);
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "C0 05")));
}

TEST_F(MidiComponents, ThePcKeyboardPlaysEachKeyOnce)
{
    GetAppSettings().pcKeyboardMidiChannel = 2;
    thru.synth.Service<SynthMidi>().ToggleFirstMidiInDevice();
    thru.out.ToggleOption(0);
    PcKeyboard& keyboard = thru.synth.Service<PcKeyboard>();
    for (const KeyEvent key : {KeyEvent{'Q', 16}, {'F', 33}, {'Z', 44}, {'I', 23}, {'7', 8}}) {
        keyboard.OnPcKeyDown(key);
        keyboard.OnPcKeyDown(key);
    }
    keyboard.OnPcKeyUp({'Q', 16});
    keyboard.OnPcKeyDown({.virtualKey = 'E', .scanCode = 18, .modifiers = {.alt = true}});
    keyboard.OnPcKeyDown({.virtualKey = 'W', .scanCode = 17, .modifiers = {.control = true}});
    EXPECT_TRUE(keyboard.IsKeyDown('W')); // although it doesn't play
    keyboard.OnPcKeyUp({'W', 17});
    EXPECT_FALSE(keyboard.IsKeyDown('W'));
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "91 3C 7F"), To(0, "91 30 7F"), To(0, "91 48 7F"), To(0, "91 46 7F"),
                                         To(0, "81 3C 7F")));
}

TEST_F(MidiComponents, SwitchingThePcKeyboardOffEndsItsNotes)
{
    thru.out.ToggleOption(0);
    thru.synth.Service<SynthMidi>().ToggleFirstMidiInDevice();
    thru.synth.Service<PcKeyboard>().OnPcKeyDown({'Q', 16});
    thru.synth.Service<SynthMidi>().ToggleFirstMidiInDevice();
    thru.synth.Service<PcKeyboard>().OnPcKeyUp({'Q', 16});
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "90 3C 7F"), To(0, "80 3C 00")));
}

TEST_F(MidiComponents, XmidiInTakesThePcKeyboardForItself)
{
    thru.synth.Root().Connect(thru.synth.Root().AddInst(Kind::ExternalMidiIn, {})->Out(0), thru.out.In(0));
    thru.out.ToggleOption(0);
    thru.in.ToggleOption(0);
    thru.synth.Service<PcKeyboard>().OnPcKeyDown({'Q', 16});
    EXPECT_THAT(studio.sent, ElementsAre(To(0, "90 3C 7F")));
}

} // namespace
