#include "reader.h"

#include "../kit/formula.h"
#include "../kit/remark.h"

namespace {

using Type = ConnectorType;

/// A rule with a text of its own, which stands below it and to the left.
Ingredient RuleOf(const Recipe& module, Kind kind, const char* text, Point at)
{
    return module.Add(Kind::String, at + Point{-13, 5}).Holding(text) >> module.Add(kind, at)[1];
}

Recipe AddNoteRule(const Recipe& parent, Point at)
{
    const Recipe note = parent.Module(at, "Note");
    Remark(note, "A note is a letter from A to G, perhaps a sharp or a flat, and an octave from 0 to 8.");

    const auto rest = note.Add(Kind::RuleSequence, {34, 14});
    const auto sign = note.Add(Kind::RuleOr, {56, 12});
    note.Input(Type::Rule, {3, 14}) >> RuleOf(note, Kind::RuleRange, "AG", {22, 14}) >> rest;
    rest[0] >> note.Add(Kind::RuleOptional, {45, 12}) >> sign;
    sign[0] >> RuleOf(note, Kind::RuleString, "#", {78, 10});
    sign[1] >> RuleOf(note, Kind::RuleString, "b", {78, 21});
    rest[1] >> RuleOf(note, Kind::RuleRange, "08", {52, 27});
    return note;
}

} // namespace

Recipe AddReader(const Recipe& parent, Point at)
{
    const Recipe reader = parent.Module(at, "Reader");
    Remark(reader, "The rules say what a tune is: any number of steps and bar lines, where a step is a note or a "
                   "dash. Action hands each step on as it is read, and the array collects them.");

    const auto parser = reader.Input(Type::String, {3, 16}, "Text") >> reader.Add(Kind::CustomParser, {18, 15});
    reader.Add(Kind::AfterLoad, {4, 23}) >> parser;

    const auto stepOrBar = parser >> reader.Add(Kind::RuleStar, {30, 15}) >> reader.Add(Kind::RuleOr, {40, 15});
    const auto step = stepOrBar[0] >> reader.Add(Kind::RuleAction, {52, 13});
    const auto noteOrRest = step[1] >> reader.Add(Kind::RuleOr, {66, 13});
    noteOrRest[0] >> AddNoteRule(reader, {84, 11});
    noteOrRest[1] >> RuleOf(reader, Kind::RuleString, "-", {88, 20});
    stepOrBar[1] >> RuleOf(reader, Kind::RuleString, "|", {54, 21});

    // The array's size is where the next step goes.
    const auto notes = step[2] >> reader.Add(Kind::NoteToInt, {66, 32}) >> reader.Add(Kind::FloatArray, {80, 36});
    notes[2] >> notes["Index"];
    step[2] >> notes["Set"];
    parser[2] >> notes["Clear"];
    notes >> reader.Output(Type::FloatArray, {96, 35}, "Notes");
    // A box keeps the answer where the reader is pasted, which is no load.
    parser[1] >> reader.Add(Kind::Boolean, {30, 40}) >> reader.Output(Type::Boolean, {44, 46}, "Readable");
    return reader;
}
