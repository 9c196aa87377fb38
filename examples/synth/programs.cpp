/*
 * Builds a module that sets a whole row of knobs from one program number. The number comes from
 * two places, a pick in the drop-down list and a MIDI program change, and both lead into one input
 * of the Preset Manager. The manager's outputs in turn give the window its number and name, and
 * the list its names and check mark. AddPrograms joins these parts, then hands each knob its
 * column of the table, so the table's order of columns and the caller's order of knobs have to
 * agree.
 */
#include "programs.h"

#include "../kit/remark.h"
#include "../panel/look.h"
#include "model/messages/midi_message.h"

namespace {

struct Program {
    const char* name;
    // In the knobs' own units, such as hertz or percent, not as turns from 0 to 1.
    double settings[11];
};

// The first has the knobs' usual values. The volumes make a bass or a lead about as loud as the others' chords.
// clang-format off
constexpr Program kPrograms[] = {
//                     blend interval detune  cutoff     Q  sweep  attack  decay sustain release  volume
    {"Warm Keys",      { 50,       0,     7,     700,  1.1,   2.5,      8,   450,     55,    400,     75}},
    {"Soft Piano",     { 45,      12,     2,     520, 0.75,   1.9,      2,  2200,      0,    260,     76}},
    {"Clavier",        { 85,       0,     0,     900,  1.5,   3.0,      1,   900,      0,     35,     68}},
    {"Reed Organ",     { 80,      12,     3,    2300,  0.9,   0.4,     18,    90,     90,     70,     70}},
    {"Glass Bells",    { 90,      19,     9,     900,  1.5,   2.0,      1,  1700,      0,   1900,     62}},
    {"Harp Pluck",     { 70,       0,     1,     520,  0.8,   2.9,      1,   650,      0,    700,     78}},
    {"Round Bass",     { 60,       0,     0,     230,  0.9,   2.2,      3,   260,     60,     60,     98}},
    {"Rubber Bass",    {100,       0,     0,     160,  2.1,   4.2,      1,   210,     35,     45,     88}},
    {"Growl Bass",     { 90,       0,    32,     620,  1.2,   0.7,      6,   700,     90,    110,     88}},
    {"Brass Section",  { 65,       0,    11,     480, 0.85,   3.3,     55,   520,     70,    170,     74}},
    {"Hollow Lead",    {100,       0,     0,    1900,  1.3,   1.2,      6,   300,     80,    120,     79}},
    {"Fifth Lead",     { 80,       7,     4,    2600,  1.4,   1.6,      4,   400,     75,    200,     89}},
    {"Silk Strings",   { 75,       0,    15,    3400,  0.7,   0.8,    320,  1500,     85,    900,     74}},
    {"Night Pad",      { 70,     -12,     8,     430,  1.0,   1.0,    900,  3000,     80,   2200,     74}},
    {"Slow Sunrise",   { 70,      12,    12,     240,  1.9,   4.6,   2200,  4000,     55,   3200,     62}},
    {"Rave Stab",      { 95,       0,    45,    1100,  1.6,   3.8,      1,   520,     25,    240,     71}},
};
// clang-format on

constexpr int kCount = std::size(kPrograms);

/// The outputs of a Preset Manager and of a MIDI Splitter.
enum { kPresets, kProgram, kName, kNames };
// The order is that of the component's outputs, so kUnused has to stay: it holds place 3 and keeps
// kChanged at 4.
enum { kStatus, kChannel, kNumber, kUnused, kChanged };

std::string AllNames()
{
    // Commas part the names, so a name can't contain one.
    std::string names;
    for (const Program& program : kPrograms)
        names += (names.empty() ? "" : ",") + std::string(program.name);
    return names;
}

/// The number of the last program change. The programs repeat, so that every number has one.
Formula Listen(const Recipe& module)
{
    const auto message = module.Input(ConnectorType::Midi, {}, "MIDI") >> module.Add(Kind::MidiSplitter);
    const Formula isMine = Formula::Apply(Kind::IntEquals, {message[kStatus], MidiMessage::kProgramChange});
    // Only a program change passes its trigger on to the sample-and-hold below. Without this, the
    // next note would put its own number in as the program.
    const Formula mine = Formula::Apply(Kind::TriggerSwitch, {message[kChanged], isMine});
    // The remainder brings each number into 0 to 15: 18 % 16 = 2 picks "Clavier".
    return Formula::Apply(Kind::IntSampleAndHold, {Formula::Apply(Kind::IntModulus, {message[kNumber], kCount}), mine});
}

/// The number that was last picked from the list.
Formula Offer(const Painter& face, SizeF size, Ingredient manager)
{
    const auto list = face.DropList({0, size.height});
    manager[kNames] >> list["list"];
    manager[kProgram] >> list["check"];
    face.Click({0, 0, size.width, size.height}) >> list["open"];
    return list[1];
}

void Draw(const Painter& face, SizeF size, Ingredient manager)
{
    const RectF well = RectF{0, 0, size.width, size.height}.Inflated(-0.1f);
    face.Box(well, look::kWell, 1.2f);
    face.Frame(well, {look::kCardEdge, 0.125f}, 1.2f);

    // Programs count from 0 inside and from 1 on the panel, so the first shows as 01.
    const auto number = (Formula(manager[kProgram]) + 1) >> Around(manager).Add(Kind::FormatString);
    "%02.0f" >> number["Format"];
    face.Text({1, 0, 4, size.height}, {look::kDim, "Arial,1.9,bold", look::kFromLeft}, number);
    // In a window 32 wide the name ends at 5 + 23 = 28, before the arrow, which starts at 28.9.
    face.Text({5, 0, size.width - 9, size.height}, {look::kAmber, "Arial,1.9", look::kFromLeft}, manager[kName]);

    const PointF tip{size.width - 2.3f, size.height / 2 + 0.4f};
    for (const double side : {-0.8, 0.8})
        face.Line({tip.x, tip.y, side, -0.8}, {look::kSilver, 0.22f});
    face.RedrawOn(manager[kName]);
}

} // namespace

void AddPrograms(const Painter& panel, const RectF& place, Point at, Ingredient midi, std::initializer_list<Knob> knobs)
{
    const auto [module, face] = panel.Nest("Programs", place, at);
    Remark(module, "Sixteen sounds, chosen from the list or by a MIDI program change. The Preset Manager reaches every "
                   "knob through the air.");
    const auto manager = module.Add(Kind::PresetManager);
    manager >> module.Add(Kind::ModuleWirelessOutput).Typed(ConnectorType::Preset);
    Formula(kCount) >> manager["NPrgs"];
    AllNames().c_str() >> manager["Names"];
    Formula::Apply(Kind::IntSwitch, {Offer(face, place.GetSize(), manager), Listen(module)}) >> manager["Prog"];
    Draw(face, place.GetSize(), manager);
    // Listen makes this input, so the link has to come after the call above.
    midi >> module["MIDI"];

    // The table has a row for each program, but a knob wants its own value from every row: the
    // first knob gets 50, 45, 85 and so on. The column counts the knobs as they come, and must
    // stay below 11.
    for (int column = 0; const Knob& knob : knobs) {
        std::vector<double> values;
        for (const Program& program : kPrograms)
            values.push_back(program.settings[column]);
        knob.SetPrograms(values);
        ++column;
    }
}
