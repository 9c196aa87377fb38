/// What the mouse and the keyboard tell a window.
#pragma once

#include "platform/drawing/geometry.h"

struct Modifiers {
    bool shift = false;
    bool control = false;
    bool alt = false;

    constexpr bool operator==(const Modifiers&) const = default;
};

/// Those that were down at the event that is being handled.
Modifiers GetModifiers();

/// The second press of a double click comes as the double click alone. Every press gets its release.
enum class MouseAction {
    Move,
    LeftDown,
    LeftUp,
    LeftDoubleClick,
    RightDown,
    RightUp,
    RightDoubleClick,
    MiddleDown,
    MiddleUp,
    Wheel
};

struct MouseEvent {
    MouseAction action;
    Point point; ///< In the window's coordinates. It lies outside when the pointer has left, or is dragged away.
    Modifiers modifiers;
    PointF wheel; ///< In notches, to the left and upwards.

    constexpr bool IsLeftPress() const
    {
        return action == MouseAction::LeftDown || action == MouseAction::LeftDoubleClick;
    }
    constexpr bool IsRelease() const
    {
        return action == MouseAction::LeftUp || action == MouseAction::RightUp || action == MouseAction::MiddleUp;
    }
    constexpr bool IsPress() const
    {
        return action != MouseAction::Move && action != MouseAction::Wheel && !IsRelease();
    }
};

/// Schematics know keys by these numbers. Letters and digits are their own capitals in ASCII.
namespace VirtualKey {
inline constexpr int kBackspace = 0x08, kEnter = 0x0D, kEscape = 0x1B, kSpace = 0x20;
inline constexpr int kShift = 0x10, kControl = 0x11, kAlt = 0x12;
inline constexpr int kLeft = 0x25, kUp = 0x26, kRight = 0x27, kDown = 0x28, kInsert = 0x2D, kDelete = 0x2E;
inline constexpr int kNumpad0 = 0x60;
inline constexpr int kF1 = 0x70;
inline constexpr int kF11 = kF1 + 10;
} // namespace VirtualKey

struct KeyEvent {
    int virtualKey = 0;    ///< What the key means in the user's layout.
    int scanCode = 0;      ///< Where it lies on the keyboard, in scan code set 1.
    bool extended = false; ///< It shares its scan code with a key of the numeric pad or of the left hand.
    bool wasDown = false;  ///< True for repeats and for releases.
    bool isDown = true;
    Modifiers modifiers;
    char character = 0; ///< What it types, in small letters, if that is a sign of ASCII.

    /// All of it in one word, as the Key Down and Key Up components hand it out.
    constexpr int Flags() const
    {
        return scanCode | extended << 8 | modifiers.alt << 13 | wasDown << 14 | !isDown << 15;
    }
};
