#include "app/export/export.h"

#include "app/module_block.h"
#include "components/io/plugins/vst_component.h"
#include "engine/offline/offline_player.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/threads/scheduling.h"
#include "support/schematic.h"
#include "support/sound/plugin_host.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <thread>

namespace {

constexpr auto Midi = ConnectorType::Midi, Mono = ConnectorType::Mono;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using vst::Command;
using Events = std::vector<PluginHost::Event>;

using Export = SchematicTest;

bool Sounds(std::span<const float> samples)
{
    return std::ranges::any_of(samples, std::identity{});
}

TEST_F(Export, IsRefusedOrCancelledWithoutLeavingAFile)
{
    const ScratchFolder folder;
    const auto refusal = [&](bool asInstrument, const CSerializeProgress::Report& report = {}) -> std::string {
        try {
            ExportVst(*root, {}, {{.isInstrument = asInstrument}}, folder / "plugin.so", report);
            return "none";
        } catch (const std::runtime_error& reason) {
            return reason.what();
        }
    };
    root.Output(Mono);
    EXPECT_THAT(refusal(false), HasSubstr("at least one input"));
    root.Input(Midi);
    EXPECT_TRUE(ProposePluginOptions(*root, "Bell").identity.isInstrument);
    EXPECT_THAT(refusal(true), HasSubstr("two outputs, each Mono or Stream. This one has 1 and 1."));
    EXPECT_THAT(refusal(false, [](int, int) { return false; }), "Cancelled.");
    int reportsWhenDone = 0; // the second comes when only the writing is left
    EXPECT_THAT(refusal(false, [&](int done, int total) { return (reportsWhenDone += done == total) < 2; }),
                "Cancelled.");
    root.Input(ConnectorType::Float);
    EXPECT_THAT(refusal(false), HasSubstr("Mono, Stream or Midi"));
    EXPECT_THAT(FindFiles(folder / "plugin*"), IsEmpty());
}

TEST_F(Export, AHostKnowsAPluginAgainByItsNameInEitherEncoding)
{
    const ScratchFolder folder;
    const std::string path = folder / "plugin.so";
    root.Input(Mono) >> root.Output(Mono);
    const auto idOf = [&](const char* name) {
        ExportVst(*root, {}, {{.name = name}}, path);
        return PluginIdentity::Load(*ReadModuleBlock(ReadFile(path), PluginIdentity::kEntry)).id;
    };
    EXPECT_EQ(idOf("Flöte"), idOf("Fl\xF6te"));
}

TEST_F(Export, AModuleWithinASchematicGoesWithoutTheTextOfItsCode)
{
    const Recipe inner = root.Module();
    const Ingredient code = inner.Add(Kind::Code).Holding("streamin a; streamout b; b = a * 0.5; // SECRET");
    inner.Input(Mono) >> code["a"];
    code["b"] >> inner.Output(Mono);
    const Ingredient info = inner.Add(Kind::VstPluginInfo);
    inner.Add(Kind::String).Holding("Half") >> info["Name"];
    inner.Add(Kind::String).Holding("Hlf2") >> info["ID"];
    inner.Add(Kind::Int).Holding(12) >> info["Ver"];
    const ScopedValue plain(GetAppSettings().fileCompression, false);

    const ExportedPlugin file(*inner);
    EXPECT_EQ(AsText(*ReadModuleBlock(ReadFile(file.Path()), "mod.vst")).find("SECRET"), std::string::npos);
    PluginHost host(file);
    EXPECT_EQ(host.plugin.AskForText(Command::GetEffectName), "Half");
    EXPECT_EQ(host.plugin.Effect().id, 0x486C6632);
    EXPECT_EQ(host.plugin.Effect().version, 12);
    EXPECT_FALSE(host.plugin.Has(AEffect::kIsSynth) || host.plugin.Has(AEffect::kHasEditor) ||
                 host.plugin.CanReceiveMidi());
    EXPECT_THAT(host.Play(10'000, 10'000, {}, std::vector(10'000, 3.0f)), ElementsAre(Each(1.5)));
}

TEST_F(Export, TheSynthBouncesTheSameAtAnyBlockSizeAndAsThePlayerWould)
{
    constexpr int kFrames = 60'000;
    Events notes;
    std::vector<TimedMidi> timed;
    for (uint8_t note = 0; note < 24; ++note)
        for (const int isOff : {0, 1})
            notes.push_back({128 * (3 + 17 * note + 9 * isOff), {0x90, uint8_t(48 + note), uint8_t(isOff ? 0 : 100)}});
    for (const auto& [frame, bytes] : notes)
        timed.push_back({double(frame) / PluginHost::kRate, {bytes.begin(), bytes.end()}});
    const LoadedModule played = OpenModuleFile(GetPluginFolder() + "/../examples/synth.vlm", synth.Factory());
    const std::vector<float> expected = OfflinePlayer(*played.synth, {.sampleRate = PluginHost::kRate})
                                            .Play(double(kFrames) / PluginHost::kRate, timed)
                                            .Channel(0);
    ASSERT_TRUE(Sounds(expected));

    const ExportedPlugin file("synth");
    for (const int blockSize : {61, 256, 5000})
        EXPECT_TRUE(PluginHost(file).Play(kFrames, blockSize, notes)[0] == expected) << blockSize;
}

TEST_F(Export, ABounceWithTimersSoundsAsARenderDoes)
{
    constexpr int kFrames = 48'000;
    const Ingredient voices = root.Add(Kind::MidiToVoices);
    const auto play = [&](const LinkEnd& trigger, int note, int milliseconds) {
        const Ingredient event = root.Add(Kind::NoteEvent);
        root.Add(Kind::Int).Holding(note) >> event["Note"];
        root.Add(Kind::Int).Holding(100) >> event["Vel"];
        root.Add(Kind::Int).Holding(milliseconds) >> event["Time"];
        trigger >> event["Send"];
        event >> voices;
    };
    play((root.Input(Midi) >> root.Add(Kind::MidiSplitter))[4], 60, 500);
    play(root.Add(Kind::Ticker100), 7, 4);
    (voices >> root.Add(Kind::VoicesToPoly))["Pitch"] >> root.Add(Kind::PolyToMono) >> root.Output(Mono);
    root.Finish();

    const Events events{{12'800, {0x90, 60, 100}}};
    const TimedMidi key{12'800.0 / PluginHost::kRate, {0x90, 60, 100}};
    const std::unique_ptr<CSynth> played = Reloaded();
    const std::vector<float> expected =
        OfflinePlayer(*played, {.sampleRate = PluginHost::kRate}).Play(1, {&key, 1}).Channel(0);
    EXPECT_NEAR(std::ranges::count_if(expected, [](float pitch) { return pitch >= 60; }), kFrames / 2, 256);
    EXPECT_GT(std::ranges::count(expected, 7), 0);

    const ExportedPlugin file(*root);
    PluginHost host(file);
    const SimulatedTime bounce; // of which the host tells its plug-ins
    for (const int blockSize : {61, 256, 5000}) {
        host.plugin.Dispatch(Command::MainsChanged, 0, true);
        EXPECT_TRUE(host.Play(kFrames, blockSize, events)[0] == expected) << blockSize;
    }
}

TEST_F(Export, NotesStartAndMidiLeavesAtTheirFrames)
{
    const Ingredient midi = root.Input(Midi);
    const Ingredient voices = midi >> root.Add(Kind::MidiToVoices) >> root.Add(Kind::VoicesToPoly);
    voices["Pitch"] >> root.Add(Kind::PolyToMono) >> root.Output(Mono);
    midi >> root.Output(Midi);
    const ExportedPlugin file(*root);
    PluginHost host(file);
    EXPECT_TRUE(host.plugin.CanReceiveMidi() && host.plugin.CanSendMidi());

    const Events events{{301, {0x93, 60, 100}}, {302, {0x93, 7, 100}}, {511, {0xB0, 1, 2}}};
    const std::vector<float> pitches = host.Play(512, 256, events)[0];
    EXPECT_THAT(std::vector(&pitches[300], &pitches[304]), ElementsAre(0, 60, 67, 67));
    EXPECT_EQ(host.sentMidi, events);
}

TEST_F(Export, TheSongsClockArrivesAsStreamsAndAsEvents)
{
    root.Input(Mono);
    const Ingredient signature = root.Add(Kind::TimeSignature);
    for (const LinkEnd& value : std::vector<LinkEnd>{
             root.Add(Kind::Tempo), signature[0], signature[1], root.Add(Kind::IsPlaying), root.Add(Kind::PpqPosition),
             root.Add(Kind::BarStartPosition), root.Add(Kind::SamplePosition), root.Add(Kind::TempoFloat),
             root.Add(Kind::IsPlayingBoolean), root.Add(Kind::SampleRate)})
        root->Connect(value.Output(), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    PluginHost host(file);
    const auto lastOf = [](const PluginHost::Sound& sound) {
        std::vector<float> values;
        std::ranges::transform(sound, std::back_inserter(values), [](const auto& channel) { return channel.back(); });
        return values;
    };
    EXPECT_THAT(lastOf(host.Play(128, 128)), ElementsAre(120, 4, 4, 0, 0, 0, 0, 120, 0, 48'000));

    // At this tempo a quarter note is 19,200 frames, and a bar of 6/8 has three.
    using enum VstTimeInfo::Flag;
    host.plugin.TimeInfo() = {.samplePosition = 38'400,
                              .sampleRate = 48'000,
                              .quarterNotes = 2,
                              .tempo = 150,
                              .numerator = 6,
                              .denominator = 8,
                              .flags = kPlaying | kHasQuarterNotes | kHasTempo | kHasBarStart | kHasSignature};
    EXPECT_THAT(lastOf(host.Play(38'401, 40'000)), ElementsAre(150, 6, 8, 1, 4, 3, 76'800, 150, 1, 48'000));
}

/// One parameter, which is the output and the latency, in three programs. Controller 1 turns its knob.
void BuildParameter(const Recipe& root)
{
    const Ingredient manager = root.Add(Kind::PresetManager), parameter = root.Add(Kind::VstParameter);
    root.Add(Kind::Int).Holding(3) >> manager["NPrgs"];
    manager >> parameter;
    root.Add(Kind::String).Holding("Modulationstiefe der H\xFCllkurve") >> parameter["Name"]; // in Windows-1252
    const Ingredient data = root.Input(Midi) >> root.Add(Kind::MidiSplitter);
    const Ingredient turn = data[3] >> root.Add(Kind::FloatMult);
    root.Add(Kind::Float).Holding(1 / 128.0) >> turn[1];
    turn >> parameter[1];
    root->Connect(parameter->Out(0), root.Output(Mono)->In(0));
    const Ingredient samples = parameter >> root.Add(Kind::FloatMult);
    root.Add(Kind::Float).Holding(1000) >> samples[1];
    samples >> root.Add(Kind::DelayCompensation);
    root.Finish();
}

TEST_F(Export, ParametersProgramsAndLatencyGoBothWays)
{
    EXPECT_NE(WhyNoSettings(*root), "");
    BuildParameter(root);
    EXPECT_EQ(WhyNoSettings(*root), "");
    const ExportedPlugin file(*root);
    PluginHost host(file);
    const CVSTPlugin& plugin = host.plugin;
    ASSERT_EQ(plugin.Effect().numParams, 1);
    EXPECT_EQ(plugin.Effect().numPrograms, 3);
    EXPECT_EQ(plugin.AskForText(Command::GetParamName), "Modulationstiefe der H"); // there is no room for all of "ü"

    host.Set(0, 0.25);
    EXPECT_THAT(host.Play(64, 64), ElementsAre(Each(0.25)));
    EXPECT_EQ(plugin.Effect().latency, 250);
    EXPECT_THAT(host.automation, IsEmpty());

    plugin.Dispatch(Command::SetProgram, 0, 2);
    EXPECT_EQ(host.Get(0), 0);
    char name[] = "Ruhige Streicher mit Größe";
    plugin.Dispatch(Command::SetProgramName, 0, 0, name);
    host.Play(64, 64, {{5, {0xB0, 1, 96}}});
    EXPECT_THAT(host.automation, ElementsAre(std::pair(0, 0.75f)));

    const Bytes chunk = plugin.GetState();
    PluginHost other(file);
    const Bytes fresh = other.plugin.GetState();
    Bytes damaged = chunk;
    damaged[chunk.size() / 3] ^= 0x10;
    other.plugin.SetState(damaged);
    other.plugin.SetState(Bytes(chunk.begin(), chunk.begin() + chunk.size() / 2));
    EXPECT_EQ(other.plugin.GetState(), fresh);
    other.plugin.SetState(chunk);
    EXPECT_EQ(other.plugin.Dispatch(Command::GetProgram), 2);
    EXPECT_EQ(other.plugin.AskForText(Command::GetProgramName), "Ruhige Streicher mit Gr");
    EXPECT_EQ(other.Get(0), 0.75);
    other.plugin.Dispatch(Command::SetProgram, 0, 0);
    EXPECT_THAT(other.Play(64, 64), ElementsAre(Each(0.25)));
}

TEST_F(Export, AParameterNeverShowsAnEarlierValueThanTheHostsLatest)
{
    BuildParameter(root);
    const ExportedPlugin file(*root);
    const PluginHost host(file);
    int outdated = 0;
    for (int change = 0; change < 1000; ++change) {
        const float value = change % 2 * 0.5f;
        host.Set(0, 1);
        host.Set(0, value);
        for (int look = 0; look < 100; ++look)
            outdated += host.Get(0) != value;
    }
    EXPECT_EQ(outdated, 0);
}

TEST_F(Export, TheHostIsToldHowLatePluginsWithinMakeTheSound)
{
    Ingredient sound = root.Input(Mono);
    for (const char* name : {"limiter-mono.so", "3BandEQ-vst.so"}) {
        const Ingredient within = root.Add(Kind::VstPlugin);
        ASSERT_TRUE(within.As<CInstVst2>().LoadPlugin(name));
        sound = sound >> within;
    }
    sound >> root.Output(Mono);
    const ExportedPlugin file(*root);
    PluginHost host(file);
    const int& latency = host.plugin.Effect().latency;
    EXPECT_THAT(latency, testing::AnyOf(256, 256 + 220)); // the limiter's 5 ms are missing, or those of 44.1 kHz
    EXPECT_TRUE(WaitUntil([&] { // for it says only as it plays how many samples it looks ahead
        host.Play(64, 64);
        return latency == 256 + 240;
    }));

    std::vector<float> click(4000);
    click[1000] = 1;
    for (const int blockSize : {61, 1000}) {
        const std::vector<float> heard = host.Play(4000, blockSize, {}, click)[0];
        EXPECT_EQ(std::ranges::max_element(heard) - heard.begin(), 1000 + latency) << blockSize;
    }
}

TEST_F(Export, OneThatHostsItselfStartsNoProgramsWithoutEnd)
{
    const ExportedPlugin file("synth");
    const std::filesystem::path path = file.Path();
    setenv("VST_PATH", path.parent_path().c_str(), true);
    const Ingredient within = root.Add(Kind::VstPlugin);
    ASSERT_TRUE(within.As<CInstVst2>().LoadPlugin(path.filename()));
    root.Input(Mono);
    within >> root.Output(Mono);
    ExportVst(*root, {}, {}, path);

    // One program is for `within`, and one for the host. The third, within that, refuses. A fourth ends the test.
    const auto isOfThisFile = [&](const std::filesystem::directory_entry& process) {
        std::string words;
        return std::getline(std::ifstream(process.path() / "cmdline"), words) && words.find(path) != words.npos;
    };
    const std::jthread limit([&](const std::stop_token& stop) {
        while (!stop.stop_requested() &&
               std::ranges::count_if(std::filesystem::directory_iterator("/proc"), isOfThisFile) < 4)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::filesystem::remove(path);
    });
    PluginHost host(file);
    EXPECT_EQ(host.plugin.Effect().latency, 0); // as if none were within
    unsetenv("VST_PATH");
}

TEST_F(Export, AChangeOfProgramIsNoAutomation)
{
    const ExportedPlugin file("synth");
    PluginHost host(file);
    host.Play(2048, 256, {{0, {0xC0, 10, 0}}});
    EXPECT_TRUE(WaitUntil([&] { return host.plugin.Dispatch(Command::GetProgram) == 10; }));
    EXPECT_THAT(host.automation, IsEmpty());
}

/// A host for what our own has no ear for. It has one mono output, and one at a time may live.
struct BareHost {
    explicit BareHost(const ExportedPlugin& file) : library(file.Path())
    {
        current = this;
        effect = library.Find<VstEntry>(vst::kEntryNames[0])(Answer);
        Tell(Command::Open);
        Tell(Command::MainsChanged, true);
    }
    ~BareHost() { Tell(Command::Close); }

    void Tell(Command command, intptr_t value = 0, void* data = nullptr) const
    {
        effect->dispatcher(effect, static_cast<int32_t>(command), 0, value, data, 0);
    }

    /// Answers the block's last sample.
    float Play() const
    {
        std::array<float, 256> sound{};
        float* channel = sound.data();
        effect->processReplacing(effect, &channel, &channel, sound.size());
        return sound.back();
    }

    static intptr_t Answer(AEffect* effect, int32_t opcode, int32_t, intptr_t, void*, float number)
    {
        const vst::Query query{opcode};
        if (query == vst::Query::IoChanged)
            current->latencies.push_back(effect->latency);
        if (query == vst::Query::BeginEdit || query == vst::Query::Automate || query == vst::Query::EndEdit)
            current->edits.push_back(query);
        if (query == vst::Query::Automate)
            current->values.push_back(number);
        return query == vst::Query::GetProcessLevel ? current->level : query == vst::Query::Version;
    }

    static inline BareHost* current;
    Library library;
    AEffect* effect;
    int level = 0;
    std::vector<int> latencies;
    std::vector<vst::Query> edits;
    std::vector<float> values;
};

TEST_F(Export, TheHostIsToldWhenAHandTakesAndLeavesAKnob)
{
    const Ingredient parameter = root.Add(Kind::PresetManager) >> root.Add(Kind::VstParameter);
    const Ingredient controller = root.Input(Midi) >> root.Add(Kind::MidiSplitter);
    controller[2] >> parameter["Rec"];
    controller[3] >> parameter["Value"];
    root->Connect(parameter->Out(0), root.Output(Mono)->In(0));
    root.Finish();
    const ExportedPlugin file(*root);
    BareHost host(file);
    for (const uint8_t hand : {1, 1, 0}) {
        VstMidiEvent event{.bytes = {0xB0, hand, uint8_t(host.edits.size() + 1)}};
        VstEventList<1> list{1, 0, {&event.head}};
        host.Tell(Command::ProcessEvents, 0, &list);
        host.Play();
    }
    using enum vst::Query;
    EXPECT_THAT(host.edits, ElementsAre(BeginEdit, Automate, Automate, Automate, Automate, EndEdit, Automate));
}

TEST_F(Export, TheHostIsToldOfEveryTurnOnItsAudioThreadWhileThatRuns)
{
    constexpr float kTurn = 1 / 1024.0f;
    const Ingredient turns = root.Add(Kind::Ticker100) >> root.Add(Kind::Counter) >> root.Add(Kind::FloatMult);
    root.Add(Kind::Float).Holding(kTurn) >> turns[1];
    const Ingredient parameter = root.Add(Kind::PresetManager) >> root.Add(Kind::VstParameter);
    turns >> parameter["Value"];
    root->Connect(parameter->Out(0), root.Output(Mono)->In(0));
    root.Input(Mono);
    root.Finish();
    const ExportedPlugin file(*root);
    BareHost host(file);
    for (const bool isRunning : {true, false, true}) {
        const size_t wanted = host.values.size() + 5;
        size_t inIdleTime = 0;
        EXPECT_TRUE(WaitUntil([&] {
            if (isRunning)
                host.Play();
            std::this_thread::sleep_for(std::chrono::milliseconds(2)); // in which the knob may turn
            const size_t before = host.values.size();
            host.Tell(Command::EditIdle);
            inIdleTime += host.values.size() - before;
            return host.values.size() >= wanted;
        }));
        EXPECT_EQ(inIdleTime > 0, !isRunning);
    }
    for (size_t turn = 1; turn < host.values.size(); ++turn)
        EXPECT_EQ(host.values[turn] - host.values[turn - 1], kTurn);
}

TEST_F(Export, TheHostIsToldOnceOfEachNewLatency)
{
    BuildParameter(root);
    const ExportedPlugin file(*root);
    BareHost host(file);
    for (const float value : {0.25f, 0.25f, 0.5f}) {
        host.effect->setParameter(host.effect, 0, value);
        host.Play();
    }
    EXPECT_THAT(host.latencies, ElementsAre(250, 500));
}

TEST_F(Export, OfflineModeFollowsTheHost)
{
    root.Input(Midi);
    root->Connect(root.Add(Kind::OfflineMode)->Out(0), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    BareHost host(file);
    for (const bool isBouncing : {false, true, false}) {
        host.level = isBouncing ? vst::kOffline : 0;
        EXPECT_EQ(host.Play(), isBouncing);
    }
}

TEST_F(Export, ASystemExclusiveMessageArrivesWhole)
{
    const Ingredient text = root.Input(Midi) >> root.Add(Kind::SysexToString);
    const Ingredient held = text >> root.Add(Kind::StringSampleAndHold);
    text[1] >> held[1];
    const Ingredient isExpected = held >> root.Add(Kind::StringEquals);
    root.Add(Kind::String).Holding("F0" + std::string(2 * 2998, '5') + "F7") >> isExpected[1];
    root->Connect(isExpected->Out(0), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    PluginHost host(file);
    EXPECT_THAT(host.Play(64, 64), ElementsAre(Each(0)));

    Bytes dump(3000, 0x55);
    dump.front() = 0xF0;
    dump.back() = 0xF7;
    VstSysExEvent event{.size = static_cast<int32_t>(dump.size()), .bytes = dump.data()};
    VstEventList<1> list{1, 0, {&event.head}};
    host.plugin.Dispatch(Command::ProcessEvents, 0, 0, &list);
    EXPECT_THAT(host.Play(64, 64), ElementsAre(Each(1)));
}

TEST_F(Export, ClearAudioEndsTheNotesAndEmptiesADelay)
{
    const Ingredient midi = root.Input(Midi), delay = root.Add(Kind::Delay), clear = root.Add(Kind::ClearAudio);
    const Ingredient voices = midi >> root.Add(Kind::MidiToVoices) >> root.Add(Kind::VoicesToPoly);
    voices["Pitch"] >> root.Add(Kind::PolyToMono) >> delay >> root.Output(Mono);
    root.Add(Kind::Int).Holding(1000) >> delay["NS"];
    const Ingredient manager = root.Add(Kind::PresetManager), parameter = root.Add(Kind::VstParameter);
    manager >> parameter >> clear;
    root.Finish();
    const ExportedPlugin file(*root);
    PluginHost host(file);
    EXPECT_EQ(host.Play(2048, 256, {{0, {0x90, 60, 100}}})[0].back(), 60);
    host.Set(0, 1);
    EXPECT_THAT(host.Play(2048, 256), ElementsAre(Each(0)));
}

TEST_F(Export, PluginFolderIsWhereTheExportLies)
{
    root.Input(Midi);
    const Ingredient folder = root.Add(Kind::String).Holding("/while/building") >> root.Add(Kind::PluginFolder);
    EXPECT_EQ(folder->R2L_GetString(0, nullptr, 0), "/while/building");
    const Ingredient length = folder >> root.Add(Kind::StringLength);
    root->Connect(length->Out(0), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    EXPECT_THAT(PluginHost(file).Play(64, 64)[0], Each(GetPathFolder(file.Path()).size()));
}

TEST_F(Export, ARealTimeHostDoesNotWaitForAnInstanceThatHangsAndLosesNoEvent)
{
    root.Input(Midi) >> root.Output(Midi);
    root->Connect(root.Add(Kind::Float).Holding(1)->Out(0), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    PluginHost host(file);
    const int process = ChildProcesses().at(0);
    Scheduling{SCHED_FIFO, 10}.ApplyTo(ThisThread());
    if (!Scheduling::OfThisThread().IsRealTime())
        GTEST_SKIP() << "This user may not run in real time.";

    host.Play(256, 256);
    const auto isRealTime = [](const auto& thread) {
        return (sched_getscheduler(std::stoi(thread.path().filename())) & ~SCHED_RESET_ON_FORK) == SCHED_FIFO;
    };
    EXPECT_TRUE(WaitUntil([&] {
        return std::ranges::any_of(std::filesystem::directory_iterator("/proc/" + std::to_string(process) + "/task"),
                                   isRealTime);
    })) << "its player has the host's scheduling";

    kill(process, SIGSTOP);
    waitpid(process, nullptr, WUNTRACED);
    EXPECT_THAT(host.Play(1024, 256, {{10, {0x90, 60, 100}}, {700, {0x80, 60, 0}}}), ElementsAre(Each(0)));
    Scheduling{}.ApplyTo(ThisThread());
    kill(process, SIGCONT);
    EXPECT_TRUE(WaitUntil([&] { return Sounds(host.Play(256, 256)[0]) && host.sentMidi.size() == 2; }));
}

TEST_F(Export, ABounceWaitsForALateBlockWhetherTheHostSaysThatItBouncesOrNot)
{
    root.Input(Midi);
    root->Connect(root.Add(Kind::Float).Holding(1)->Out(0), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    BareHost host(file);
    const int process = ChildProcesses().at(0);
    const auto hang = [process] {
        kill(process, SIGSTOP);
        waitpid(process, nullptr, WUNTRACED);
    };
    const auto playLate = [&] {
        const std::jthread waking([process] {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            kill(process, SIGCONT);
        });
        return host.Play();
    };
    host.level = vst::kRealTime;
    hang();
    EXPECT_EQ(host.Play(), 0);
    host.level = vst::kOffline;
    EXPECT_EQ(playLate(), 1);

    host.level = vst::kRealTime;
    EXPECT_TRUE(WaitUntil([&] {
        for (int block = 0; block < 100; ++block) // far more than any device would take at once
            host.Play();
        hang();
        return playLate() == 1;
    }));
}

TEST_F(Export, ABounceStartsADeadProgramAgainAndALiveHostThatCatchesUpDoesNotWaitForThat)
{
    root.Input(Midi);
    root->Connect(root.Add(Kind::Float).Holding(1)->Out(0), root.Output(Mono)->In(0));
    const ExportedPlugin file(*root);
    BareHost host(file);
    const int process = ChildProcesses().at(0);
    kill(process, SIGKILL);
    siginfo_t end;
    waitid(P_PID, process, &end, WEXITED | WNOWAIT);

    Scheduling{SCHED_FIFO, 10}.ApplyTo(ThisThread()); // as JACK's, if this user may
    host.level = vst::kRealTime;
    for (int block = 0; block < 20; ++block)
        EXPECT_EQ(host.Play(), 0);
    host.level = vst::kOffline;
    EXPECT_EQ(host.Play(), 1);
    Scheduling{}.ApplyTo(ThisThread());
}

TEST_F(Export, AnInstanceThatIsKilledFallsSilentAndTakesNoOtherAlong)
{
    BuildParameter(root);
    const ExportedPlugin file(*root);
    std::vector<std::unique_ptr<PluginHost>> hosts;
    hosts.push_back(std::make_unique<PluginHost>(file));
    const int victim = ChildProcesses().at(0);
    for (int more = CountFromEnvironment("PLUGIN_INSTANCES", 3); more > 1; --more)
        hosts.push_back(std::make_unique<PluginHost>(file));
    for (size_t index = 0; index < hosts.size(); ++index)
        hosts[index]->Set(0, 1.0f / (index + 1));

    kill(victim, SIGKILL);
    for (size_t index = 0; index < hosts.size(); ++index)
        EXPECT_THAT(hosts[index]->Play(1024, 256), ElementsAre(Each(index == 0 ? 0 : 1.0f / (index + 1))));
    hosts[1]->plugin.SetState(hosts[0]->plugin.GetState()); // so that saving the song loses nothing
    EXPECT_EQ(hosts[1]->Get(0), 1);
    hosts.clear();
    EXPECT_THAT(ChildProcesses(), IsEmpty());
}

TEST_F(Export, AKilledInstancePlaysOnAsTheHostHasSetItOnceItIsResumedSavedOrOpened)
{
    BuildParameter(root);
    const ExportedPlugin file(*root);
    PluginHost host(file);
    const std::function<void()> attentions[] = {
        [&] { host.plugin.Dispatch(Command::MainsChanged, 0, true); },
        [&] { host.plugin.GetState(); },
        [&] { host.plugin.Dispatch(Command::EditOpen); },
    };
    const auto endProgram = [] {
        for (const int process : ChildProcesses()) {
            kill(process, SIGKILL);
            siginfo_t end;
            waitid(P_PID, process, &end, WEXITED | WNOWAIT);
        }
    };
    for (float value = 0.25; const auto& attend : attentions) {
        endProgram();
        host.Set(0, value);
        EXPECT_THAT(host.Play(512, 256, {{300, {0xB0, 1, 96}}}), ElementsAre(Each(0)));
        attend();
        EXPECT_THAT(host.Play(512, 256), ElementsAre(Each(value)));
        value += 0.25;
    }

    const Bytes song = host.plugin.GetState();
    host.Set(0, 0.125);
    endProgram();
    host.plugin.SetState(song);
    EXPECT_THAT(host.Play(512, 256), ElementsAre(Each(0.75)));
}

} // namespace
