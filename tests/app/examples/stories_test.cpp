// The examples in the hands of a user. Each is opened and played on, and then saved, put into modules, copied, undone
// or exported: it must sound, look and go on as if only the playing had happened. FIRST_SEED and LAST_SEED are for a
// long run, and fewer STEPS than usual find the one that matters.

#include "audience.h"
#include "hand.h"

#include "app/player/exe_doc.h"
#include "app/player/exe_view.h"
#include "catalogue/kinds.h"
#include "components/factory.h"
#include "editor/editing/clipping.h"
#include "model/file/module_file.h"
#include "model/module/ports.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"
#include "platform/text/text.h"
#include "support/dice.h"
#include "support/edits.h"
#include "support/screen/typist.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace {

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
        audience.Wait(5);
        Improvise(seed);
        if (CInst* clock = Root().FindInstByKind(Kind::TriggerDiv))
            clock->Refresh(); // no file holds how much of the sequencer's step has gone by

        dice = Dice(seed);
        isDrawnAlike = true;
        const Bytes file = File();
        TakeMessages(); // of files that are damaged or missing
        change.make();
        EXPECT_THAT(TakeMessages(), testing::IsEmpty()) << told;
        EXPECT_TRUE(change.keeps < Change::kFile || File() == file) << told;

        audience.StartTimersAnew();
        if (plugin)
            return {audience.Attend(*plugin)};
        CSynth& synth = program ? program->document.GetSynth() : *editor->synth;
        std::vector impressions = {audience.Attend(synth)};
        audience.TurnKnobs(synth, seed);
        impressions.push_back(audience.Attend(synth));
        if (change.keeps >= Change::kSchematic) {
            Improvise(seed + 1);
            impressions.push_back(audience.Attend(synth));
        }
        return impressions;
    }

    void Improvise(int seed)
    {
        const auto closeWhatIsOpen = [&] { // a menu, and a text beneath it
            Type(editor->window.GetWindow(), std::string(kEscapeKey) + kEscapeKey);
        };
        closeWhatIsOpen();
        const auto wait = [&] { audience.Wait(1); };
        Hand hand(editor->window, folder, wait, seed);
        for (int steps = CountFromEnvironment("STEPS", 8); steps > 0; --steps) {
            told += "\n    " + hand.Act();
            audience.Wait(2);
        }
        closeWhatIsOpen();
        audience.Wait(20);
    }

    const std::vector<Change> changes = {
        {"save and open", [&] { Reopen(); }, Change::kFile},
        {"open where its files are missing",
         [&] {
             const std::string elsewhere = folder.Path() + "-elsewhere";
             std::filesystem::rename(folder.Path(), elsewhere);
             Reopen();
             std::filesystem::rename(elsewhere, folder.Path());
         },
         Change::kSchematic},
        {"make modules", [&] { MakeModules(); }},
        {"make modules, save and open",
         [&] {
             MakeModules();
             Reopen();
         }},
        {"make modules and undo",
         [&] {
             for (int made = MakeModules(); made > 0; --made)
                 editor->modifier.Undo();
             isDrawnAlike = true;
         },
         Change::kFile},
        {"make one module of all", [&] { editor->modifier.MakeModule(Pointers(Root().Insts())); }},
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
        {"export a program",
         [&] {
             const Bytes file = SaveModuleFile(Root(), {.exported = true}); // what a program would have at its end
             editor.reset();
             program.emplace(CEXEDoc::Source{file});
         }},
        {"export a plug-in",
         [&] {
             if (Root().HasInstrumentPins())
                 plugin.emplace(ExportedPlugin(Root()));
         }},
    };

    void Open(std::unique_ptr<CSynth> schematic)
    {
        plugin.reset();
        program.reset();
        editor.reset();
        editor.emplace(std::move(schematic));
    }

    void Reopen() { Open(LoadModuleFile(File(), GetComponentFactory()).synth); }

    /// Of components that are chosen at random. Answers how many it has made.
    int MakeModules()
    {
        int made = 0;
        for (int tries = 5; tries > 0; --tries) {
            std::vector<CInstCustom*> modules;
            Root().ForEachModule([&](CInstCustom& module) { modules.push_back(&module); });
            CInstCustom& module = dice.Below(2) ? Root() : *dice.Any(modules);
            const int share = 2 + dice.Below(4);
            InstList some;
            std::ranges::copy_if(Pointers(module.Insts()), std::back_inserter(some), [&](CInst* inst) {
                return dice.Below(share) == 0 && inst->GetKind() != Kind::ModuleGui; // a panel stays in its own module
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
    const UserFolder folder;
    Audience audience;
    std::optional<Editor> editor;
    std::optional<Program> program;
    std::optional<PluginHost> plugin;
    Dice dice{1};
    bool isDrawnAlike = true;
    std::string told;
};

TEST_P(Stories, GoOnAsIfTheyHadOnlyBeenPlayed)
{
    const int first = CountFromEnvironment("FIRST_SEED", 1), last = CountFromEnvironment("LAST_SEED", first);
    for (int seed = first; seed <= last; ++seed) {
        const std::vector<Impression> expected = Tell(seed, {"nothing", [] {}, Change::kSchematic});
        for (const Change& change : changes) {
            std::vector<Impression> impressions;
            EXPECT_NO_THROW(impressions = Tell(seed, change)) << told;
            for (size_t i = 0; i < impressions.size(); ++i) {
                if (!isDrawnAlike)
                    impressions[i].panels.reset();
                EXPECT_EQ(DifferenceBetween(impressions[i], expected[i]), "")
                    << "in impression " << i << " of " << told;
            }
        }
    }
    TakeMessages();
}

INSTANTIATE_TEST_SUITE_P(Examples, Stories,
                         testing::Values("synth", "sampler", "sequencer", "echo", "scope", "sign", "fader", "biquad",
                                         "modules", "tone"),
                         [](const auto& example) { return std::string(example.param); });

} // namespace
