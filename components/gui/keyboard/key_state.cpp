#include "components/gui/keyboard/key_state.h"

#include "engine/devices/midi/pc_keyboard.h"
#include "model/synth.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"
#include "platform/window/input.h"

namespace {

using namespace VirtualKey;
constexpr std::pair<std::string_view, int> kModifierNames[] = {
    {"CTRL", kControl}, {"CONTROL", kControl}, {"SHIFT", kShift}, {"ALT", kAlt}};

/// As on an American keyboard: what is typed with Shift, and the keys that type it.
constexpr std::string_view kShiftedSigns = "!@#$%^&*()_+{}:\"~|<>?";
constexpr std::string_view kKeysOfSigns = "1234567890\xBD\xBB\xDB\xDD\xBA\xDE\xC0\xDC\xBC\xBE\xBF";

/// 0 for none.
int FindVirtualKey(const std::string& given)
{
    if (const int number = LeadingInt(given); number != 0 || given.empty())
        return number;
    const std::string text = ToUpper(given);
    for (const auto& [name, key] : kModifierNames)
        if (text.find(name) != text.npos)
            return key;
    if (const size_t sign = kShiftedSigns.find(text[0]); sign != kShiftedSigns.npos)
        return static_cast<uint8_t>(kKeysOfSigns[sign]);
    return text[0] >= 'A' && text[0] <= 'Z' ? text[0] : 0;
}

} // namespace

bool CInstIsKeyPressed::R2L_GetBoolean(int id, int)
{
    // The modifiers come with the mouse too, when the keyboard is another window's.
    const int key = FindVirtualKey(In(0).GetString(id));
    const Modifiers modifiers = GetModifiers();
    return (key > 0 && GetSynth().Service<PcKeyboard>().IsKeyDown(key)) || (key == kShift && modifiers.shift) ||
           (key == kControl && modifiers.control) || (key == kAlt && modifiers.alt);
}
