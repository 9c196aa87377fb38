// "It plays on while you change it."
#include "editing_fixture.h"

#include "editor/editing/clipping.h"
#include "model/messages/midi_message.h"
#include "platform/threads/ui_thread.h"
#include "support/sound/organ.h"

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
        Play(20);
        Send(MidiMessage::kNoteOff, 72);
    }

    void Send(MidiMessage::Status status, int16_t key)
    {
        CInst& allocator = *Root().FindInstByKind(Kind::MidiToVoices);
        allocator.L2R_Midi(synth->NewTriggerId(), {status, 1, key, 100}, 0);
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

} // namespace
