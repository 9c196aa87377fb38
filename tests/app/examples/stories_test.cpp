// The examples in the hands of a user. Each is opened and played on, and then saved, put into modules, copied, undone
// or exported: it must sound and look as if only the playing had happened. FIRST_SEED and LAST_SEED are for a long run,
// and fewer STEPS than usual find the one that matters.

#include "hand.h"

#include "app/player/exe_doc.h"
#include "app/player/exe_view.h"
#include "catalogue/kinds.h"
#include "components/factory.h"
#include "editor/editing/clipping.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/offline/offline_hardware.h"
#include "model/file/module_file.h"
#include "model/messages/draw_request.h"
#include "model/messages/midi_message.h"
#include "model/module/ports.h"
#include "model/panel/left_button.h"
#include "model/panel/module_gui.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"
#include "platform/text/text.h"
#include "platform/threads/timer.h"
#include "platform/threads/ui_thread.h"
#include "support/edits.h"
#include "support/screen/typist.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>

namespace {

constexpr int kBuffer = 128, kRate = 44'100;

/// What a user hears and sees.
struct Impression {
    std::vector<float> sound;
    Image atRest, playing;
};

/// But for the order in which voices are added up.
bool SoundAlike(const std::vector<float>& a, const std::vector<float>& b)
{
    return std::ranges::equal(a, b, [](float x, float y) { return std::abs(x - y) < 1e-5f; });
}

std::string FirstDifference(const std::vector<Impression>& some, const std::vector<Impression>& expected,
                            bool withPictures)
{
    for (size_t look = 0; look < some.size(); ++look) {
        const Impression &a = some[look], &b = expected[look];
        const char* const difference = !SoundAlike(a.sound, b.sound) ? "sound"
                                       : !withPictures               ? nullptr
                                       : a.atRest != b.atRest        ? "picture at rest"
                                       : a.playing != b.playing      ? "picture while it plays"
                                                                     : nullptr;
        if (difference)
            return Format("the %s at look %zu", difference, look + 1);
    }
    return "";
}

/// Noise that is the same in each buffer, so that it doesn't matter when an effect begins to listen.
Wave Noise()
{
    constexpr int kBuffers = 2'000;
    std::mt19937 random;
    Bytes buffer;
    for (int sample = 0; sample < 2 * kBuffer; ++sample) {
        buffer.push_back(random());
        buffer.push_back(random() % 32 - 16);
    }
    Wave wave{kRate, 2, SampleType::Int16LSB};
    for (int i = 0; i < kBuffers; ++i)
        wave.data.insert(wave.data.end(), buffer.begin(), buffer.end());
    return wave;
}

/// The first, or one that has gone into a module with the rest.
CInstModStart* FindPanel(const CInstCustom& module)
{
    CInstModStart* gui = module.Panels().GetGui(PanelKind::Front);
    for (auto inst = module.Insts().rbegin(); !gui && inst != module.Insts().rend(); ++inst)
        if ((*inst)->AsModule())
            gui = FindPanel(*(*inst)->AsModule());
    return gui;
}

class Stories : public testing::TestWithParam<const char*> {
protected:
    struct Change {
        const char* name;
        std::function<void()> make;
        enum { kSound, kSchematic, kFile } keeps = kSound; ///< each with those before it
    };

    /// What is there after the change, after some knobs are turned, and, where the same hand can play on, after that.
    std::vector<Impression> Tell(int seed, const Change& change)
    {
        told = Format("seed %d, %s, %s", seed, GetParam(), change.name);
        Open(OpenModuleFile(GetPluginFolder() + "/../examples/" + GetParam() + ".vlm", GetComponentFactory()).synth);
        Root().OnModuleLoaded(); // as the first edit does: references follow their modules
        Play(5);
        Improvise(seed);
        const bool isOnBeat = AwaitBeat();

        random.seed(seed);
        isDrawnAlike = true;
        const Bytes file = File();
        change.make();
        EXPECT_TRUE(change.keeps < Change::kFile || File() == file) << told;

        time.reset(); // timers begin anew
        time.emplace();
        random.seed(seed);
        std::vector looks = {Look()};
        TurnKnobs();
        looks.push_back(Look());
        if (change.keeps >= Change::kSchematic && isOnBeat) {
            Improvise(seed + 1);
            looks.push_back(Look());
        }
        return looks;
    }

    void Improvise(int seed)
    {
        Type(editor->window.GetWindow(), kEscapeKey); // closes what is open
        const auto wait = [&] { Play(1); };
        Hand hand(editor->window, instruments, wait, seed);
        for (int steps = CountFromEnvironment("STEPS", 8); steps > 0; --steps) {
            told += "\n    " + hand.Act();
            Play(2);
        }
        Type(editor->window.GetWindow(), kEscapeKey);
        Play(20);
    }

    const std::vector<Change> changes = {
        {"save and open", [&] { Reopen(); }, Change::kFile},
        {"open where its files are missing",
         [&] {
             const std::string elsewhere = instruments.Path() + "-elsewhere";
             std::filesystem::rename(instruments.Path(), elsewhere);
             Reopen();
             std::filesystem::rename(elsewhere, instruments.Path());
             isDrawnAlike = false; // it says that it hasn't found them
         },
         Change::kSchematic},
        {"make modules", [&] { MakeModules(5); }},
        {"make modules and open",
         [&] {
             MakeModules(5);
             Reopen();
         }},
        {"make modules and undo",
         [&] {
             for (int made = MakeModules(5); made > 0; --made)
                 editor->modifier.Undo();
             isDrawnAlike = true;
         },
         Change::kFile},
        {"make one module of it", [&] { editor->modifier.MakeModule(Pointers(Root().Insts())); }},
        {"paste into another schematic",
         [&] {
             const InstList all = Pointers(Root().Insts());
             const Bytes clipping = MakeClipping(all);
             const Point corner = BoundsOfPositions(all).TopLeft();
             Open(std::make_unique<CSynth>(GetComponentFactory()));
             editor->modifier.Paste(Root(), clipping, corner);
         },
         Change::kSchematic},
        {"undo and redo",
         [&] {
             int steps = 0;
             for (; editor->modifier.Undo(); ++steps) {
             }
             for (; steps > 0; --steps)
                 editor->modifier.Redo();
         },
         Change::kFile},
        {"make a program of it",
         [&] {
             const Bytes file = File();
             editor.reset();
             program.emplace(CEXEDoc::Source{file});
         }},
    };

    void Open(std::unique_ptr<CSynth> schematic)
    {
        program.reset();
        editor.reset();
        editor.emplace(std::move(schematic));
    }

    void Reopen() { Open(LoadModuleFile(File(), GetComponentFactory()).synth); }

    /// Answers how many it has made.
    int MakeModules(int tries)
    {
        int made = 0;
        for (; tries > 0; --tries) {
            std::vector<CInstCustom*> modules;
            Root().ForEachModule([&](CInstCustom& module) { modules.push_back(&module); });
            CInstCustom& module = random() % 2 ? Root() : *modules[random() % modules.size()];
            const int share = 2 + random() % 4;
            InstList some;
            std::ranges::copy_if(Pointers(module.Insts()), std::back_inserter(some), [&](CInst* inst) {
                return random() % share == 0 && inst->GetKind() != Kind::ModuleGui; // a panel stays in its own module
            });
            const bool sharesPort = CountViewsAcross(module, some) > 1; // and so one place in the order of drawing
            try {
                editor->synth->SetCurrentModule(module);
                editor->modifier.MakeModule(some);
                isDrawnAlike &= !sharesPort;
                ++made;
            } catch (const Refusal&) { // nothing among them can go into a module
            }
        }
        return made;
    }

    static int CountViewsAcross(const CInstCustom& module, const InstList& some)
    {
        int count = 0;
        const auto isMoved = [&](const CInst& inst) {
            return std::ranges::count(some, &inst) > 0 && !dynamic_cast<const CInstPort*>(&inst);
        };
        for (const auto& inst : module.Insts())
            for (const auto& output : inst->Outputs())
                for (const CLink* link : output->Links())
                    count +=
                        output->GetType() == ConnectorType::View && isMoved(*inst) != isMoved(link->End().GetOwner());
        return count;
    }

    /// No file holds how much of the sequencer's step has gone by. Answers whether that is nothing now.
    bool AwaitBeat()
    {
        constexpr int kLongestStep = 150;
        const auto stepper =
            std::ranges::find(Root().Insts(), "Stepper", [](const auto& inst) { return inst->GetLabel(); });
        if (stepper == Root().Insts().end())
            return true;
        const auto position = [&] { return (*stepper)->Out(0).GetInt(editor->synth->NewTriggerId()); };
        const int before = position();
        for (int buffers = 0; buffers < kLongestStep && position() == before; ++buffers)
            Play(1);
        return position() != before;
    }

    Impression Look()
    {
        CSynth& synth = Seen();
        Impression impression;
        synth.ResetVoices();
        Play(60); // until a scope has forgotten what was there before
        impression.atRest = Picture(synth);
        static constexpr std::pair<int16_t, int16_t> kNotes[] = {{48, 100}, {60, 60}, {67, 127}};
        for (const auto& [note, velocity] : kNotes) {
            Send(synth, MidiMessage::kNoteOn, note, velocity);
            std::ranges::copy(Play(15), std::back_inserter(impression.sound));
        }
        impression.playing = Picture(synth);
        for (const auto& [note, velocity] : kNotes)
            Send(synth, MidiMessage::kNoteOff, note, 0);
        std::ranges::copy(Play(15), std::back_inserter(impression.sound));
        return impression;
    }

    static Image Picture(const CSynth& synth)
    {
        constexpr float kZoom = 6;
        CInstModStart* gui = FindPanel(synth.Root());
        if (!gui)
            return {};
        const RectF area = gui->GetArea().Scaled(kZoom);
        Image image({int(area.width), int(area.height)});
        Graphics graphics(image);
        graphics.Clear(kPanelBackground);
        gui->DrawPanel({.graphics = graphics, .zoom = kZoom});
        return image;
    }

    /// They must still do what they did.
    void TurnKnobs()
    {
        CSynth& synth = Seen();
        constexpr int kDrags = 4;
        constexpr float kPixels = 8; // to a unit; at other places, rounding would differ with the module's position
        Send(synth, MidiMessage::kProgramChange, random() % 16, 0);
        const CInstModStart* gui = FindPanel(synth.Root());
        for (int drag = 0; gui && drag < kDrags; ++drag) {
            CInstCustom& module = *gui->GetParent();
            const PointF corner = ToPointF(module.GetPos());
            const RectF area = gui->GetArea();
            PointF at = area.TopLeft() + PointF{random() % int(area.width * kPixels) / kPixels,
                                                random() % int(area.height * kPixels) / kPixels};
            if (!module.IsClickArea(at))
                continue;
            const auto message = [&] {
                return CMouseMsg{.point = at + corner, .panelPoint = at + corner, .pixel = Rounded(at * kPixels)};
            };
            LeftButton& button = synth.Service<LeftButton>();
            button.Press(module, message());
            at.y += random() % 20 - 10.0f;
            button.Move(message());
            button.Release(message());
            Play(2);
        }
    }

    static void Send(CSynth& synth, MidiMessage::Status status, int16_t data1, int16_t data2)
    {
        synth.Service<SynthMidi>().SendFromKeyboard({status, 1, data1, data2});
    }

    std::vector<float> Play(int buffers)
    {
        std::vector<float> sound;
        for (; buffers > 0; --buffers) {
            const Wave wave = card.PlayBuffer();
            for (const int side : {0, 1})
                std::ranges::copy(wave.Channel(side), std::back_inserter(sound));
            time->Advance(std::chrono::nanoseconds(std::chrono::seconds(kBuffer)) / kRate);
            RunPendingUiWork();
        }
        return sound;
    }

    CSynth& Seen() const { return program ? program->document.GetSynth() : *editor->synth; }
    CInstCustom& Root() const { return editor->synth->Root(); }
    Bytes File() const { return SaveModuleFile(Root(), {}); }

    struct Editor {
        explicit Editor(std::unique_ptr<CSynth> schematic) : synth(std::move(schematic)) {}
        std::unique_ptr<CSynth> synth;
        CSchematicModifier modifier{*synth};
        EditorWnd window{modifier};
    };
    struct Program {
        explicit Program(CEXEDoc::Source source) : document(std::move(source))
        {
            view.Load();
            view.ConnectDevices();
        }
        CEXEDoc document;
        CEXEView view{document};
    };

    const ScopedValue<bool> still{GetAppSettings().animateModules, false};
    const ScopedValue<bool> plain{GetAppSettings().fileCompression, false};
    const InstrumentFolder instruments;
    OfflineHardware card{{.bufferFrames = kBuffer, .input = Noise()}};
    HardwareScope cardScope{card};
    std::optional<SimulatedTime> time{std::in_place};
    std::optional<Editor> editor;
    std::optional<Program> program;
    std::mt19937 random;
    bool isDrawnAlike = true;
    std::string told;
};

TEST_P(Stories, GoOnAsIfNothingButPlayingHadHappened)
{
    const int first = CountFromEnvironment("FIRST_SEED", 1), last = CountFromEnvironment("LAST_SEED", first);
    for (int seed = first; seed <= last; ++seed) {
        const std::vector<Impression> expected = Tell(seed, {"nothing", [] {}, Change::kSchematic});
        for (const Change& change : changes) {
            std::vector<Impression> looks;
            EXPECT_NO_THROW(looks = Tell(seed, change)) << told;
            const std::string difference = FirstDifference(looks, expected, isDrawnAlike);
            EXPECT_EQ(difference, "") << told;
        }
    }
    TakeMessages();
}

INSTANTIATE_TEST_SUITE_P(Examples, Stories,
                         testing::Values("synth", "sampler", "sequencer", "echo", "scope", "sign", "fader", "biquad",
                                         "modules", "tone"),
                         [](const auto& example) { return std::string(example.param); });

} // namespace
