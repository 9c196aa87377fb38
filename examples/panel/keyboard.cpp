#include "keyboard.h"

#include "../kit/remark.h"
#include "look.h"
#include "model/messages/midi_message.h"
#include "platform/text/text.h"

namespace {

constexpr int kLowestNote = 36, kLowestWithLetter = 48, kHighestNote = 72;
constexpr std::string_view kLetters = "ZSXDCVGBHNJMQ2W3ER5T6Y7UI";
constexpr int kWhiteKeys = 22;
constexpr int kVelocity = 100;

/// The outputs of a MIDI Splitter.
enum { kStatus, kChannel, kNote, kNoteVelocity, kChanged };

bool IsBlack(int note)
{
    return std::string_view(".#.#..#.#.#.")[note % 12] == '#';
}

/// 1 while the note sounds, else 0.
Formula Listen(const Recipe& key, int note)
{
    const auto mine = key.WirelessIn(ConnectorType::Midi, {}, "Heard") >> key.Add(Kind::NoteEqual);
    Formula(note) >> mine["Note"];
    const auto message = mine >> key.Add(Kind::MidiSplitter);
    const Formula isOn = Formula::Apply(Kind::IntEquals, {message[kStatus], MidiMessage::kNoteOn});
    const Formula isOff = Formula::Apply(Kind::IntEquals, {message[kStatus], MidiMessage::kNoteOff});
    const Formula isNote = Formula::Apply(Kind::TriggerSwitch, {message[kChanged], isOn + isOff});
    return Formula::Apply(Kind::FloatSampleAndHold, {isOn * Min(message[kNoteVelocity], 1), isNote});
}

void Play(const Recipe& key, Ingredient mouse, int note)
{
    const auto held = (mouse >> key.Add(Kind::MouseDrag))["Dragging"];
    const Formula status = MidiMessage::kNoteOff + (MidiMessage::kNoteOn - MidiMessage::kNoteOff) * Formula(held);
    Formula::Apply(Kind::MidiEvent, {status, 1, note, kVelocity, held}) >>
        key.Add(Kind::ModuleWirelessOutput, {}, "Played").Typed(ConnectorType::Midi);
}

/// On the schematic each octave is a row, with the black keys above the white.
Point SpotOf(int note)
{
    constexpr int kColumns[] = {0, 1, 2, 3, 4, 6, 7, 8, 9, 10, 11, 12};
    const int octave = std::min((note - kLowestNote) / 12, 2), step = note - kLowestNote - 12 * octave;
    return {4 + 7 * (step < 12 ? kColumns[step] : 14), 29 + 30 * octave + (IsBlack(note) ? 0 : 12)};
}

void AddKey(const Painter& board, const RectF& place, int note)
{
    const auto [key, face] = board.Nest(Format("Note %d", note), place, SpotOf(note));
    const bool black = IsBlack(note);
    const RectF body{0.1f, -1, place.width - 0.3f, place.height + 0.9f}; // its upper corners lie out of sight
    const Formula sounding = Listen(key, note);

    face.Box(body, black ? Colour{0xFF0B0C0F} : Colour{0xFFB4BAC4}, 1);
    face.Box({body.x, body.y, body.width, body.height - 0.5}, black ? Colour{0xFF2A2E35} : Colour{0xFFEEF0F3}, 1);
    face.Box(body, {look::kAmber, 225 * sounding}, 1);
    if (note >= kLowestWithLetter) {
        const char letter[] = {kLetters[note - kLowestWithLetter], '\0'};
        const Colour ink = black ? look::kDim : Colour{0xFF6B7382};
        face.Text({body.x, place.height - 3, body.width, 2}, {ink, "Arial,1.25,bold"}, letter);
    }
    face.RedrawOn(sounding);

    Play(key, face.Mouse({0, 0, place.width, place.height}), note);
}

} // namespace

void AddKeyboard(const Painter& panel, const RectF& place, Point at, Ingredient midi)
{
    const auto [keyboard, board] = panel.Nest("Keyboard", place, at);
    Remark(keyboard, "Each key is a module that lights up with its note, and sends it when it is clicked. The notes "
                     "reach Voices through the air.");
    const auto heard = keyboard.WirelessOut(ConnectorType::Midi, {30, 13}, "Heard");
    keyboard.Input(ConnectorType::Midi, {4, 13}, "MIDI") >> heard;
    const Recipe played = keyboard.Module({5, 19}, "Played"); // only a module beside the keys can hear them
    played.WirelessIn(ConnectorType::Midi, {}, "Played") >> played.Output(ConnectorType::Midi);
    played >> heard;
    played >> keyboard.Add(Kind::ModuleWirelessOutput, {30, 20}, kKeysChannel).Typed(ConnectorType::Midi);

    // The black keys come second, so that they are drawn on top and get the mouse first.
    const float white = place.width / kWhiteKeys, narrow = 3.6f;
    for (const bool black : {false, true}) {
        float left = 0;
        for (int note = kLowestNote; note <= kHighestNote; ++note) {
            if (IsBlack(note) == black) {
                const RectF keyPlace =
                    black ? RectF{left - narrow / 2, 0, narrow, 7} : RectF{left, 0, white, place.height};
                AddKey(board, keyPlace, note);
            }
            left += IsBlack(note) ? 0 : white;
        }
    }
    midi >> keyboard["MIDI"];
}
