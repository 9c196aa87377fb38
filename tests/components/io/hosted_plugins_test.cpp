// The plug-ins are Debian's, from three makers: see packages/test.txt.

#include "components/io/plugins/native_component.h"
#include "components/io/plugins/vst_component.h"
#include "engine/offline/offline_player.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/spectrum.h"
#include "support/sound/voice_patch.h"
#include "support/undo_point.h"

#include <elf.h>
#include <filesystem>
#include <gmock/gmock.h>
#include <thread>

namespace {

constexpr auto Midi = ConnectorType::Midi, Mono = ConnectorType::Mono;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kSynth[] = "amsynth_vst.so", kEqualiser[] = "3BandEQ-vst.so", kTrigger[] = "trigger-midi-mono.so";
constexpr char kSplitter[] = "3BandSplitter-vst.so";
constexpr int kMasterGain = 3; ///< of the equaliser: 0.75 is 12 dB

class HostedPlugins : public SchematicTest {
protected:
    Ingredient Host(const std::string& name)
    {
        const Ingredient host = root.Add(Kind::VstPlugin);
        EXPECT_TRUE(host.As<CInstVst2>().LoadPlugin(name)) << name;
        return host;
    }
    static AEffect& EffectIn(CSynth& schematic)
    {
        return static_cast<CInstVst2*>(schematic.Root().FindInstByKind(Kind::VstPlugin))->GetPlugin()->Effect();
    }
    static void Set(AEffect& effect, int parameter, float value) { effect.setParameter(&effect, parameter, value); }
};
using HostedPluginsPlaying = HostedPlugins;

Wave Tone(int rate, double hertz, float level)
{
    ArchiveWriter samples;
    for (int frame = 0; frame < rate; ++frame)
        samples.WriteFloat(level * std::sin(2 * M_PI * hertz * frame / rate));
    return {rate, 1, SampleType::Float32LSB, samples.Written()};
}

TEST_F(HostedPlugins, ASynthIsInTuneAtAnyRateAndBufferSize)
{
    const Ingredient host = root.Input(Midi) >> Host(kSynth);
    host[host->Out(0).GetType() == Midi] >> root.Output(Mono);
    for (const auto& [rate, frames] : {std::pair{44'100, 64}, {48'000, 441}, {44'100, 4096}, {48'000, 4096}}) {
        const std::unique_ptr<CSynth> loaded = Reloaded();
        OfflinePlayer player(*loaded, {.sampleRate = rate, .bufferFrames = frames});
        player.Play(0.2, {{{0, {0x92, 69, 100}}}});
        const std::vector<float> sound = player.Play(0.3).Channel(0);
        EXPECT_GT(AmplitudeAt(sound, 440.0 / rate), 0.02) << rate << ' ' << frames;
        EXPECT_NEAR(CentsOff(sound, 440.0 / rate), 0, 1) << rate << ' ' << frames;
    }
}

TEST_F(HostedPlugins, AnEffectWithoutAChunkKeepsItsParametersAndIsOneBufferLateAlsoOversampled)
{
    root.Input(Mono) >> Host(kEqualiser) >> root.Add(Kind::Downsample) >> root.Output(Mono);
    Set(EffectIn(synth), kMasterGain, 0.75);
    const Wave input = Tone(48'000, 1000, 0.1);
    const std::vector<float> dry = input.Channel(0);
    for (const int frames : {64, 1000, 4096}) {
        const std::unique_ptr<CSynth> loaded = Reloaded();
        const std::vector<float> wet =
            OfflinePlayer(*loaded, {.sampleRate = 48'000, .bufferFrames = frames, .input = input}).Play(0.5).Channel(0);
        for (int frame = 0; frame < std::ssize(wet); ++frame)
            ASSERT_NEAR(wet[frame], frame < frames ? 0 : 4 * dry[frame - frames], 0.002) << frames << " at " << frame;
    }
}

TEST_F(HostedPlugins, AGeneratorOfTheThirdMakerSounds)
{
    const Ingredient host = Host("oscillator-mono.so");
    host[host->Out(0).GetType() == Midi] >> root.Output(Mono);
    OfflinePlayer player(synth, {.sampleRate = 48'000});
    player.Play(0.1);
    EXPECT_NEAR(AmplitudeAt(player.Play(0.25).Channel(0), 440.0 / 48'000), 1, 0.02);
}

TEST_F(HostedPlugins, OneThatIsUsedForItsMidiAloneRunsAndLeavesNoNoteHanging)
{
    const Ingredient host = Host(kTrigger);
    root.Input(Mono) >> host[1];
    root.Output(Mono);
    Probe& listener = Probe::AddTo(*root, {Midi}, {});
    host >> Ingredient(listener);
    std::vector<int> heard;
    listener.onMidi = [&](const MidiMessage& message) { heard.push_back(message.status); };

    OfflinePlayer player(synth, {.input = Tone(44'100, 200, 0.9)});
    player.Play(0.2);
    EXPECT_THAT(heard, ElementsAre(MidiMessage::kNoteOn));
    root->Contents().RemoveInst(*host);
    EXPECT_THAT(heard, ElementsAre(MidiMessage::kNoteOn, MidiMessage::kNoteOff));
}

TEST_F(HostedPlugins, ASchematicKeepsTheStateAndTheLinksOfOneThatIsMissing)
{
    const ScratchFolder folder;
    const std::string name = "my_amsynth_vst.so"; // by which the sanitizers know whose leaks they see
    WriteFile(folder / name, ReadFile(std::exchange(GetAppSettings().pluginsFolder, folder.Path()) + "/" + kSynth));
    root.Input(Midi) >> Host(name);
    Ingredient(*root->FindInstByKind(Kind::VstPlugin))[1] >> root.Output(Mono);
    Set(EffectIn(synth), 2, 0.625);
    Bytes file = SaveModuleFile(*root, {});
    {
        const ScopedValue elsewhere(GetAppSettings().pluginsFolder, "/nowhere");
        const std::unique_ptr<CSynth> without = LoadModuleFile(file, synth.Factory()).synth;
        EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("/nowhere/" + name)));
        EXPECT_THAT(OfflinePlayer(*without).Play(0.01).Channel(0), Each(0));
        file = SaveModuleFile(LoadModuleFile(file, synth.Factory()).synth->Root(), {});
        TakeMessages();
    }
    const std::unique_ptr<CSynth> atRest = LoadModuleFile(file, synth.Factory(), {.role = CSynth::Role::AtRest}).synth;
    EXPECT_FALSE(static_cast<CInstVst2*>(atRest->Root().FindInstByKind(Kind::VstPlugin))->GetPlugin());
    EXPECT_EQ(SaveModuleFile(atRest->Root(), {}), file);

    const std::unique_ptr<CSynth> again = LoadModuleFile(file, synth.Factory()).synth;
    EXPECT_NEAR(EffectIn(*again).getParameter(&EffectIn(*again), 2), 0.625, 1e-4);
    EXPECT_EQ(again->Root().Contents().Links().size(), 2u);
}

TEST_F(HostedPlugins, AreFoundInTheChosenFolderAndInTheUsualOnes)
{
    const ScratchFolder folder, elsewhere;
    WriteFile(elsewhere / "mine.so", ReadFile("/usr/lib/vst/" + std::string(kEqualiser)));
    std::filesystem::create_directory_symlink(elsewhere.Path(), folder / "link");
    const ScopedValue chosen(GetAppSettings().pluginsFolder, folder.Path());
    for (const char* name : {"mine.so", kSynth})
        Host(name);
}

TEST_F(HostedPlugins, TheUserIsToldOfOneThatHasLostChannels)
{
    const ScratchFolder folder;
    const std::string name = "effect.so", debians = std::exchange(GetAppSettings().pluginsFolder, folder.Path());
    WriteFile(folder / name, ReadFile(debians + "/" + kSplitter));
    Host(name);
    const Bytes file = SaveModuleFile(*root, {});

    CreateFolders(GetAppSettings().pluginsFolder = folder / "later");
    WriteFile(folder / ("later/" + name), ReadFile(debians + "/" + kEqualiser));
    LoadModuleFile(file, synth.Factory());
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("effect.so has other connectors")));
}

TEST_F(HostedPlugins, OnlyAPluginInTheFolderIsLoaded)
{
    const ScratchFolder folder;
    CreateFolders(folder / "inner");
    const Bytes library = ReadFile(GetAppSettings().pluginsFolder + "/" + kEqualiser);
    WriteFile(folder / "outside.so", library);
    Bytes cut(library.begin(), library.begin() + 100'000);
    std::fill_n(cut.begin() + offsetof(Elf64_Ehdr, e_shoff), sizeof(Elf64_Off), 0); // a library needs no sections
    WriteFile(folder / "inner/cut.so", cut);
    WriteFile(folder / "inner/text.so", AsBytes("no library"));
    WriteFile(folder / "inner/plain.so", ReadFile("/usr/lib/x86_64-linux-gnu/libz.so"));
    GetAppSettings().pluginsFolder = folder / "inner";
    for (const std::string& name :
         StringArray{"../outside.so", "..\\outside.so", folder / "outside.so", "text.so", "cut.so", "plain.so"})
        EXPECT_FALSE(root.Add(Kind::VstPlugin).As<CInstVst2>().LoadPlugin(name)) << name;
}

TEST_F(HostedPlugins, ItAnswersQuestionsAboutItself)
{
    const Ingredient host = Host(kEqualiser), parameter = host >> root.Add(Kind::HostedVstParameter);
    const Ingredient index = root.Add(Kind::Int);
    index >> parameter[1];
    Set(EffectIn(synth), kMasterGain, 0.75);
    index.Holding(kMasterGain);
    EXPECT_EQ(parameter->R2L_GetString(0, nullptr, 1), "Master");
    EXPECT_EQ(parameter->R2L_GetString(0, nullptr, 3), "dB");
    EXPECT_EQ(parameter->R2L_GetFloat(0, 0), 0.75);
    index.Holding(-1);
    EXPECT_EQ(parameter->R2L_GetString(0, nullptr, 1), "Out of range");

    const Ingredient canDo = Host(kSynth)[1] >> root.Add(Kind::VstCanDo), ability = root.Add(Kind::String);
    ability >> canDo[1];
    ability.Holding("receiveVstMidiEvent");
    EXPECT_TRUE(canDo->R2L_GetBoolean(0, 1));
    ability.Holding(std::string(1000, 'x'));
    EXPECT_FALSE(canDo->R2L_GetBoolean(0, 1));
}

TEST_F(HostedPluginsPlaying, AreDeletedAndRestored)
{
    const Ingredient out = AddOwn<TestOutput>(root), level = root.Add(Kind::Float).Holding(0.5);
    std::atomic<float> heard = 0;
    const std::jthread audio([&](std::stop_token stop) {
        for (std::array<float, 64> left, right; !stop.stop_requested();
             std::this_thread::sleep_for(std::chrono::microseconds(100))) {
            out.As<TestOutput>().Render(left, right);
            heard = left.back();
        }
    });
    const auto hears = [&](float value) { return WaitUntil([&] { return std::abs(heard - value) < 0.01; }); };
    for (int round = CountFromEnvironment("PLUGIN_ROUNDS", 3); round > 0; --round) {
        const Ingredient effect = level >> Host(kEqualiser);
        const std::array others{Host(kSynth), Host(kTrigger)};
        effect >> out;
        root.Finish();
        ASSERT_TRUE(hears(0.5));
        const UndoPoint sounding(synth);
        root->Contents().RemoveInst(*effect);
        root.Finish();
        ASSERT_TRUE(hears(0));
        sounding.Return();
        ASSERT_TRUE(hears(0.5));
        for (const Ingredient& host : {others[0], effect, others[1]})
            root->Contents().DeleteInst(*host);
    }
}

TEST_F(HostedPlugins, UndoDoesNotAskForTheirState)
{
    Host(kEqualiser);
    Snapshot before;
    BringUpToDate(before, *root);
    Set(EffectIn(synth), kMasterGain, 0.75);
    EXPECT_THAT(ChangesSince(before, *root).after, testing::IsEmpty());
}

TEST_F(HostedPlugins, ANativeOneProcessesTheFramesOfEachVoice)
{
    const VoicePatch patch(root);
    const Ingredient native = root.Add(Kind::NativePlugin);
    native.As<CInstVLPlugin>().LoadLibrary("missing.so");
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("error loading")));
    native.As<CInstVLPlugin>().LoadLibrary("gain.so");
    patch.voices["Pitch"] >> root.Add(Kind::PolyToFrame) >> native["In"];
    native["Out"] >> root.Add(Kind::FrameToPoly) >> patch.mix;
    root.Finish();

    // A frame comes out when the next begins, so the first that is heard has the gain 2.
    patch.NoteOn(60);
    patch.Play(256);
    EXPECT_THAT(patch.Play(256), Each(2 * 60));
    patch.NoteOn(10);
    patch.Play(256);
    EXPECT_THAT(patch.Play(256), Each(4 * 60 + 2 * 10));
    native->L2R_Trigger(0, 1);
    EXPECT_THAT(patch.Play(256), Each(0));
}

} // namespace
