#pragma once

#include <array>
#include <optional>
#include <string_view>

/// What a connector carries. The numbers are stored in schematic files.
enum class ConnectorType : int {
    None = 0,
    String = 1,
    Float = 2,
    Int = 3,
    Midi = 4,
    Poly = 5,
    Mono = 6,
    View = 7,
    Area = 8,
    Trigger = 9,
    Graph = 10,
    Code = 11,
    Mouse = 12,
    Colour = 13,
    Pen = 14,
    Boolean = 15,
    Bitmap = 16,
    Font = 17,
    StringFormat = 18,
    Pointer = 19,
    Template = 20,
    Bus = 21,
    Frame = 22,
    FloatArray = 23,
    IntArray = 24,
    PolyBoolean = 25,
    PolyInt = 26,
    Preset = 27,
    Mono4 = 28,
    PointArray = 29,
    Rule = 30,
    MonoBoolean = 31,
    BitmapArray = 32,
    StringArray = 33,
    MonoInt = 34,
    Mem = 35,
    MemArray = 36,
    MemStereo = 37,
    MemMono = 38,
    Stream = 39,
    DataBase = 40,
    RecordSet = 41,
    Voices = 42,
    ColourMatrix = 43,
    StreamBoolean = 44,
    StreamDouble = 45,
    PolyDouble = 46,
    MonoDouble = 47,
    Mono4Double = 48,
};

inline constexpr int kConnectorTypeCount = static_cast<int>(ConnectorType::Mono4Double) + 1;

/// The editor's type chooser offers the types from String to this one: the double-precision streams are left out.
inline constexpr ConnectorType kLastChoosableConnectorType = ConnectorType::StreamBoolean;

// clang-format off
inline constexpr std::array<std::string_view, kConnectorTypeCount> kConnectorTypeNames = {
    "", "String", "Float", "Int", "Midi", "Poly", "Mono", "View", "Area", "Trigger", "Graph", "Code", "Mouse",
    "Colour", "Pen", "Boolean", "Bitmap", "Font", "StringFormat", "Pointer", "Template", "Bus", "Frame",
    "FloatArray", "IntArray", "PolyBoolean", "PolyInt", "Preset", "Mono4", "PointArray", "Rule", "MonoBoolean",
    "BitmapArray", "StringArray", "MonoInt", "Mem", "MemArray", "MemStereo", "MemMono", "Stream", "DataBase",
    "RecordSet", "Voices", "ColourMatrix", "StreamBoolean", "StreamDouble", "PolyDouble", "MonoDouble",
    "Mono4Double",
};
// clang-format on

/// The type that a number from a file stands for, if any. None is not a type.
constexpr std::optional<ConnectorType> ToConnectorType(int code)
{
    if (code <= 0 || code >= kConnectorTypeCount)
        return std::nullopt;
    return static_cast<ConnectorType>(code);
}

/// Empty for None.
constexpr std::string_view GetConnTypeName(ConnectorType type)
{
    const int code = static_cast<int>(type);
    return ToConnectorType(code) ? kConnectorTypeNames[code] : "";
}

/// The type of exactly this name, else None.
constexpr ConnectorType FindConnTypeName(std::string_view name)
{
    for (int code = 1; code < kConnectorTypeCount; ++code)
        if (kConnectorTypeNames[code] == name)
            return static_cast<ConnectorType>(code);
    return ConnectorType::None;
}
