/// The values that say what text looks like and where it sits in its box, and the typefaces there are to choose from.
#pragma once

#include <string>
#include <string_view>
#include <vector>

inline constexpr char kDefaultFontFamily[] = "Arial";

struct Font {
    /// Bits of `style`. Schematics give them as numbers, too.
    enum Style : unsigned { kRegular = 0, kBold = 1, kItalic = 2, kUnderline = 4, kStrikeOut = 8 };

    std::string family = kDefaultFontFamily; ///< Case doesn't count. One that is not installed draws as the default.
    float size = 8;                          ///< The em, in pixels; fractions count.
    unsigned style = kRegular;

    bool operator==(const Font&) const = default;
};

/// Points do not follow the screen: an inch is always 96 pixels.
inline constexpr float kPixelsPerPoint = 96.0f / 72.0f;

/// Near is where reading begins: left, or right in right-to-left text; top.
enum class Alignment { Near, Centre, Far };

struct StringFormat {
    /// Bits of `flags`. Schematics give them as numbers, too; other bits are carried along and mean nothing.
    enum Flag : unsigned {
        kRightToLeft = 0x0001,
        kVertical = 0x0002, ///< Lines turned clockwise into columns.
        kNoWrap = 0x1000,
        kNoClip = 0x4000,
    };

    Alignment alignment = Alignment::Near;     ///< Of each line, along its direction.
    Alignment lineAlignment = Alignment::Near; ///< Of the stack of lines, across it.
    unsigned flags = 0;

    constexpr bool operator==(const StringFormat&) const = default;
};

inline constexpr StringFormat kCentredText{Alignment::Centre, Alignment::Centre};

/// The installed families in alphabetical order. Arial, Arial Black, Courier New and Times New Roman are always among
/// them: where they are missing, a look-alike stands in.
std::vector<std::string> FontFamilies();

/// Adds those that were installed while the program ran.
void FindNewFontFamilies();

/// Whether `FontFamilies` has exactly this name.
bool HasFontFamily(std::string_view family);
