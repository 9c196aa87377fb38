// A monkey at the editor. Each seed from FIRST_SEED to LAST_SEED is one schematic, and some two hundred edits.
#include "editing_fixture.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/contents/contents_look.h"
#include "model/messages/midi_message.h"
#include "model/module/host_kinds.h"
#include "model/wiring/relay.h"
#include "model/wiring/stream_types.h"
#include "monkey.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"
#include "platform/text/text.h"
#include "platform/threads/timer.h"
#include "platform/threads/ui_thread.h"
#include "support/harmless_kinds.h"
#include "support/time_limit.h"

namespace {

auto Seeds()
{
    const int first = CountFromEnvironment("FIRST_SEED", 1);
    return std::views::iota(first, CountFromEnvironment("LAST_SEED", first + 1) + 1);
}

class RandomEdits : public Editing {
protected:
    void StartWithVoices()
    {
        m_time.emplace();
        m_moments = 0;
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        CInst &keys = Place(Kind::MidiToVoices), &voices = Place(Kind::VoicesToPoly), &sum = Place(Kind::PolyToMono);
        edit->Link(Place(Kind::MidiInPort).Out(0), keys.In(0));
        edit->Link(keys.Out(0), voices.In(0));
        edit->Link(voices.Out(0), sum.In(0));
        edit->Link(sum.Out(0), Place(Kind::ModuleOutput).In(0));
    }

    /// Counts an edit that comes about, and lets the schematic live a little after it.
    void Try(const std::function<void()>& attempt)
    {
        const Action* const last = edit->History().NextToUndo();
        WithinASecond("the edit", [&] {
            try {
                attempt();
            } catch (const Refusal&) {
            }
        });
        if (edit->History().NextToUndo() == last)
            return;
        ++edits;

        const int16_t note = 60 + m_moments % 5, velocity = m_moments % 3 * 50;
        WithinASecond("the note", [&] {
            synth->Service<SynthMidi>().SendFromKeyboard({MidiMessage::kNoteOn, 1, note, velocity});
        });
        hardware.PlayBuffer();
        for (int turn = 0; turn < 10; ++turn) // of the event loop
            WithinASecond("the timers", [&] { m_time->Advance(std::chrono::milliseconds(1)); });
        WithinASecond("what was put off", RunPendingUiWork);
        if (++m_moments % 10 == 0)
            WithinASecond("the drawing", [&] { Draw(); });
    }

    int edits = 0;
    std::clock_t slowest = 0;

private:
    void Draw()
    {
        Graphics graphics(m_picture);
        synth->GetCurrentModule().SetZoom(2);
        synth->GetCurrentModule().DrawContents(graphics, {});
    }

    void WithinASecond(const char* what, const std::function<void()>& work)
    {
        const std::clock_t start = std::clock();
        work();
        const std::clock_t taken = std::clock() - start;
        slowest = std::max(slowest, taken);
        EXPECT_LT(taken, kASecondOfWork) << what << " after " << m_moments;
    }

    Image m_picture{{160, 120}};
    int m_moments = 0;
    std::optional<SimulatedTime> m_time;
};

/// Names the first component whose records differ, with both.
std::string FindDifference(CInstCustom& module, CInstCustom& other)
{
    const auto recordOf = [](CInst& inst) {
        ArchiveWriter record;
        inst.SaveBin(record);
        return record.Written();
    };
    if (module.Insts().size() != other.Insts().size())
        return "another number of components in " + module.GetLabel();
    for (size_t i = 0; i < module.Insts().size(); ++i) {
        CInst &inst = *module.Insts()[i], &twin = *other.Insts()[i];
        if (recordOf(inst) == recordOf(twin))
            continue;
        const std::string within = inst.AsModule() ? FindDifference(*inst.AsModule(), *twin.AsModule()) : "";
        return !within.empty() ? within : inst.GetName() + " " + ToHex(recordOf(inst)) + " " + ToHex(recordOf(twin));
    }
    return "";
}

} // namespace

TEST_F(RandomEdits, AreAllUndoneAndRedoneByteForByte)
{
    static constexpr Kind kKinds[] = {
        Kind::Float,          Kind::Float,         Kind::Int,          Kind::String,         Kind::FloatAdd,
        Kind::FloatPower,     Kind::Sine,          Kind::StreamAdd,    Kind::StreamMultiply, Kind::FloatSampleAndHold,
        Kind::ModuleInput,    Kind::ModuleOutput,  Kind::ModuleOutput, Kind::Module,         Kind::ModuleGui,
        Kind::WirelessOutput, Kind::WirelessInput, Kind::Code,         Kind::Selector,       Kind::MidiToVoices,
        Kind::VoicesToPoly,   Kind::PolyToMono,    Kind::BusCreate,    Kind::BusExtract,     Kind::YDragAccumulate,
    };
    constexpr int kActionsPerSchematic = 250;
    for (const int seed : Seeds()) {
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        CInst& sine = Place(Kind::Sine);
        edit->Link(Number("0.05").Out(0), sine.In(0));
        edit->Link(sine.Out(0), Place(Kind::ModuleOutput).In(0));
        edit->PasteSynchronised(Root(), {&edit->MakeModule({&sine})}, {30, 30});
        Start(LoadModuleFile(File(), GetComponentFactory()).synth);

        const Bytes start = File();
        Monkey monkey(*edit, kKinds, Monkey::kOrderly, seed);
        for (int action = 0; action < kActionsPerSchematic; ++action) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", action " + std::to_string(action));
            const Bytes before = File();
            const Action* const last = edit->History().NextToUndo();
            try {
                monkey.Act();
            } catch (const Refusal& refusal) {
                ASSERT_TRUE(File() == before) << refusal.what();
            }
            if (edit->History().NextToUndo() != last && !edit->History().NextToRedo()) {
                const Bytes after = File();
                edit->Undo();
                ASSERT_TRUE(File() == before);
                edit->Redo();
                ASSERT_TRUE(File() == after);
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

TEST_F(RandomEdits, AreSavedAgainByteForByte)
{
    // An analyser runs at each load, a State Machine then reads its map, and an XMIDI In takes the keyboard for itself.
    static constexpr Kind kChanged[] = {Kind::SignalAnalyser, Kind::StateMachine, Kind::ExternalMidiIn};
    constexpr int kKindsPerSchematic = 16, kActions = 200, kActionsBetween = 10;
    for (const int seed : Seeds()) {
        std::vector kinds = {Kind::Float,       Kind::Int,          Kind::String,    Kind::IndexSelector,
                             Kind::ModuleInput, Kind::ModuleOutput, Kind::ModuleGui, Kind::ModulePropertiesGui,
                             Kind::Code,        Kind::Module};
        std::ranges::sample(HarmlessKinds(), std::back_inserter(kinds), kKindsPerSchematic, std::mt19937(seed));
        std::erase_if(kinds, [](Kind kind) { return StandInFor(kind) || std::ranges::count(kChanged, kind) > 0; });
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        Monkey monkey(*edit, kinds, Monkey::kOrderly, seed);
        for (int action = 1; action <= kActions; ++action) {
            try {
                monkey.Act();
            } catch (const Refusal&) {
            }
            hardware.PlayBuffer();
            if (action % kActionsBetween > 0)
                continue;
            const Bytes file = File();
            const LoadedModule opened = ReadModuleFile(file, GetComponentFactory());
            EXPECT_EQ(FindDifference(Root(), opened.synth->Root()), "") << "seed " << seed << ", action " << action;
            ASSERT_TRUE(SaveModuleFile(opened.synth->Root(), {}) == file) << "seed " << seed << ", action " << action;
        }
    }
    TakeMessages(); // of streams that were linked in circles
}

/// What a schematic answers and plays.
struct Impression {
    StringArray values;
    std::vector<float> sound;
};

TEST_F(RandomEdits, LeaveWhatTheirFileGivesBack)
{
    static constexpr Kind kKinds[] = {
        Kind::Float,        Kind::Float,         Kind::Int,           Kind::String,          Kind::FloatAdd,
        Kind::FloatMult,    Kind::Log10,         Kind::IntAdd,        Kind::FormatString,    Kind::StringSplit,
        Kind::FloatSwitch,  Kind::FloatSelect,   Kind::SumFloatArray, Kind::AddToFloatArray, Kind::FloatArraySection,
        Kind::Ramp,         Kind::StreamAdd,     Kind::Delay,         Kind::Dezipper,        Kind::IntToPolyInt,
        Kind::ModuleOutput, Kind::PolyIntToPoly,
    };
    const auto look = [&] {
        Impression seen;
        Root().ForEachModule([&](CInstCustom& module) {
            for (const auto& inst : module.Insts()) {
                if (dynamic_cast<CInstRelay*>(inst.get())) // it only passes on
                    continue;
                seen.values.push_back(inst->GetName());
                for (const auto& output : inst->Outputs())
                    if (!IsStream(output->GetType()))
                        seen.values.back() += '|' + output->GetString(inst->NewTriggerId());
            }
        });
        synth->ResetVoices(); // both sounds begin at their beginning
        for (int buffer = 0; buffer < 8; ++buffer) {
            const Bytes data = hardware.PlayBuffer().data;
            const auto* samples = reinterpret_cast<const float*>(data.data());
            seen.sound.insert(seen.sound.end(), samples, samples + data.size() / sizeof(float));
        }
        return seen;
    };
    constexpr int kReturns = 20, kActionsBetween = 15;
    for (const int seed : Seeds()) {
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        for (const char* number : {"0.25", "2", "3", "50"})
            Number(number);
        for (int time = 0; time < kReturns; ++time) {
            Monkey monkey(*edit, kKinds, Monkey::kOrderly, kReturns * seed + time);
            for (int action = 0; action < kActionsBetween; ++action) {
                try {
                    monkey.Act();
                } catch (const Refusal&) {
                }
                hardware.PlayBuffer();
            }
            const Impression living = look();
            Start(LoadModuleFile(File(), GetComponentFactory()).synth);
            const Impression reopened = look();
            ASSERT_EQ(living.values.size(), reopened.values.size());
            for (size_t i = 0; i < living.values.size(); ++i)
                ASSERT_EQ(living.values[i], reopened.values[i]) << "seed " << seed << ", time " << time;
            ASSERT_TRUE(living.sound == reopened.sound) << "seed " << seed << ", time " << time;
        }
    }
    TakeMessages();
}

TEST_F(RandomEdits, OfTextsThatRouteStreamsSoundAsTheirFileHoweverUndone)
{
    constexpr int kActions = 100;
    constexpr const char* kLevel = "streamout b; float level; stage(0) { level = #; } b = level;";
    for (const int seed : Seeds()) {
        std::mt19937 random(seed);
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        CInst &selector = Place(Kind::Selector), &multiplexer = Place(Kind::Multiplexer);
        CInst &matrix = Place(Kind::ModulationMatrix), &output = Place(Kind::ModuleOutput);
        const std::tuple<Kind, CInst*, int, const char*> sources[] = {
            {Kind::Int, &selector, 0, "#"},        {Kind::Code, &selector, 1, kLevel},
            {Kind::Code, &selector, 2, kLevel},    {Kind::Int, &multiplexer, 0, "#"},
            {Kind::Code, &multiplexer, 1, kLevel}, {Kind::String, &matrix, 0, "#,0"},
            {Kind::Code, &matrix, 1, kLevel},      {Kind::Code, &matrix, 2, kLevel},
        };
        std::vector<std::pair<CInst*, std::string>> texts;
        for (const auto& [kind, router, in, text] : sources) {
            CInst& source = *texts.emplace_back(&Place(kind), text).first;
            TypeInto(source, ReplaceAll(text, "#", std::to_string(in)));
            edit->Link(*source.Outputs().back(), *router->GetInput(in));
        }
        edit->Link(*multiplexer.GetOutput(1), *matrix.GetInput(3));
        for (CInst* router : {&selector, &multiplexer, &matrix})
            edit->Link(router->Out(0), output.In(0));

        std::vector<std::pair<Bytes, float>> heard;
        for (int action = 0; action < kActions; ++action) {
            const int choice = random() % 8;
            if (choice < 4) {
                const auto& [source, text] = texts[random() % texts.size()];
                TypeInto(*source, ReplaceAll(text, "#", std::to_string(random() % 4)));
            } else if (choice < 6 && edit->History().NextToUndo()->GetName() != "Link") {
                edit->Undo();
            } else {
                choice < 7 ? void(edit->Redo()) : synth->ResetVoices(); // as when a sound card starts
            }
            heard.emplace_back(File(), Loudness());
        }
        for (const auto& [file, loudness] : heard) {
            Start(LoadModuleFile(file, GetComponentFactory()).synth);
            ASSERT_TRUE(File() == file) << "seed " << seed;
            ASSERT_EQ(Loudness(), loudness) << "seed " << seed;
        }
    }
}

TEST_F(RandomEdits, OfAllKindsBreakNothingAndEndWithinASecond)
{
    constexpr int kKindsPerSchematic = 24; // among fewer kinds, more links fit
    for (const int seed : Seeds()) {
        SCOPED_TRACE(seed);
        std::vector kinds = {Kind::Float, Kind::Int, Kind::String, Kind::ModuleOutput, Kind::ModuleGui};
        std::ranges::sample(HarmlessKinds(), std::back_inserter(kinds), kKindsPerSchematic, std::mt19937(seed));

        StartWithVoices();
        Monkey monkey(*edit, kinds, Monkey::kReckless, seed);
        for (int i = 0; i < 30; ++i)
            Try([&] { monkey.Place(Root()); });
        for (int i = 0; i < 80; ++i)
            Try([&] { monkey.Link(Root()); });
        for (int i = 0; i < 200; ++i)
            Try([&] { monkey.Act(); });
        EXPECT_NO_THROW(LoadModuleFile(File(), GetComponentFactory()));
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        TakeMessages();
        std::printf("seed %d: %d edits so far, the slowest step took %ld ms\n", seed, edits,
                    std::exchange(slowest, 0) * 1000 / CLOCKS_PER_SEC);
        std::fflush(stdout);
    }
}

TEST_F(RandomEdits, ByHandAreUndoneAloneWhateverTicksMeanwhile)
{
    static constexpr Kind kPlayedKinds[] = {
        Kind::Float,   Kind::Int,         Kind::TriggerButton, Kind::IndexSelector, Kind::FloatSampleAndHold,
        Kind::Counter, Kind::FloatSwitch, Kind::FloatArray,    Kind::FloatAdd,      Kind::IntAdd,
    };
    constexpr int kKindsPerSchematic = 24, kComponents = 40, kLinks = 60, kTurns = 40;
    constexpr size_t kMostFollowed = 256 << 10; // at each tick
    SimulatedTime time;
    for (const int seed : Seeds()) {
        std::mt19937 random(seed);
        std::vector tickingKinds = {Kind::Counter, Kind::Ticker25, Kind::Ticker100};
        std::ranges::sample(HarmlessKinds(), std::back_inserter(tickingKinds), kKindsPerSchematic, random);
        std::erase(tickingKinds, Kind::ModuleGui); // its size is in the module's record, too
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        const auto build = [&](std::span<const Kind> kinds) -> CInstCustom& {
            CInstCustom& module = *Place(Kind::Module).AsModule();
            Monkey monkey(*edit, kinds, Monkey::kOrderly, seed, &module);
            for (int i = 0; i < kComponents + kLinks; ++i) {
                try {
                    i < kComponents ? monkey.Place(module) : monkey.Link(module);
                } catch (const Refusal&) {
                }
            }
            return module;
        };
        CInstCustom &ticking = build(tickingKinds), &played = build(kPlayedKinds);
        edit->Link(edit->Place(ticking, Kind::Ticker25, {}).Out(0), edit->Place(ticking, Kind::Counter, {}).In(0));
        const auto recordOf = [](CInst& inst) {
            ArchiveWriter record;
            inst.SaveBin(record);
            return record.Written();
        };
        const auto pass = [&] { time.Advance(std::chrono::milliseconds(random() % 4 * 20)); };
        const auto isFollowed = [&] { return recordOf(ticking).size() <= kMostFollowed; };

        for (int turn = 0; turn < kTurns; ++turn) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", turn " + std::to_string(turn));
            const Action* const last = edit->History().NextToUndo();
            const Bytes before = recordOf(played);
            {
                const auto work = edit->StartHandWork();
                pass();
            }
            if (!isFollowed())
                break;
            ASSERT_EQ(edit->History().NextToUndo(), last);
            {
                const auto work = edit->StartHandWork();
                for (int presses = random() % 4; presses > 0; --presses, pass()) {
                    CInst& inst = *played.Insts()[random() % played.Insts().size()];
                    if (!inst.PropGetValues().empty())
                        TypeInto(inst, std::to_string(random() % 10));
                    else if (inst.OutputCount() > 0)
                        inst.Out(0).SendTrigger(inst.NewTriggerId());
                }
            }
            pass();
            if (edit->History().NextToUndo() == last)
                continue;
            if (!isFollowed())
                break;
            const Bytes ticked = recordOf(ticking);
            edit->Undo();
            ASSERT_TRUE(recordOf(ticking) == ticked);
            ASSERT_TRUE(recordOf(played) == before);
        }
    }
    TakeMessages();
}
