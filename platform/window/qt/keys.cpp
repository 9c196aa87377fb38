#include "platform/window/qt/keys.h"

#include <QGuiApplication>

#include <span>

namespace {

struct Translation {
    int from;
    int to;
};

// clang-format off
constexpr Translation kNamedKeys[] = {
    {Qt::Key_Backspace, 0x08}, {Qt::Key_Tab,      0x09}, {Qt::Key_Backtab, 0x09}, {Qt::Key_Clear,      0x0C},
    {Qt::Key_Return,    0x0D}, {Qt::Key_Enter,    0x0D}, {Qt::Key_Shift,   0x10}, {Qt::Key_Control,    0x11},
    {Qt::Key_Alt,       0x12}, {Qt::Key_AltGr,    0x12}, {Qt::Key_Pause,   0x13}, {Qt::Key_CapsLock,   0x14},
    {Qt::Key_Escape,    0x1B}, {Qt::Key_Space,    0x20}, {Qt::Key_PageUp,  0x21}, {Qt::Key_PageDown,   0x22},
    {Qt::Key_End,       0x23}, {Qt::Key_Home,     0x24}, {Qt::Key_Left,    0x25}, {Qt::Key_Up,         0x26},
    {Qt::Key_Right,     0x27}, {Qt::Key_Down,     0x28}, {Qt::Key_Print,   0x2C}, {Qt::Key_Insert,     0x2D},
    {Qt::Key_Delete,    0x2E}, {Qt::Key_Meta,     0x5B}, {Qt::Key_Super_L, 0x5B}, {Qt::Key_Super_R,    0x5C},
    {Qt::Key_Menu,      0x5D}, {Qt::Key_NumLock,  0x90}, {Qt::Key_ScrollLock, 0x91},
};

constexpr Translation kNumpadSigns[] = {
    {'*', 0x6A}, {'+', 0x6B}, {'-', 0x6D}, {'.', 0x6E}, {',', 0x6E}, {'/', 0x6F},
};

/// By scan code, as on an American keyboard: for keys whose character changes with Shift, and for other alphabets.
constexpr struct { int first; std::string_view keys; } kRows[] = {
    { 2, "1234567890\xBD\xBB"},
    {16, "QWERTYUIOP\xDB\xDD"},
    {30, "ASDFGHJKL\xBA\xDE\xC0"},
    {43, "\xDC" "ZXCVBNM\xBC\xBE\xBF"},
    {86, "\xE2"},
};

/// The kernel numbers the keys of the old keyboard by their scan codes. These came later.
constexpr Translation kExtendedKeys[] = {
    { 96, 0x1C}, { 97, 0x1D}, { 98, 0x35}, { 99, 0x37}, {100, 0x38}, {102, 0x47}, {103, 0x48}, {104, 0x49}, {105, 0x4B},
    {106, 0x4D}, {107, 0x4F}, {108, 0x50}, {109, 0x51}, {110, 0x52}, {111, 0x53}, {125, 0x5B}, {126, 0x5C}, {127, 0x5D},
};
// clang-format on

constexpr int kLastOldKey = 88;
constexpr int kX11KeyOffset = 8;

int Translate(std::span<const Translation> table, int from)
{
    const auto row = std::ranges::find(table, from, &Translation::from);
    return row == table.end() ? 0 : row->to;
}

int VirtualKeyByMeaning(int key, bool onNumpad)
{
    if (key >= Qt::Key_A && key <= Qt::Key_Z)
        return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return VirtualKey::kF1 + key - Qt::Key_F1;
    if (onNumpad && key >= Qt::Key_0 && key <= Qt::Key_9)
        return VirtualKey::kNumpad0 + key - Qt::Key_0;
    if (const int sign = onNumpad ? Translate(kNumpadSigns, key) : 0)
        return sign;
    return Translate(kNamedKeys, key);
}

int VirtualKeyByPlace(int kernelKey)
{
    for (const auto& [first, keys] : kRows)
        if (kernelKey >= first && kernelKey < first + std::ssize(keys))
            return static_cast<uint8_t>(keys[kernelKey - first]);
    return 0;
}

} // namespace

Modifiers FromQt(Qt::KeyboardModifiers modifiers)
{
    return {.shift = modifiers.testFlag(Qt::ShiftModifier),
            .control = modifiers.testFlag(Qt::ControlModifier),
            .alt = modifiers.testFlag(Qt::AltModifier)};
}

Modifiers GetModifiers()
{
    return FromQt(QGuiApplication::keyboardModifiers());
}

KeyEvent ToKeyPress(const QKeyEvent& event)
{
    const int kernelKey = std::max(static_cast<int>(event.nativeScanCode()) - kX11KeyOffset, 0);
    const int meaning = VirtualKeyByMeaning(event.key(), event.modifiers().testFlag(Qt::KeypadModifier));
    const int extendedCode = Translate(kExtendedKeys, kernelKey);
    return {.virtualKey = meaning ? meaning : VirtualKeyByPlace(kernelKey),
            .scanCode = kernelKey <= kLastOldKey ? kernelKey : extendedCode,
            .extended = extendedCode != 0,
            .modifiers = FromQt(event.modifiers()),
            .character = event.key() >= ' ' && event.key() <= '~' ? QChar(event.key()).toLower().toLatin1() : '\0'};
}
