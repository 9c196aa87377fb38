// The host studio doesn't exist here. This test stands in its place.

#include "engine/devices/midi/pc_keyboard.h"
#include "engine/host/host_player.h"
#include "engine/host/host_voices.h"
#include "engine/streams/stream_engine.h"
#include "model/host.h"
#include "platform/window/input.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/stream_rig.h"

#include <gmock/gmock.h>
#include <numeric>
#include <thread>

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::HasSubstr;
using Samples = std::vector<float>;

struct Studio : Host {
    Type GetType() const override { return Type::Studio; }
    void OnSuspend() override { heard.push_back("suspend"); }
    void OnResume() override { heard.push_back("resume"); }
    void OnLatencyChange(int samples) override { heard.push_back("latency " + std::to_string(samples)); }
    void EndVoice(int handle) override { heard.push_back("end " + std::to_string(handle)); }
    int OnControllerChange(const ControllerChange& change) override
    {
        heard.push_back(change.oldName + ">" + change.newName + " " + std::to_string(change.index));
        return change.newName.empty() || change.newName == "Taken" ? -1 : 7;
    }

    StringArray heard;
    HostScope scope{*this};
};

class InStudio : protected Studio, public SchematicTest {
protected:
    std::array<Samples, 2> Play(int frames, Samples left = {}, Samples right = {})
    {
        std::array in{left, right}, out{Samples(frames), Samples(frames)};
        for (Samples& channel : in)
            channel.resize(frames);
        MidiBlock none;
        player.Process({std::array<const float*, 2>{in[0].data(), in[1].data()},
                        std::array{out[0].data(), out[1].data()},
                        frames,
                        {},
                        none,
                        none});
        RunPendingUiWork();
        return out;
    }

    HostPlayer player{synth};
};

TEST_F(InStudio, SoundPassesThroughTheRingsAndTheCounterOutlivesACompile)
{
    const Ingredient in = root.Add(Kind::HostAudioInput), out = root.Add(Kind::HostAudioOutput);
    in[0] >> out[1];
    in[1] >> out[0];
    root.Finish();
    Samples rising(40'000), falling(40'000);
    std::iota(rising.begin(), rising.end(), 0);
    std::iota(falling.rbegin(), falling.rend(), 0);
    EXPECT_TRUE(Play(40'000, rising, falling) == (std::array{falling, rising}));
    root.Finish();
    EXPECT_EQ(StreamsOf(synth).GetSampleCount(), 40'000);
    EXPECT_THAT(out->R2L_GetString(0, nullptr, 0), testing::MatchesRegex("Data Size=[0-9]+\r\nin0=.*Sample Rate.*"));
}

TEST_F(InStudio, AHostThatRunsAheadOfTheClockWaitsForANoteThatAnEarlierBlockDidNotWaitFor)
{
    std::atomic<int> heard = 0;
    Probe& ear = Probe::AddTo(*root, {ConnectorType::Midi}, {});
    ear.onMidi = [&](const MidiMessage&) { ++heard; };
    root.Add(Kind::ExternalMidiIn) >> Ingredient(ear);

    std::atomic<bool> isLate = false;
    std::atomic<int> heardInTime = -1;
    const std::jthread host([&] {
        const auto process = [&](const MidiBlock& midi, std::chrono::nanoseconds patience) {
            MidiBlock sent;
            player.Process({{}, {}, 64, {}, midi, sent, false, patience});
        };
        MidiBlock note, none;
        note.Add(0, FromHex("90 3C 64"));
        process(note, {});
        isLate = true;
        isLate.notify_one();
        process(none, std::chrono::seconds(20));
        heardInTime = heard.load();
    });
    isLate.wait(false);
    std::this_thread::sleep_for(std::chrono::milliseconds(20)); // for which the notes have to wait
    EXPECT_TRUE(WaitUntil([&] { return heardInTime >= 0; }));
    EXPECT_EQ(heardInTime, 1);
}

TEST_F(InStudio, ItsOutputHasALimitOfItsOwn)
{
    std::string text;
    for (int statement = 0; statement < 6000; ++statement)
        text += "movaps out0,xmm0;";
    AddText(root, 0, text) >> root.Add(Kind::HostAudioOutput);
    root.Finish();
    EXPECT_THAT(TakeMessages(), ElementsAre("CInstDirectSoundOut::Compile> error: code>40000"));
}

TEST_F(InStudio, ItsVoicesHaveAPitchAndAPanAndTellOfTheirEnd)
{
    const Ingredient poly = root.Add(Kind::HostVoices) >> root.Add(Kind::VoicesToPoly),
                     out = root.Add(Kind::HostAudioOutput);
    poly["Freq"] >> root.Add(Kind::PolyToMono) >> out[0];
    poly["Pan"] >> root.Add(Kind::PolyToMono) >> out[1];
    root.Finish();
    CInstDPVoices& voices = *CInstDPVoices::Of(synth);

    voices.StartVoice({.handle = 5, .pitch = 69.5, .pan = -0.5});
    EXPECT_THAT(Play(128), ElementsAre(Each(FloatNear(452.893 / 22'050, 1e-6)), Each(-0.5)));
    EXPECT_THAT(poly->R2L_GetString(0, nullptr, 0), HasSubstr("Voices = 1  Stolen = 0\n"));
    voices.UpdateVoice({.handle = 5, .pitch = 57, .pan = 1});
    EXPECT_THAT(Play(128), ElementsAre(Each(FloatNear(220.0 / 22'050, 1e-6)), Each(1)));
    voices.ReleaseVoice({5});
    Play(128);
    EXPECT_EQ(voices.GetState(5), CInstDPVoices::State::Ended);

    voices.RemoveVoice(5);
    voices.StartVoice({6, 60});
    heard.clear();
    {
        const EngineSuspension suspension(synth);
        synth.ResetVoices();
    }
    EXPECT_THAT(heard, ElementsAre("suspend", "end 6", "resume"));
}

TEST_F(InStudio, ItHearsOfControllersAndOfTheLatency)
{
    const Ingredient controller = root.Add(Kind::InternalController), name = root.Add(Kind::String),
                     value = root.Add(Kind::Float);
    const Ingredient delay = root.Add(Kind::Int);
    name >> controller[0];
    value >> controller[1];
    delay >> root.Add(Kind::DelayCompensation);
    heard.clear();

    delay.Holding(240);
    name.Holding("Taken");
    value.Holding(0.5);
    name.Holding("Wheel");
    root->Contents().DeleteInst(*controller);
    EXPECT_THAT(heard, ElementsAre("latency 240", ">Taken -1", "> -1", ">Wheel -1", "Wheel> 7"));
}

using OutOfStudio = SchematicTest;

TEST_F(OutOfStudio, AKeyIsNamedByItsNumberItsWordOrWhatItTypesWithShift)
{
    const Ingredient key = root.Add(Kind::String), pressed = key >> root.Add(Kind::IsKeyPressed);
    const auto isPressed = [&](const char* name) {
        key.Holding(name);
        return pressed->R2L_GetBoolean(synth.NewTriggerId(), 0);
    };
    for (const int down : {int{'A'}, int{'1'}, 16, 0xBC}) // the last is the comma's
        synth.Service<PcKeyboard>().OnPcKeyDown({.virtualKey = down});
    for (const char* name : {"65", "a", "left shift", "!", "<"})
        EXPECT_TRUE(isPressed(name)) << name;
    for (const char* name : {"", "66", "-5", ",", "ctrl"})
        EXPECT_FALSE(isPressed(name)) << name;
}

TEST_F(OutOfStudio, DevicesAndAllocatorsLoadThereAsItsOwn)
{
    const Ingredient poly = root.Add(Kind::MidiToVoices) >> root.Add(Kind::VoicesToPoly);
    poly >> root.Add(Kind::PolyToMono) >> root.Add(Kind::DirectSoundOut);
    const Studio studio;
    const std::unique_ptr<CSynth> loaded = Reloaded();
    std::vector<Kind> kinds;
    for (const auto& inst : loaded->Root().Insts())
        kinds.push_back(inst->GetKind());
    EXPECT_THAT(kinds, testing::UnorderedElementsAre(Kind::HostVoices, Kind::VoicesToPoly, Kind::PolyToMono,
                                                     Kind::HostAudioOutput));
    EXPECT_EQ(loaded->Root().Contents().Links().size(), 3u);
}

} // namespace
