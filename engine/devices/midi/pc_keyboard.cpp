#include "engine/devices/midi/pc_keyboard.h"

#include "engine/devices/midi/synth_midi.h"
#include "model/host.h"
#include "model/messages/midi_message.h"
#include "model/synth.h"
#include "platform/files/settings.h"
#include "platform/window/input.h"

namespace {

constexpr int kLowestNote = 48;
constexpr int16_t kVelocity = 127;

// From the lowest note up, by where the keys lie; the letters are those of a US keyboard.
// clang-format off
constexpr int kScanCodes[] = {
//  Z   S   X   D   C   V   G   B   H   N   J   M
    44, 31, 45, 32, 46, 47, 34, 48, 35, 49, 36, 50,
//  Q   2   W   3   E   R   5   T   6   Y   7   U   I
    16,  3, 17,  4, 18, 19,  6, 20,  7, 21,  8, 22, 23,
};
// clang-format on

/// Whatever lies in those places, only these keys play.
constexpr std::string_view kPlayingKeys = "2356789ABCDEFGHIJKMNQRSTUVWXYZ";

} // namespace

void PcKeyboard::OnPcKeyDown(const KeyEvent& key)
{
    m_keysDown.insert(key.virtualKey);
    m_keyDownHandlers.ForEach([&](KeyHandler& handler) { handler.OnPcKey(key); });
    const bool isCommand = key.modifiers.control || key.modifiers.alt || key.wasDown; // which repeats after Ctrl is up
    if (!isCommand && m_keysPlayed.insert(key.virtualKey).second)
        Play(MidiMessage::kNoteOn, key);
}

void PcKeyboard::OnPcKeyUp(const KeyEvent& key)
{
    m_keysDown.erase(key.virtualKey);
    m_keyUpHandlers.ForEach([&](KeyHandler& handler) { handler.OnPcKey(key); });
    if (m_keysPlayed.erase(key.virtualKey) > 0)
        Play(MidiMessage::kNoteOff, key);
}

void PcKeyboard::Play(int16_t status, const KeyEvent& key)
{
    const int* place = std::ranges::find(kScanCodes, key.scanCode);
    if (HasHost() || place == std::end(kScanCodes) || std::ranges::count(kPlayingKeys, key.virtualKey) == 0)
        return;
    const auto channel = static_cast<int16_t>(GetAppSettings().pcKeyboardMidiChannel);
    const auto note = static_cast<int16_t>(kLowestNote + (place - kScanCodes));
    m_synth.Service<SynthMidi>().SendFromKeyboard({status, channel, note, kVelocity});
}
