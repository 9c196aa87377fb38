#include "hand.h"

#include "catalogue/kinds.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/offline/wave.h"
#include "model/messages/midi_message.h"
#include "model/panel/module_gui.h"
#include "platform/files/files.h"
#include "platform/text/text.h"
#include "support/edits.h"
#include "support/screen/typist.h"

namespace {

constexpr Point kFree{0, 200}; ///< below the examples

std::string NameOf(const CInst& inst)
{
    return inst.GetLabel().empty() ? inst.GetName() : inst.GetLabel();
}

} // namespace

UserFolder::UserFolder()
{
    const auto write = [&](const char* name, ByteSpan contents) { WriteFile(*this / name, contents); };
    const auto writeWave = [&](const char* name, const char* samples) {
        write(name, MakeWaveFile({8000, 1, SampleType::Int16LSB, FromHex(samples)}));
    };
    writeWave("pipe.wav", "0000 0030 0050 0030 0000 00D0 00B0 00D0");
    writeWave("click.wav", "0040 00C0 0040 00C0");
    write("organ.sfz", AsBytes("<region> sample=pipe.wav pitch_keycenter=60 loop_mode=loop_continuous loop_end=8"));
    write("split.sfz", AsBytes("<region> sample=pipe.wav hikey=59 loop_mode=loop_continuous loop_end=8"
                               "<region> sample=click.wav lokey=60"));
    write("damaged.sfz", AsBytes("<region> sample=missing.wav"));
    write("sky.png", Image({3, 2}, Colour{0xFF6090D0}).EncodePng());
    write("wood.png", Image({4, 1}, Colour{0xFF805020}).EncodePng());
}

std::string Hand::Act()
{
    switch (Below(14)) {
    case 0: return PlayNote();
    case 1: return ChooseProgram();
    case 2: return UndoOwn();
    case 3:
    case 4: return TypeIntoControl();
    case 5:
    case 6: return AnswerDialog();
    case 7:
    case 8: return DragOnSomeModule();
    case 9: return UsePresetFile();
    case 10: return HangPicture();
    default: return DragOn(Root());
    }
}

std::string Hand::PlayNote()
{
    const int16_t note = 48 + Below(24), velocity = 1 + Below(127);
    SynthMidi& midi = m_window.Synth().Service<SynthMidi>();
    midi.SendFromKeyboard({MidiMessage::kNoteOn, 1, note, velocity});
    m_wait();
    midi.SendFromKeyboard({MidiMessage::kNoteOff, 1, note, 0});
    return Format("note %d", note);
}

std::string Hand::ChooseProgram()
{
    const int16_t program = Below(16);
    m_window.Synth().Service<SynthMidi>().SendFromKeyboard({MidiMessage::kProgramChange, 1, program, 0});
    return Format("program %d", program);
}

std::string Hand::UndoOwn()
{
    CSchematicModifier& modifier = m_window.Modifier();
    if (modifier.History().IsClean())
        return "undo nothing";
    modifier.Undo();
    return "undo";
}

std::string Hand::DragOnSomeModule()
{
    const InstList modules = InstsWithin(
        Root(), [](CInst* inst) { return inst->AsModule() && inst->AsModule()->Panels().GetGui(PanelKind::Front); });
    return DragOn(modules.empty() ? Root() : *Any(modules)->AsModule());
}

std::string Hand::DragOn(CInstCustom& module)
{
    static constexpr const char* kTyped[] = {"7\n", "440\n", "C3 E3 G3\n", "\x01\x01\n", kEscapeKey};
    static_assert(*kDownKey == '\x01');
    const CInstModStart* gui = module.Panels().GetGui(PanelKind::Front);
    if (!gui)
        return "look at " + NameOf(module);
    m_window.Show(module);
    m_window.SetFace(EditorWnd::Face::Panel);
    const RectF area = gui->GetArea().Moved(ToPointF(module.GetPos()));
    const auto spot = [&] {
        const PointF at = area.TopLeft() + PointF{Below(1000) * area.width / 1000, Below(1000) * area.height / 1000};
        return Rounded(m_window.Panel().GetViewport().ToPixels(at));
    };
    Point at = spot();
    std::string told = Format("press %s at %d,%d", NameOf(module).c_str(), at.x, at.y);
    m_window.OnMouse({MouseAction::Move, at});
    m_window.OnMouse({Below(8) == 0 ? MouseAction::LeftDoubleClick : MouseAction::LeftDown, at});
    m_wait();
    for (int moves = Below(3); moves > 0; --moves) {
        at = Below(2) ? spot() : at + Point{Below(41) - 20, Below(161) - 80};
        told += Format(", drag to %d,%d", at.x, at.y);
        m_window.OnMouse({MouseAction::Move, at});
        m_wait();
    }
    m_window.OnMouse({MouseAction::LeftUp, at});
    Type(m_window.GetWindow(), Any(kTyped));
    return told;
}

std::string Hand::TypeIntoControl()
{
    const InstList controls = InstsWithin(Root(), [&](CInst* inst) {
        switch (inst->GetKind()) {
        case Kind::EditControl:
        case Kind::DropListControl:
        case Kind::PopupListControl: return true;
        case Kind::Float:
        case Kind::Int: return inst->GetParent() == &Root(); // those within belong to the recipe
        default: return false;
        }
    });
    if (controls.empty())
        return "find nothing to type into";
    CInst& control = *Any(controls);
    const std::string text =
        control.GetKind() == Kind::EditControl && Below(2) ? "A2 C4 - E4" : std::to_string(Below(8));
    TypeInto(m_window.Modifier(), control, text);
    return "type " + text + " into " + NameOf(control);
}

std::string Hand::AnswerDialog()
{
    // A File Dialog isn't saved with its answer. The sampler's hands it on to a component that is.
    const InstList dialogs = InstsWithin(Root(), [](CInst* inst) {
        return inst->GetKind() == Kind::ColourDialog ||
               (inst->GetKind() == Kind::FileDialog && inst->GetParent()->GetLabel() == "Instrument");
    });
    if (dialogs.empty())
        return "find no dialog";
    CInst& dialog = *Any(dialogs);
    const std::string answer = dialog.GetKind() == Kind::ColourDialog ? Format("(255:%d:90:0)", Below(256))
                                                                      : m_folder / Any(UserFolder::kInstruments);
    const auto work = m_window.StartHandWork();
    dialog.PropSetValues({answer});
    dialog.Out(1).SendTrigger(dialog.NewTriggerId());
    return "answer " + NameOf(dialog) + " with " + answer.substr(answer.rfind('/') + 1);
}

/// Saves all programs, or loads those that were saved last.
std::string Hand::UsePresetFile()
{
    enum { kSave = 1, kLoad };
    CInst* const manager = Root().FindInstByKind(Kind::PresetManager);
    if (!manager)
        return "find no programs";
    if (CInst* const file = Root().FindInstByKind(Kind::PresetTextFile)) {
        const int press = Below(2) ? kSave : kLoad;
        Press(*file, press);
        return press == kSave ? "save the programs" : "load the programs";
    }
    CInst& file = PlaceFile(*manager->GetParent(), Kind::PresetTextFile, m_folder / "programs.txt");
    m_window.Modifier().Link(file.Out(0), manager->Out(0).Links().front()->End());
    Press(file, kSave);
    return "save the programs in a new file";
}

std::string Hand::HangPicture()
{
    enum { kView, kArea, kBitmap };
    enum { kLoad = 1 };
    CSchematicModifier& modifier = m_window.Modifier();
    CInst* const panel = Root().Panels().GetGui(PanelKind::Front);
    if (!panel)
        return "find no panel";
    const char* const name = Any(UserFolder::kPictures);
    CInst& picture = PlaceFile(Root(), Kind::Bitmap, m_folder / name);
    CInst& drawing = modifier.Place(Root(), Kind::BitmapDraw, kFree);
    CInst& area = modifier.Place(Root(), Kind::String, kFree);
    const Point corner{Below(20), Below(20)};
    TypeInto(modifier, area, Format("%d,%d,4,3", corner.x, corner.y));
    modifier.Link(area.Out(0), drawing.In(kArea));
    modifier.Link(picture.Out(0), drawing.In(kBitmap));
    modifier.Link(panel->Out(0), drawing.In(kView));
    Press(picture, kLoad);
    return Format("hang %s on the panel", name);
}

/// A component that reads or writes the file, with the path at its first input.
CInst& Hand::PlaceFile(CInstCustom& module, Kind kind, const std::string& path)
{
    CSchematicModifier& modifier = m_window.Modifier();
    CInst &file = modifier.Place(module, kind, kFree), &text = modifier.Place(module, Kind::String, kFree);
    TypeInto(modifier, text, path);
    modifier.Link(text.Out(0), file.In(0));
    return file;
}

/// As a button that is linked to the input.
void Hand::Press(CInst& inst, int in)
{
    const auto work = m_window.StartHandWork();
    inst.L2R_Trigger(inst.NewTriggerId(), in);
}
