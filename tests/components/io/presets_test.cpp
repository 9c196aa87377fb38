#include "components/io/presets/parameter_array.h"
#include "components/io/presets/preset_manager.h"
#include "engine/streams/stream_engine.h"
#include "io_fixture.h"
#include "model/host.h"
#include "model/wireless/matching.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/system/programs.h"
#include "platform/text/text.h"
#include "support/copies.h"
#include "support/undo_point.h"

namespace {

using Changes = std::vector<std::pair<int, float>>;

struct ListeningHost : Host {
    Type GetType() const override { return type; }
    void OnParameterChange(int index, float value, bool) override { changes.emplace_back(index, value); }

    Type type = Type::Vst;
    Changes changes;
};

struct Parameter : Ingredient {
    Ingredient value; ///< the box that sets it

    ProgramParameter& Own() const { return As<ProgramParameter>(); }
};

StringArray ParameterNames(CInstPresetManager& manager)
{
    StringArray names;
    for (int index = 0; index < manager.GetParameterCount(); ++index)
        names.push_back(manager.GetParameter(index)->GetParamName(index));
    return names;
}

/// A manager with three programs.
struct Presets : IoTest {
    Parameter Add(const LinkEnd& presets, Kind kind, const std::string& name)
    {
        const auto parameter = Recipe(*presets.owner->GetParent()).Add(kind);
        Feed(parameter["Name"], Kind::String, name);
        if (kind == Kind::VstParameterArray)
            Feed(parameter["N"], Kind::Int, "2");
        presets >> parameter;
        const bool isText = kind == Kind::VstPresetString;
        const int in = kind == Kind::VstParameterArray ? 3 : 1;
        return {parameter, Feed(parameter[in], isText ? Kind::String : Kind::Float, isText ? "" : "0")};
    }
    Parameter AddFloat(const std::string& name) { return Add(manager, Kind::VstParameter, name); }

    void FinishEdit()
    {
        RelinkAllWireless(synth);
        StreamsOf(synth).RefreshEngine();
        host.changes.clear();
    }

    /// What an output shows in each program.
    StringArray InEachProgram(const LinkEnd& output)
    {
        StringArray values;
        const int current = Manager().GetCurrentProgram();
        for (int each = 0; each < Manager().GetProgramCount(); ++each) {
            Manager().SetCurrentProgram(each);
            values.push_back(TextOf(output));
        }
        Manager().SetCurrentProgram(current);
        return values;
    }

    CInstPresetManager& Manager() { return manager.As<CInstPresetManager>(); }

    ListeningHost host;
    HostScope hosted{host};
    const Ingredient manager = root.Add(Kind::PresetManager);
    const Ingredient count = Feed(manager["NPrgs"], Kind::Int, "3"), program = Feed(manager["Prog"], Kind::Int, "0");
};

TEST_F(Presets, EachProgramKeepsItsValuesThroughShrinkingAndAFile)
{
    const Parameter cutoff = AddFloat("Cutoff"), wave = Add(manager, Kind::VstPresetString, "Wave");
    Feed(cutoff["Def"], Kind::Float, "9");
    for (const int each : {0, 1, 2}) {
        program.Holding(each);
        cutoff.value.Holding(each + 0.5);
        wave.value.Holding(std::string(each + 1, 'w'));
    }
    Watch(manager[4], "before");
    Watch(cutoff);
    Watch(manager[5], "after");
    for (const int refused : {0, -1, 10'000})
        count.Holding(refused);
    program.Holding(3);
    EXPECT_THAT(TakeNotes(), IsEmpty());

    count.Holding(1);
    EXPECT_THAT(TakeNotes(), ElementsAre("before", "0.5", "after"));
    count.Holding(4);
    EXPECT_THAT(InEachProgram(cutoff), ElementsAre("0.5", "1.5", "2.5", "9"));
    EXPECT_THAT(InEachProgram(wave), ElementsAre("w", "ww", "www", ""));

    FinishEdit();
    program.Holding(1);
    for (CInst* probe; (probe = root->FindChildByKind(Kind::Developer));)
        root->Contents().DeleteInst(*probe);
    const auto loaded = Reloaded();
    CInstPresetManager& again = *CInstPresetManager::Of(loaded->Root());
    EXPECT_EQ(again.Out(0).GetOwner().R2L_GetString(0, nullptr, 0), "PRESET prog=1/3 total=4");
    EXPECT_EQ(again.GetParameter(0)->GetParamValue(0), 1.5f);
    again.SetCurrentProgram(2);
    EXPECT_EQ(loaded->Root().FindChildByKind(Kind::VstPresetString)->Out(0).GetString(0), "www");
}

TEST_F(Presets, AControlThatSpeaksBeforeTheManagerSpoilsNoProgram)
{
    const Parameter cutoff = AddFloat("Cutoff");
    program.Holding(1);
    cutoff.value.Holding(5);
    const Ingredient copy(PastedCopy(*cutoff));
    cutoff.value >> copy["Value"];
    manager >> copy;
    EXPECT_THAT(InEachProgram(copy), ElementsAre("0", "5", "0"));
}

TEST_F(Presets, AProgramThatThereIsNotIsIgnoredByFilesAndUndoToo)
{
    const Parameter cutoff = AddFloat("Cutoff");
    program.Holding(-1);
    EXPECT_EQ(CInstPresetManager::Of(Reloaded()->Root())->GetCurrentProgram(), 0) << "all sound alike";

    program.Holding(1);
    cutoff.value.Holding(5);
    program.Holding(3);
    const auto loaded = Reloaded();
    EXPECT_EQ(CInstPresetManager::Of(loaded->Root())->GetCurrentProgram(), 1);
    EXPECT_EQ(loaded->Root().FindChildByKind(Kind::VstParameter)->Out(0).GetString(0), "5");

    const UndoPoint three(synth);
    count.Holding(1);
    three.Return();
    EXPECT_EQ(Manager().GetCurrentProgram(), 1);
    EXPECT_EQ(cutoff.Own().GetCurrentProgram(), 1);
    EXPECT_EQ(TextOf(cutoff), "5");
}

TEST_F(Presets, ALockedProgramChangesOnlyBySaveOrUnlocking)
{
    const Parameter cutoff = AddFloat("Cutoff");
    const auto lock = Feed(manager["Lock"], Kind::Int, "1");
    cutoff.value.Holding(1);
    EXPECT_EQ(TextOf(cutoff), "1");
    EXPECT_THAT(InEachProgram(cutoff), ElementsAre("0", "0", "0"));

    cutoff.value.Holding(2);
    Fire(manager["Save"]);
    program.Holding(1);
    cutoff.value.Holding(3);
    lock.Holding(0);
    EXPECT_THAT(InEachProgram(cutoff), ElementsAre("2", "3", "0"));
}

TEST_F(Presets, HaveNames)
{
    Feed(manager["Names"], Kind::String, " Bass , ,Lead,Spare");
    EXPECT_EQ(TextOf(manager[3]), "Bass\r\nProgram 2\r\nLead");

    const std::string tooLong(30, 'x');
    Feed(manager["Name"], Kind::String, tooLong);
    EXPECT_EQ(TextOf(manager[2]), tooLong.substr(0, 24));
    Fire(manager["Save"]);
    EXPECT_EQ(CInstPresetManager::Of(Reloaded()->Root())->GetProgramName(0), tooLong);
}

TEST_F(Presets, ReachParametersByEveryWayAndHearFromThem)
{
    const Recipe ported = root.Module(), outer = root.Module(), inner = outer.Module(), selfRuled = root.Module();
    const auto port = ported.Input(ConnectorType::Preset);
    manager >> root.Add(Kind::PresetSection) >> ported;
    manager >> root.Add(Kind::PresetSection) >> root.Add(Kind::ToChildPresets);
    manager >> root.WirelessOut(ConnectorType::Preset, {}, "Presets");
    selfRuled.Add(Kind::PresetManager);
    Add(selfRuled.Add(Kind::ToParentManager), Kind::VstParameter, "Foreign");
    const Parameter reached[] = {
        Add(port, Kind::VstParameter, "A"),
        Add(inner.Add(Kind::ToParentManager), Kind::VstParameter, "B"),
        Add(inner.WirelessIn(ConnectorType::Preset, {}, "Presets"), Kind::VstParameter, "C"),
    };
    FinishEdit();
    EXPECT_THAT(ParameterNames(Manager()), ElementsAre("A", "B", "C"));

    program.Holding(2);
    for (const Parameter& parameter : reached) {
        parameter.value.Holding(7);
        EXPECT_THAT(InEachProgram(parameter), ElementsAre("0", "0", "7"));
    }
    EXPECT_EQ(host.changes, (Changes{{0, 7}, {1, 7}, {2, 7}}));
}

TEST_F(Presets, SectionsMakeAnOutline)
{
    const auto filter = manager >> root.Add(Kind::PresetSection);
    Feed(filter[1], Kind::String, "Filter");
    Feed((filter >> root.Add(Kind::PresetSection))[1], Kind::String, "Envelope");
    Feed((manager >> root.Add(Kind::PresetSection))[1], Kind::String, "Output");
    PresetOutline outline;
    manager->Out(0).SetProgNames(outline);
    EXPECT_EQ(outline.text, "Filter\r\n  Envelope\r\nOutput\r\n");
}

TEST_F(Presets, TheHostSeesParametersInOrderAndNoneThatHasGone)
{
    const Parameter z = AddFloat("Z"), hidden = AddFloat("Hidden"), first = AddFloat("First");
    Add(manager, Kind::VstParameterArray, "Steps");
    Add(manager, Kind::VstPresetString, "Wave");
    const auto automatable = Feed(hidden["Auto"], Kind::Int, "1");
    first.Own().SetOrder(0);
    FinishEdit();
    automatable.Holding(0);
    FinishEdit();
    EXPECT_THAT(ParameterNames(Manager()), ElementsAre("Steps-1", "Steps-2", "Z", "First"));
    EXPECT_EQ(Manager().CountAutomatableParameters(), 4);
    EXPECT_EQ(hidden.Own().GetParamIndex(), CInstPresetBase::kNone);

    host.type = Host::Type::Studio;
    FinishEdit();
    EXPECT_THAT(ParameterNames(Manager()), ElementsAre("First", "Steps-1", "Steps-2", "Z"));

    root->Contents().DeleteInst(*z);
    EXPECT_EQ(Manager().GetParameter(3), nullptr);
    EXPECT_EQ(Manager().GetParameter(4), nullptr);
}

TEST_F(Presets, WhatTheHostSetsIsNotToldBackToIt)
{
    const Parameter cutoff = AddFloat("Cutoff");
    cutoff >> cutoff.value; // as a knob follows its parameter
    FinishEdit();
    Watch(cutoff[1], "before");
    Watch(cutoff);
    Watch(cutoff[2], "after");
    cutoff.Own().SetParamValue(0, 0.25);
    cutoff.Own().SetParamValue(0, 0.25);
    EXPECT_THAT(TakeNotes(), ElementsAre("before", "0.25", "after"));
    EXPECT_THAT(InEachProgram(cutoff), ElementsAre("0.25", "0", "0"));
    EXPECT_THAT(host.changes, IsEmpty());

    Feed(cutoff["Rec"], Kind::Int, "1");
    cutoff.Own().SetParamValue(0, 1);
    EXPECT_EQ(TextOf(cutoff), "0.25");
}

TEST_F(Presets, AnArrayIsWorkedByEntryOrAsAWhole)
{
    AddFloat("A");
    const Parameter steps = Add(manager, Kind::VstParameterArray, "Steps");
    const auto entries = [&] { return std::get<FloatArray>(steps.Own().GetValue()); };
    Feed(steps["Def"], Kind::Float, "9");
    Feed(steps["N"], Kind::Int, "1");
    Feed(steps["Index"], Kind::Int, "100");
    steps[2] >> steps["Disp"];
    FinishEdit();

    steps.value.Holding(5);
    EXPECT_THAT(entries(), ElementsAre(0, 0, 5));
    EXPECT_EQ(steps.Own().GetParamDisplay(2), "1");
    for (const int parameter : {0, 1, 4}) // only one of them is its own
        steps.Own().SetParamValue(parameter, 4);
    EXPECT_THAT(entries(), ElementsAre(4, 0, 5));
    EXPECT_EQ(std::exchange(host.changes, {}), (Changes{{3, 5}}));

    program.Holding(1);
    EXPECT_THAT(entries(), ElementsAre(0, 0, 9));
    Probe& whole = Probe::AddTo(*root, {}, {ConnectorType::FloatArray});
    whole.floats = {1};
    Ingredient(whole) >> steps["Array"];
    EXPECT_EQ(host.changes, (Changes{{1, 1}, {2, 9}, {3, 9}}));
    EXPECT_EQ(TextOf(steps[2]), "2");
    root->Contents().DeleteInst(whole);

    const auto loaded = Reloaded();
    const auto& again = dynamic_cast<CInstPresetArray&>(*loaded->Root().FindChildByKind(Kind::VstParameterArray));
    EXPECT_EQ(again.GetStored(0), PresetValue(FloatArray{4, 0, 5}));
    EXPECT_EQ(again.GetValue(), PresetValue(FloatArray{1, 9, 9}));
}

TEST_F(Presets, ProgramsAndEntriesTogetherTakeNoGigabytes)
{
    const Parameter wide = Add(manager, Kind::VstParameterArray, "Wide");
    Feed(wide["N"], Kind::Int, "32767");
    count.Holding(9999);
    EXPECT_EQ(wide.Own().GetEntryCount(), 32'767);
    EXPECT_EQ(wide.Own().GetProgramCount(), 512);
    program.Holding(9998);

    const Parameter many = Add(manager, Kind::VstParameterArray, "Many");
    Feed(many["N"], Kind::Int, "32767");
    EXPECT_EQ(many.Own().GetEntryCount(), 1677);
    EXPECT_EQ(many.Own().GetProgramCount(), 9999);
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("64 MB"), HasSubstr("64 MB")));
}

TEST_F(Presets, AChunkBringsBackEverythingOrNothing)
{
    const Parameter one = AddFloat("Twin"), other = AddFloat("Twin"), loose = AddFloat("Loose");
    Feed(loose["Preset"], Kind::Int, "0");
    const auto lock = Feed(manager["Lock"], Kind::Int, "0");
    program.Holding(1);
    one.value.Holding(1);
    other.value.Holding(2);
    loose.value.Holding(3);
    lock.Holding(1);
    one.value.Holding(4);
    Manager().SetProgramName(1, "Kept");
    const Bytes chunk = Manager().SaveChunk();

    lock.Holding(0);
    for (const Parameter& parameter : {one, other, loose})
        parameter.value.Holding(9);
    Manager().SetProgramName(1, "Lost");
    program.Holding(2);
    const Bytes changed = Manager().SaveChunk();
    for (size_t at = 0; at < chunk.size(); ++at) {
        Bytes flipped = chunk;
        flipped[at] ^= 0x10;
        for (const ByteSpan damaged : {ByteSpan(flipped), ByteSpan(chunk).first(at)}) {
            const bool taken = Manager().LoadChunk(damaged); // some bytes of the wrapping say nothing
            ASSERT_EQ(Manager().SaveChunk(), taken ? chunk : changed) << at;
            Manager().LoadChunk(changed);
        }
    }

    ASSERT_TRUE(Manager().LoadChunk(chunk));
    EXPECT_EQ(TextOf(manager[2]) + TextOf(one) + TextOf(other) + TextOf(loose), "Kept423");
    EXPECT_THAT(InEachProgram(one), ElementsAre("0", "1", "0"));
}

TEST_F(Presets, AChunkLoadedAsOneProgramLeavesTheOthersAlone)
{
    const Parameter parameter = AddFloat("Level");
    program.Holding(1);
    parameter.value.Holding(4);
    Manager().SetProgramName(1, "Four");
    const Bytes chunk = Manager().SaveChunk();
    parameter.value.Holding(5);
    program.Holding(2);
    ASSERT_TRUE(Manager().LoadProgram(chunk));
    EXPECT_EQ(TextOf(manager[2]) + TextOf(parameter), "Four4");
    EXPECT_THAT(InEachProgram(parameter), ElementsAre("0", "5", "4"));
}

// ---- The text file --------------------------------------------------------------------------------------------------

struct PresetFile : Presets {
    PresetFile()
    {
        for (const Parameter& parameter : {cutoff, wave, steps})
            file >> parameter;
        Feed(file["Path"], Kind::String, "programs.txt");
        Feed(file["Names"], Kind::String, "Bass, Lead");
        program.Holding(1);
        cutoff.value.Holding(0.25);
        wave.value.Holding("soft saw");
        steps.value.Holding(-1);
        cutoff.Own().SetOrder(4);
        Watch(file[2], "before");
        Watch(file[1]);
        Watch(file[3], "after");
    }

    std::string Saved()
    {
        Fire(file["Save"]);
        return std::string(AsText(ReadFile(path)));
    }

    void Load(std::string_view text)
    {
        WriteFile(path, AsBytes(text));
        Fire(file["Load"]);
    }

    const std::string path = folder / "programs.txt";
    const Parameter cutoff = AddFloat("Cutoff"), wave = Add(manager, Kind::VstPresetString, "Wave"),
                    steps = Add(manager, Kind::VstParameterArray, "Steps");
    const Ingredient file = root.Add(Kind::PresetTextFile);
};

TEST_F(PresetFile, IsATable)
{
    EXPECT_EQ(Saved(), "Preset Table Format\r\nNumber of programs = 3\r\nNumber of parameters = 3\r\n\r\n"
                       "Parameter\tType\tBass\tLead\t3\t\r\n"
                       "Cutoff\tFloat\t0.000000\t0.250000\t0.000000\r\n"
                       "Wave\tString\t\tsoft saw\t\r\n"
                       "Steps\tFloat Array (2)\r\n"
                       "1\t\t0.000000\t-1.000000\t0.000000\r\n"
                       "2\t\t0.000000\t0.000000\t0.000000\r\n");
    EXPECT_THAT(TakeNotes(), ElementsAre("before", "after"));

    Feed(file["Curr"], Kind::Int, "1");
    Feed(file["Order"], Kind::Int, "1");
    const std::string one = Saved();
    EXPECT_EQ(one, "Preset Table Format with Ordering\r\nNumber of programs = 1\r\nNumber of parameters = 3\r\n\r\n"
                   "Parameter\tType\tOrder\tLead\t\r\n"
                   "Cutoff\tFloat\t4\t0.250000\r\n"
                   "Wave\tString\t-1\tsoft saw\r\n"
                   "Steps\tFloat Array (2)\t-1\t\r\n"
                   "1\t\t\t-1.000000\r\n"
                   "2\t\t\t0.000000\r\n");
    program.Holding(2);
    Load(one);
    EXPECT_THAT(InEachProgram(steps[1]), ElementsAre("0", "-1", "-1"));
    EXPECT_THAT(InEachProgram(wave), ElementsAre("", "soft saw", "soft saw"));
}

TEST_F(PresetFile, ComesBackFromASpreadsheet)
{
    const Parameter size = AddFloat("Gr\xF6\xDF\x65");
    file >> size;
    wave.value.Holding("∞ saw");
    Feed(file["Order"], Kind::Int, "1");
    Saved();
    program.Holding(2);
    wave.value.Holding("to be emptied");
    size.value.Holding(5);
    TakeNotes();
    // It pads the rows, and has its own ideas of line ends.
    ASSERT_TRUE(RunProgram({"python3", "-c", R"(
import csv, sys
rows = [row + [''] * (9 - len(row)) for row in csv.reader(open(sys.argv[1], newline='', encoding='utf-8'), 'excel-tab')]
rows[4][5], rows[5][2], rows[5][5], rows[9][3] = 'Pad', 1, 0.75, '2e1'
csv.writer(open(sys.argv[1], 'w', encoding='utf-8-sig'), 'excel-tab', lineterminator='\n').writerows(rows))",
                            path}));
    Fire(file["Load"]);
    EXPECT_THAT(TakeNotes(), ElementsAre("before", "Bass\r\nLead\r\nPad", "after"));
    EXPECT_EQ(TextOf(cutoff), "0.75");
    EXPECT_EQ(cutoff.Own().GetOrder(), 1);
    EXPECT_THAT(InEachProgram(wave), ElementsAre("", "∞ saw", ""));
    EXPECT_EQ(steps.Own().GetStored(0), PresetValue(FloatArray{0, 20}));
    EXPECT_EQ(TextOf(size), "0");
}

TEST_F(PresetFile, KeepsTextsThatWouldEndTheirCellsOrRows)
{
    const std::string text = "\\two\\n\tlines\r\nand\\";
    wave.value.Holding(text);
    steps.value.Holding(7);
    const std::string saved = Saved();
    wave.value.Holding("other");
    steps.value.Holding(8);
    Load(saved);
    EXPECT_THAT(InEachProgram(wave), ElementsAre("", text, ""));
    EXPECT_THAT(InEachProgram(steps[1]), ElementsAre("0", "7", "0"));
}

TEST_F(PresetFile, KeepsTheLengthOfATextBesideOneThatNeedsUtf8)
{
    const std::string text = "Gr\xF6\xDF\x65";
    wave.value.Holding(text);
    file >> AddFloat("∞");
    Load(Saved());
    EXPECT_THAT(InEachProgram(wave), ElementsAre("", text, ""));
}

TEST_F(PresetFile, TakesWhatFitsOfOtherFiles)
{
    Load("Preset Table Format\tand more\nN = 4\nP = 5\n\nParameter\tType\n"
         "Unknown\tFloat Array (1)\n1\t\t5\n"
         "Wave\tFloat\t5\t5\t5\n"
         "Cutoff\tFloat\t1\tnan\t3\t4\n"
         "Cutoff\tFloat\t7\n"
         "Steps\tFloat Array (3)\n1\t\t5\n2\n3\t\t6\t6\t6\n");
    EXPECT_THAT(InEachProgram(cutoff), ElementsAre("7", "0", "3"));
    EXPECT_THAT(InEachProgram(wave), ElementsAre("", "soft saw", ""));
    EXPECT_THAT(InEachProgram(steps[1]), ElementsAre("5", "-1", "0"));

    Load("Preset Column Format\n= 2\n= 2\n\nSteps\nFloat Array\n= 2\n= 2\n1\n2\n3\n4\nCutoff\nFloat\nSize = 2\n8\n9\n");
    EXPECT_EQ(steps.Own().GetValue(), PresetValue(FloatArray{3, 4}));
    EXPECT_THAT(InEachProgram(cutoff), ElementsAre("8", "9", "3"));
}

TEST_F(PresetFile, ChangesNothingWhenItIsDamaged)
{
    const std::string whole = Saved();
    cutoff.value.Holding(1);
    const Bytes before = Manager().SaveChunk();
    std::vector<std::string> damaged = {
        ReplaceAll(whole, "parameters = 3", "parameters = 2000000000"),
        ReplaceAll(whole, "Array (2)", "Array (2000000000)"),
        "x\n= 1\n= 2\n\nCutoff\nFloat\n= 2\n5\n5\nSteps\nFloat Array\n= 2000000000\n= 2000000000\n1\n",
    };
    for (size_t length = whole.find("Parameter"); length <= whole.rfind('\t'); ++length)
        damaged.push_back(whole.substr(0, length));

    TakeNotes();
    for (const std::string& text : damaged) {
        Load(text);
        ASSERT_THAT(TakeMessages(), ElementsAre(HasSubstr("programs.txt"))) << text;
    }
    EXPECT_THAT(TakeNotes(), IsEmpty());
    EXPECT_EQ(Manager().SaveChunk(), before);
}

TEST_F(PresetFile, StaysAsItIsWhenThereIsNothingToSave)
{
    const std::string saved = Saved();
    const Ingredient unlinked = root.Add(Kind::PresetTextFile);
    Feed(unlinked["Path"], Kind::String, "programs.txt");
    Fire(unlinked["Save"]);
    EXPECT_EQ(AsText(ReadFile(path)), saved);
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("programs.txt")));
}

TEST_F(PresetFile, SendsNothingForAFileThatCantBeOpened)
{
    Feed(file["Path"], Kind::String, "/no/such/folder");
    Fire(file["Save"]);
    Fire(file["Load"]);
    EXPECT_THAT(TakeNotes(), IsEmpty());
}

} // namespace
