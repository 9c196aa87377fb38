// The synthesizer, the echo and the sampler, as their files play.

#include "catalogue/kinds.h"
#include "components/factory.h"
#include "components/io/presets/preset_manager.h"
#include "engine/offline/offline_player.h"
#include "model/file/module_file.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "platform/files/files.h"
#include "support/fixtures.h"
#include "support/sound/spectrum.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <numeric>

namespace {

using namespace testing;

constexpr int kRate = 48'000;

std::unique_ptr<CSynth> OpenExample(const std::string& name)
{
    return OpenModuleFile(GetPluginFolder() + "/../examples/" + name + ".vlm", GetComponentFactory()).synth;
}

TEST(EchoExample, RepeatsOnAlternateSidesEachTimeSofter)
{
    constexpr int kClick = 4800, kTime = 0.375 * kRate; // the knobs have settled by the click
    Wave click{kRate, 2, SampleType::Int16LSB, Bytes(4 * (kClick + 1))};
    click.data[4 * kClick + 1] = click.data[4 * kClick + 3] = 0x40;
    const std::unique_ptr<CSynth> echo = OpenExample("echo");
    const Wave sound = OfflinePlayer(*echo, {.sampleRate = kRate, .input = click}).Play(1.7);

    for (int repeat = 0; repeat <= 4; ++repeat) {
        for (const int side : {0, 1}) {
            const std::vector<float> samples = sound.Channel(side);
            const auto start = samples.begin() + kClick + repeat * kTime;
            const double wet = repeat % 2 != side ? 0.35 * std::pow(0.6, repeat - 1) : 0;
            // The low-pass spreads a click, and keeps its sum.
            EXPECT_NEAR(std::accumulate(start - 4, start + 200, 0.0), 0.5 * (repeat == 0 ? 0.65 : wet), 2e-3) << repeat;
            EXPECT_NEAR(start[-2], 0, 1e-9) << repeat;
        }
    }
}

TEST(Examples, LeaveRoomForAChord)
{
    for (const auto& [name, programs] : {std::pair{"synth", 16}, {"sampler", 1}}) {
        const std::unique_ptr<CSynth> instrument = OpenExample(name);
        for (uint8_t program = 0; program < programs; ++program) {
            std::vector<TimedMidi> chord{{0, {0xC0, program, 0}}};
            for (const uint8_t note : {60, 64, 67, 72})
                chord.push_back({0.05, {0x90, note, 127}});
            const Wave sound = OfflinePlayer(*instrument, {.sampleRate = kRate}).Play(1, chord);
            EXPECT_THAT(sound.Channel(0), Each(AllOf(Gt(-1), Lt(1)))) << name << ' ' << +program;
        }
    }
}

class SamplerExample : public Test {
protected:
    /// A stretch of a held note that lies in its loop.
    std::vector<float> Hold(uint8_t note, uint8_t velocity)
    {
        player.Play(0.6, {{{0, {0x90, note, velocity}}}});
        const std::vector<float> samples = player.Play(0.3).Channel(1);
        player.Play(0.25, {{{0, {0x80, note, 0}}}});
        return samples;
    }

    std::unique_ptr<CSynth> sampler = OpenExample("sampler");
    OfflinePlayer player{*sampler, {.sampleRate = kRate, .bufferFrames = 256}};
};

TEST_F(SamplerExample, EveryZoneIsInTuneAndLoopsAndTheHardLayerIsAnotherSound)
{
    for (const uint8_t note : {43, 54, 79}) {
        const double frequency = FrequencyOfNote(note, kRate);
        std::vector<double> brightness;
        for (const uint8_t velocity : {79, 80}) {
            const std::vector<float> samples = Hold(note, velocity);
            EXPECT_NEAR(CentsOff(samples, frequency), 0, 0.5) << +note;
            EXPECT_LT(AmplitudeAt(samples, 1.5 * frequency), 1e-5) << +note; // a seam in the loop would be heard here
            brightness.push_back(AmplitudeAt(samples, 3 * frequency) / AmplitudeAt(samples, frequency));
        }
        EXPECT_GT(brightness[1], 4 * brightness[0]) << +note;
    }
    EXPECT_THAT(player.Play(0.01).Channel(0), Each(0));
}

TEST_F(SamplerExample, PlaysAnotherInstrumentAndKeepsItWhenAFileIsBad)
{
    const ScratchFolder folder;
    WriteFile(folder / "a.sfz",
              AsBytes("<region> sample=a.wav key=60 transpose=12 loop_mode=loop_continuous loop_end=4"));
    WriteFile(folder / "a.wav", MakeWaveFile({800, 1, SampleType::Int16LSB, FromHex("0000 0040 0000 00C0")}));
    CInst& dialog = *sampler->Root().FindInstByKind(Kind::FileDialog);
    for (const char* name : {"a.sfz", "missing.sfz"}) {
        dialog.PropSetValues({folder / name});
        dialog.Out(1).SendTrigger(sampler->NewTriggerId());
        const std::vector<float> samples = Hold(60, 127);
        EXPECT_GT(AmplitudeAt(samples, 400.0 / kRate), 0.03) << name;
        EXPECT_THAT(Hold(61, 127), Each(0)) << name;
    }
}

TEST_F(SamplerExample, SaysWhyAnInstrumentIsSilent)
{
    const ScratchFolder folder;
    const Bytes samples = FromHex("0000003F 000000BF");
    WriteFile(folder / "Good.wav", MakeWaveFile({800, 1, SampleType::Int16LSB, samples}));
    WriteFile(folder / "Float.wav", MakeWaveFile({800, 1, SampleType::Float32LSB, samples}));
    CInst& dialog = *sampler->Root().FindInstByKind(Kind::FileDialog);
    const auto statusOf = [](CSynth& synth) {
        std::string status;
        synth.Root().ForEachModule([&](const CInstCustom& module) {
            if (module.GetLabel() == "Reader")
                status = module.Outputs().back()->GetString(synth.NewTriggerId());
        });
        return status;
    };
    for (const auto& [text, status] :
         {std::pair{"<region> sample=good.wav <region> sample=float.wav", "Can't play Float.wav"},
          {"<region>sample=good.wav", "That file has no zones"},
          {"<region> sample=missing.wav <region> sample=good.wav", "Can't play missing.wav"},
          {"<region> sample=good.wav", "Keys across, velocities upward"}}) {
        WriteFile(folder / "a.sfz", AsBytes(text));
        dialog.PropSetValues({folder / "a.sfz"});
        dialog.Out(1).SendTrigger(sampler->NewTriggerId());
        EXPECT_EQ(statusOf(*sampler), status);
    }
    const Bytes saved = SaveModuleFile(sampler->Root(), {});
    std::filesystem::remove(folder / "a.sfz");
    EXPECT_EQ(statusOf(*LoadModuleFile(saved, GetComponentFactory()).synth), "Keys across, velocities upward");
}

TEST_F(SamplerExample, PlaysAWaveFromItsBeginningEachTimeItsKeyIsStruck)
{
    const ScratchFolder folder;
    WriteFile(folder / "click.sfz", AsBytes("<region> sample=click.wav key=60"));
    WriteFile(folder / "click.wav", MakeWaveFile({800, 1, SampleType::Int16LSB, FromHex("0040 00C0 0040 00C0")}));
    CInst& dialog = *sampler->Root().FindInstByKind(Kind::FileDialog);
    dialog.PropSetValues({folder / "click.sfz"});
    dialog.Out(1).SendTrigger(sampler->NewTriggerId());
    for (int time = 0; time < 3; ++time)
        EXPECT_THAT(player.Play(0.02, {{{0, {0x90, 60, 127}}, {0.015, {0x80, 60, 0}}}}).Channel(0), Contains(Gt(0.01)));
}

TEST_F(SamplerExample, ASongGivesBackTheInstrumentThatWasOpened)
{
    CInstPresetManager& presets = *CInstPresetManager::Of(sampler->Root());
    const auto loudness = [&] { return AmplitudeAt(Hold(60, 100), FrequencyOfNote(60, kRate)); };
    const double piano = loudness();
    EXPECT_TRUE(presets.LoadChunk(presets.SaveChunk()));
    EXPECT_NEAR(loudness(), piano, 0.01 * piano);

    const ScratchFolder folder;
    WriteFile(folder / "a.sfz", AsBytes("<region> sample=a.wav key=60 loop_mode=loop_continuous loop_end=4"));
    WriteFile(folder / "a.wav", MakeWaveFile({800, 1, SampleType::Int16LSB, FromHex("0000 0040 0000 00C0")}));
    const std::unique_ptr<CSynth> played = OpenExample("sampler");
    played->Root().FindInstByKind(Kind::FileDialog)->PropSetValues({folder / "a.sfz"});
    EXPECT_TRUE(presets.LoadChunk(CInstPresetManager::Of(played->Root())->SaveChunk()));
    EXPECT_GT(AmplitudeAt(Hold(60, 127), 200.0 / kRate), 0.03);
}

} // namespace
