#pragma once

#include <string_view>

/// Which of the standard pictures a symbol has, and the few things in which they differ. symbol_layout.cpp turns it
/// into shapes. Lengths are in grid units.
struct Body {
    enum class Form {
        Box,
        Title,
        Disc,
        Bar,
        BrownBar,
        Strip,
        TallStrip,
        Rule,
        Converter,
        Value,
        Variable,
        Port,
        Drawn
    };

    Form form;
    std::string_view name;
    std::string_view caption = name;
    int width = 0;
    int rows = 0;
    int labelWidth = 0;

    /// For a symbol whose name is not its caption.
    constexpr Body Named(std::string_view otherName) const
    {
        return {form, otherName, caption, width, rows, labelWidth};
    }
};

/// The words of the body column in kinds.def.
namespace bodies {

using Form = Body::Form;
using Text = std::string_view;

// clang-format off

/// A grey box under a title bar, with one row for each pin.
constexpr Body Box(Text name, int width, int rows, int labelWidth = 0) {
    return {Form::Box, name, name, width, rows, labelWidth};
}
/// Only the title bar, for components that grow with their links and draw the box themselves.
constexpr Body Title(Text name)                     { return {Form::Title, name, name, 6, 2}; }

/// A disc with the sign of an operation, or with a letter.
constexpr Body Disc(Text name, Text sign)           { return {Form::Disc, name, sign}; }
constexpr Body Disc(Text name)                      { return Disc(name, name); }
/// The same without a name.
constexpr Body Op(Text sign)                        { return Disc("", sign); }

/// A function of one value, written on a bar or on a thinner strip.
constexpr Body Bar(Text name)                       { return {Form::Bar, name}; }
constexpr Body BrownBar(Text name)                  { return {Form::BrownBar, name}; }
constexpr Body Strip(Text name, Text caption)       { return {Form::Strip, name, caption}; }
constexpr Body Strip(Text name)                     { return Strip(name, name); }
constexpr Body TallStrip(Text name, Text caption)   { return {Form::TallStrip, name, caption}; }
constexpr Body TallStrip(Text name)                 { return TallStrip(name, name); }

/// A white tab, for the rules of a parser.
constexpr Body Rule(Text name, Text caption, int width) { return {Form::Rule, name, caption, width}; }
/// A short blank bar between two types.
constexpr Body Converter(Text name)                 { return {Form::Converter, name}; }
/// An edit field in a green frame, and one in a red frame.
constexpr Body Value(Text name)                     { return {Form::Value, name}; }
constexpr Body Variable(Text name)                  { return {Form::Variable, name}; }
/// A plate in the colour of its only pin.
constexpr Body Port(Text name)                      { return {Form::Port, name}; }
/// None of these: the whole picture stands in artwork.cpp.
constexpr Body Drawn(Text name)                     { return {Form::Drawn, name}; }

// clang-format on

} // namespace bodies
