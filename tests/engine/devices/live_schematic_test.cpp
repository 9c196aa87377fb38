// A schematic that plays through the real libraries, as another client of the JACK server hears it.

#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/offline/offline_player.h"
#include "engine/streams/stream_engine.h"
#include "model/messages/midi_message.h"
#include "platform/threads/ui_thread.h"
#include "support/fixtures.h"
#include "support/live/live_stage.h"
#include "support/schematic.h"
#include "support/sound/organ.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>
#include <jack/jack.h>

#include <cmath>
#include <random>
#include <set>

namespace {

using Samples = std::vector<float>;

constexpr int kPeriod = 512;

Samples FromFirstSound(const Samples& samples, size_t count)
{
    const auto first = std::ranges::find_if(samples, [](float sample) { return sample != 0; });
    return {first, first + std::min<size_t>(count, samples.end() - first)};
}

/// Has the peer play a note, and waits until it hears something. Answers when it began to listen.
size_t WaitForSound(JackPeer& peer, const Bytes& note)
{
    const size_t start = peer.Now();
    peer.Send(note);
    EXPECT_TRUE(WaitUntil([&] { return !FromFirstSound(peer.Recording(start, peer.Now() - start), 1).empty(); }));
    return start;
}

using Client = std::unique_ptr<jack_client_t, int (*)(jack_client_t*)>;

/// Its port is "card:left", and it is pulled out with the client.
Client PlugInCard()
{
    Client card(jack_client_open("card", JackNoStartServer, nullptr), jack_client_close);
    jack_port_register(card.get(), "left", JACK_DEFAULT_AUDIO_TYPE, JackPortIsInput | JackPortIsPhysical, 0);
    jack_activate(card.get());
    return card;
}

TEST(LiveSchematic, SoundsAsItDoesOfflineToTheBit)
{
    constexpr size_t kCompared = 10'000;
    const Bytes note = FromHex("90 45 64");
    for (const Kind output : {Kind::AsioOut, Kind::DirectSoundOut}) {
        CSynth offline(GetComponentFactory());
        BuildOrgan(Recipe(offline));
        AddMissingDeviceComponents(offline);
        if (output == Kind::DirectSoundOut)
            offline.Root().Contents().DeleteInst(*offline.Root().FindInstByKind(Kind::AsioOut));
        const Samples expected = OfflinePlayer(offline).Play(0.25, std::array{TimedMidi{0, note}}).Channel(0);
        ASSERT_NEAR(std::ranges::max(expected), 0.25, 0.001);

        LiveStage stage(kPeriod);
        CSynth live(GetComponentFactory());
        BuildOrgan(Recipe(live));
        stage.PlugIn(live);
        stage.Start(live, output);
        const size_t start = WaitForSound(stage.Peer(), note);
        const Samples heard = stage.Peer().Recording(start, stage.Peer().Now() - start + kCompared);
        EXPECT_TRUE(FromFirstSound(heard, kCompared) == FromFirstSound(expected, kCompared)) << int(output);
    }
}

TEST(LiveSchematic, AnOrdinaryOutputTakesTheRateOfTheJackServer)
{
    LiveStage stage(kPeriod, 48'000);
    CSynth synth(GetComponentFactory());
    BuildOrgan(Recipe(synth));
    stage.PlugIn(synth);
    stage.Start(synth, Kind::DirectSoundOut);
    EXPECT_EQ(synth.GetSampleRate(), 48'000);
    WaitForSound(stage.Peer(), {0x90, 60, 100});
}

TEST(LiveSchematic, TheNextOneIsConnectedToWhatTheUserHasConnectedTheLastOneTo)
{
    LiveStage stage(kPeriod);
    std::optional<CSynth> synth;
    for (const Kind output : {Kind::AsioOut, Kind::AsioOut, Kind::DirectSoundOut}) {
        const Client headset = PlugInCard(); // beside the one that there is
        const bool isFirst = !synth;
        BuildOrgan(Recipe(synth.emplace(GetComponentFactory())));
        AddMissingDeviceComponents(*synth);
        if (isFirst)
            stage.Start(*synth, output);
        else
            dynamic_cast<CInstOptionSelector&>(*synth->Root().FindInstByKind(output)).ToggleOption(0);
        EXPECT_TRUE(stage.Peer().AwaitConnection("Velomander:out_1", "peer:in"));
        EXPECT_EQ(stage.Peer().AreConnected("Velomander:out_1", "system:playback_1"), isFirst);
        if (isFirst)
            stage.Peer().Disconnect("Velomander:out_1", "system:playback_1");
    }
}

TEST(LiveSchematic, OneWhoseListenerHasGoneIsHeardAtTheSoundCard)
{
    LiveStage stage(kPeriod);
    CSynth synth(GetComponentFactory());
    BuildOrgan(Recipe(synth));
    AddMissingDeviceComponents(synth);
    CInstOptionSelector& output = stage.Start(synth, Kind::AsioOut);
    {
        JackPeer recorder; // "peer-01"
        recorder.Connect("Velomander:out_1", "peer-01:in");
        recorder.Disconnect("Velomander:out_1", "peer:in");
        recorder.Disconnect("Velomander:out_1", "system:playback_1");
        output.ToggleOption(0);
    }
    output.ToggleOption(0);
    EXPECT_TRUE(stage.Peer().AwaitConnection("Velomander:out_1", "system:playback_1"));
}

TEST(LiveSchematic, OneIsHeardAtASoundCardThatHasComeBack)
{
    LiveStage stage(kPeriod);
    CSynth synth(GetComponentFactory());
    BuildOrgan(Recipe(synth));
    AddMissingDeviceComponents(synth);
    auto& output = dynamic_cast<CInstOptionSelector&>(*synth.Root().FindInstByKind(Kind::AsioOut));
    for (int i = 0; i < 2; ++i) {
        const Client card = PlugInCard();
        if (i > 0)
            output.ToggleOption(0);
        output.ToggleOption(0);
        EXPECT_TRUE(stage.Peer().AwaitConnection("Velomander:out_3", "card:left"));
    }
}

/// PipeWire goes on without any sound card.
TEST(LiveSchematic, OneThatPlaysWaitsForItsOnlySoundCard)
{
    const JackServer server(44'100, kPeriod, /*cardPorts=*/0);
    const JackPeer peer;
    MachineHardware machine;
    const HardwareScope scope(machine);
    CSynth synth(GetComponentFactory());
    BuildOrgan(Recipe(synth));
    AddMissingDeviceComponents(synth);
    SelectFirstAudioDevice(synth.Root());
    for (int i = 0; i < 2; ++i) {
        const Client card = PlugInCard();
        EXPECT_TRUE(WaitUntil([&] {
            FollowDevices(synth);
            return peer.AreConnected("Velomander:out_1", "card:left");
        }));
    }
    EXPECT_TRUE(WaitUntil([&] { return FollowDevices(synth); }));
    EXPECT_EQ(TakeMessages().size(), 1u);
    EXPECT_FALSE(StreamsOf(synth).GetRunningOutput());
}

TEST(LiveSchematic, MidiPassesThroughItsToolsAndNoDeletionLeavesANoteHanging)
{
    LiveStage stage(kPeriod);
    JackPeer& peer = stage.Peer();
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    const auto in = root.Add(Kind::MidiInSelect), out = root.Add(Kind::MidiOutSelect);
    const auto one = root.Add(Kind::Int).Holding(1), held = in >> root.Add(Kind::MidiMono);

    const auto text = in >> root.Add(Kind::SysexToString), echo = text >> root.Add(Kind::StringToSysex);
    text[1] >> echo[1];
    echo >> out;

    std::vector<Ingredient> chain = {in};
    for (const Kind kind : {Kind::MidiChannelFilter, Kind::MidiSetPort, Kind::MidiFilterPort}) {
        chain.push_back(chain.back() >> root.Add(kind));
        one >> chain.back()[1];
    }
    chain.push_back(chain.back() >> root.Add(Kind::MidiBuffer));
    held >> chain.back()["Flush"];
    chain.push_back(chain.back() >> root.Add(Kind::MidiChord));
    chain.push_back(chain.back() >> out);
    in->Out(0).MoveLink(0, 2); // the buffer hears a note before it is flushed
    one >> in;
    root.Add(Kind::Int).Holding(0) >> out["Device"];

    const auto sounding = [&] {
        std::set<int> notes;
        for (const Bytes& message : peer.Received()) {
            if (message[0] == MidiMessage::kNoteOn)
                notes.insert(message[1]);
            else if (message[0] == MidiMessage::kNoteOff)
                notes.erase(message[1]);
        }
        return notes.size();
    };
    const auto isPluggedIn = [&] {
        return peer.AwaitConnection("peer:keys", "Velomander MIDI:in") &&
               peer.AwaitConnection("Velomander MIDI-01:out", "peer:module");
    };
    ASSERT_TRUE(isPluggedIn());
    peer.Send(FromHex("F0 7E 7F 06 01 F7"));
    ASSERT_TRUE(WaitUntil([&] { return !peer.Received().empty(); }));
    EXPECT_THAT(peer.Received(), testing::ElementsAre(FromHex("F0 7E 7F 06 01 F7")));

    for (uint8_t note = 60; const Ingredient& tool : chain) {
        peer.Send({0x90, note++, 100});
        ASSERT_TRUE(WaitUntil([&] { return sounding() == 100; })) << tool->GetName();
        const UndoPoint whole(synth);
        root->Contents().RemoveInst(*tool);
        if (tool->GetKind() != Kind::MidiBuffer) // or the end of the note waits in there
            chain[4]->L2R_Trigger(synth.NewTriggerId(), 1);
        ASSERT_TRUE(WaitUntil([&] { return sounding() == 0; })) << tool->GetName();
        whole.Return();
        ASSERT_TRUE(isPluggedIn());
    }
}

// DEVICE_ROUNDS=1000 makes this the long run.
TEST(LiveSchematic, DevicesStartAndStopWhileControlsMoveVoicesStartAndTheCodeChanges)
{
    LiveStage stage(kPeriod);
    JackPeer& peer = stage.Peer();
    CSynth synth(GetComponentFactory());
    const Ingredient level = BuildOrgan(Recipe(synth));
    stage.PlugIn(synth);
    auto& midiIn = dynamic_cast<CInstXMidiIn&>(*synth.Root().FindInstByKind(Kind::MidiIn));

    size_t checked = 0;
    for (int round = 0; round < CountFromEnvironment("DEVICE_ROUNDS", 9); ++round) {
        CInstOptionSelector& output = stage.Start(synth, round % 3 == 2 ? Kind::DirectSoundOut : Kind::AsioOut);
        WaitForSound(peer, {0x90, uint8_t(40 + round % 50), 100});

        for (const size_t until = peer.Now() + 3 * kPeriod; peer.Now() < until;) {
            const auto step = static_cast<uint8_t>(peer.Now() / kPeriod);
            level.Holding(0.1 + step % 7 * 0.01);
            synth.ResetVoices();
            midiIn.SendMidi(0, {MidiMessage::kNoteOn, 1, int16_t(60 + step % 12), 100});
            RunPendingUiWork();
        }
        if (round % 3 != 1) // else the other back end has to stop it
            output.Deselect(0);

        const Samples heard = peer.Recording(checked, peer.Now() - checked);
        ASSERT_TRUE(std::ranges::all_of(heard, [](float sample) { return std::abs(sample) <= 1; })) << round;
        checked += heard.size();
    }
}

// DEVICE_ROUNDS=1000 makes this the long run.
TEST(LiveSchematic, PlaysAgainInWhateverOrderServersAndKeyboardsComeAndGo)
{
    MachineHardware machine;
    const HardwareScope scope(machine);
    CSynth synth(GetComponentFactory());
    BuildOrgan(Recipe(synth));
    AddMissingDeviceComponents(synth);
    const auto select = [&](Kind kind, int option) {
        auto& selector = dynamic_cast<CInstOptionSelector&>(*synth.Root().FindInstByKind(kind));
        selector.SelectAt(option, CInstOptionSelector::Notify::Yes);
    };
    const auto look = [&] { return FollowDevices(synth); };
    EXPECT_FALSE(SelectFirstAudioDevice(synth.Root())); // but it starts when it comes

    std::optional<JackServer> server(std::in_place);
    std::optional<JackPeer> peer(std::in_place);
    EXPECT_TRUE(WaitUntil(look));
    select(Kind::MidiIn, CInstXMidiIn::OptionOf(0));
    std::minstd_rand random(1);
    const auto maybe = [&] { return random() / 7 % 2 == 0; };
    for (int round = 0; round < CountFromEnvironment("DEVICE_ROUNDS", 9); ++round) {
        ASSERT_TRUE(WaitUntil([&] {
            look();
            return peer->AreConnected("peer:keys", "Velomander MIDI:in") && StreamsOf(synth).GetRunningOutput();
        })) << round;
        if (!peer->AreConnected("Velomander:out_1", "peer:in"))
            peer->Connect("Velomander:out_1", "peer:in");
        WaitForSound(*peer, {0x90, 60, 100});

        if (maybe())
            select(maybe() ? Kind::AsioOut : Kind::DirectSoundOut, 0);
        if (maybe()) {
            if (maybe())
                peer.reset();
            server.reset();
            peer.reset();
            ASSERT_TRUE(WaitUntil([&] {
                look(); // the peer, the output and the list of devices may go one after another
                return !StreamsOf(synth).GetRunningOutput() && !machine.IsThere(DeviceKind::Driver, 0);
            })) << round;
            EXPECT_EQ(TakeMessages().size(), 1u);
            EXPECT_EQ(StreamsOf(synth).GetCpuLoad(), CpuLoad::kUnknown);
            server.emplace();
        }
        peer.reset();
        if (maybe())
            look();
        peer.emplace();
    }
}

} // namespace
