#include "io_fixture.h"
#include "platform/files/files.h"
#include "platform/system/machine.h"
#include "platform/system/programs.h"
#include "platform/text/text.h"
#include "support/full_disk.h"
#include "support/undo_point.h"

#include <ctime>
#include <set>

namespace {

struct System : IoTest {
    std::string Read(const std::string& name) { return std::string(AsText(ReadFile(folder / name))); }

    /// A program that writes its arguments beside itself, each in brackets.
    void WriteEcho(const std::string& name)
    {
        WriteFile(folder / name, AsBytes("#!/bin/sh\nprintf '[%s]' \"$@\" > \"$0.new\"; mv \"$0.new\" \"$0.heard\"\n"));
        MakeExecutable(folder / name);
    }
};

// ---- Files ----------------------------------------------------------------------------------------------------------

TEST_F(System, TextsAreSavedLoadedAndFoundBesideTheSchematic)
{
    CreateFolders(folder / "my texts");
    const auto save = root.Add(Kind::TextSave), load = root.Add(Kind::TextLoad), find = root.Add(Kind::FindFiles);
    Feed(save["Text"], Kind::String, "a\n\nb\r\n");
    const auto to = Feed(save["Path"], Kind::String, ""), from = Feed(load["Path"], Kind::String, "");
    Watch(save, "saved");
    Watch(load);
    Watch(load[1], "loaded");
    for (const char* path : {"my texts\\B[1].TXT", "./my texts/../my texts/a.txt", "my texts/plain", "none/a", ""}) {
        to.Holding(path);
        Fire(save["Save"]);
    }
    EXPECT_EQ(Read("my texts/a.txt"), "a\n\nb\r\n");
    for (const char* path : {"\"my texts\\a.txt\"", "my texts", "missing.txt"}) {
        from.Holding(path);
        Fire(load["Load"]);
    }
    EXPECT_THAT(TakeNotes(), ElementsAre("saved", "saved", "saved", "a\r\n\r\nb", "loaded"));

    const auto pattern = Feed(find["Filter"], Kind::String, "");
    Watch(find[2], "done");
    for (const auto& [filter, names] : {std::pair{"my texts\\*.txt", StringArray{"a.txt", "B[1].TXT"}},
                                        {"my texts/b[?]*", {"B[1].TXT"}},
                                        {"my texts/*.*", {".", "..", "a.txt", "B[1].TXT", "plain"}},
                                        {"m*", {"my texts"}},
                                        {"none/*", {}}}) {
        pattern.Holding(filter);
        Fire(find["Find"]);
        EXPECT_EQ(*find->R2L_GetStringArray(0, 0), names);
        EXPECT_THAT(TakeNotes(), ElementsAre("done"));
    }
}

TEST_F(System, AWriteThatFailsHalfwayIsNotDoneAndSparesTheOldFile)
{
    WriteFile(folder / "old.txt", AsBytes("old"));
    const auto save = root.Add(Kind::TextSave);
    Feed(save["Text"], Kind::String, std::string(100, 'x'));
    Feed(save["Path"], Kind::String, "old.txt");
    Watch(save, "saved");

    {
        const FullDisk disk(50);
        Fire(save["Save"]);
    }
    EXPECT_THAT(TakeMessages(), ElementsAre(testing::HasSubstr("old.txt")));
    EXPECT_THAT(TakeNotes(), IsEmpty());
    EXPECT_EQ(Read("old.txt"), "old");
}

// ---- Programs -------------------------------------------------------------------------------------------------------

TEST_F(System, AProgramGetsItsArgumentsAsTheyAre)
{
    WriteEcho("my echo");
    const auto execute = root.Add(Kind::ShellExecute);
    const auto path = Feed(execute["Path"], Kind::String, ""), arguments = Feed(execute["Args"], Kind::String, "");
    Watch(execute, "done");
    const std::string cases[][3] = {
        {folder / "my echo", R"( one  "two words" it's "")", "[one][two words][it's][]"},
        {".\\my echo", R"($HOME;ls `ls` * >x |)", "[$HOME;ls][`ls`][*][>x][|]"},
        {"\"./my echo\" first", R"(\"a\" "say ""b""" C:\d\ "e\\")", R"([first]["a"][say "b"][C:\d\][e\])"},
        {"sh", '"' + folder.Path() + "/my echo\" found", "[found]"},
        {"./missing", "", "[found]"},
    };
    for (const auto& [program, given, heard] : cases) {
        path.Holding(program);
        arguments.Holding(given);
        Fire(execute[2]);
        EXPECT_EQ(Read("my echo.heard"), heard);
        EXPECT_THAT(TakeNotes(), ElementsAre("done"));
    }
}

TEST_F(System, AProgramThatIsNoLongerWantedIsNotWaitedFor)
{
    EXPECT_TRUE(RunProgram({"sleep", "infinity"}, [] { return false; }));
    EXPECT_TRUE(RunProgram({"yes"}, [] { return false; })); // its output never pauses
}

TEST_F(System, ALinkThatIsMadeOrBroughtBackWritesAndRunsNothing)
{
    WriteFile(folder / "old.txt", AsBytes("old"));
    WriteEcho("echo");
    const auto button = root.Add(Kind::TriggerButton);
    const auto save = root.Add(Kind::TextSave), execute = root.Add(Kind::ShellExecute);
    Feed(save["Path"], Kind::String, "old.txt");
    Feed(execute["Path"], Kind::String, "./echo");
    button >> save["Save"];
    button >> execute[2];
    const UndoPoint linked(synth);
    root->Contents().RemoveInst(*button);
    linked.Return();

    EXPECT_EQ(Read("old.txt"), "old");
    EXPECT_FALSE(FileExists(folder / "echo.heard"));
}

TEST_F(System, AnAddressIsNeverTakenForAnOption)
{
    WriteEcho("xdg-open");
    const std::string usual = std::getenv("PATH");
    setenv("PATH", (folder.Path() + ':' + usual).c_str(), true);
    const auto web = root.Add(Kind::WebUrl), url = Feed(web["URL"], Kind::String, "");
    for (const auto& [given, heard] : {std::pair{"https://example.org/?a=1&b=2 3", "[https://example.org/?a=1&b=2 3]"},
                                       {"--manual", "[./--manual]"}}) {
        url.Holding(given);
        Fire(web["DoIt"]);
        EXPECT_TRUE(
            WaitUntil([&] { return FileExists(folder / "xdg-open.heard") && Read("xdg-open.heard") == heard; }));
    }
    setenv("PATH", usual.c_str(), true);
}

// ---- The machine ----------------------------------------------------------------------------------------------------

TEST_F(System, TheTimeIsTheLocalOneAndIsKept)
{
    const auto time = root.Add(Kind::Time);
    const std::time_t before = std::time(nullptr);
    Fire(time);
    const auto loaded = Reloaded();
    const auto field = [&](int out) { return loaded->Root().Insts()[0]->Out(out).GetInt(0); };
    std::tm told{field(6), field(5), field(4), field(1), field(2) - 1, field(3) - 1900, 0, 0, -1};
    EXPECT_THAT(std::mktime(&told), testing::AllOf(testing::Ge(before), testing::Le(std::time(nullptr) + 1)));
    EXPECT_EQ(field(0), told.tm_wday);
}

TEST_F(System, AFileThatIsOpenedElsewhereHearsOfIt)
{
    for (const Kind kind : {Kind::SampleRate, Kind::PitchToFrequency, Kind::PluginFolder})
        root.Add(kind) >> root.Add(Kind::String);
    synth.SetSampleRate(48'000);
    const Bytes file = SaveModuleFile(synth.Root(), {});
    const auto opened = LoadModuleFile(file, synth.Factory(), {.role = CSynth::Role::Player}).synth;
    const auto textAt = [&](int index) { return opened->Root().Insts()[index]->Out(0).GetString(0); };
    for (const int source : {0, 2, 4})
        EXPECT_EQ(textAt(source + 1), textAt(source));
}

TEST_F(System, TheMachineHasItsNumbers)
{
    const auto mac = root.Add(Kind::MacAddress);
    Fire(mac);
    std::set<std::string> known;
    for (const std::string& name : FindFiles("/sys/class/net/*"))
        if (const std::string path = "/sys/class/net/" + name + "/address"; FileExists(path))
            if (const std::string text(Trim(AsText(ReadFile(path)))); text.size() >= 17)
                known.insert(ReplaceAll(ToUpper(text.substr(0, 17)), ":", "-"));
    known.erase("00-00-00-00-00-00");
    EXPECT_THAT(SplitString(TextOf(mac), ","), testing::UnorderedElementsAreArray(known));

    EXPECT_EQ(FoldVolumeId("00A1-B2C3"), 0xA1B2C3u);
    EXPECT_EQ(FoldVolumeId("10000000-0200-0000-0030-000000000004"), 0x12300004u);
}

// ---- Databases ------------------------------------------------------------------------------------------------------

/// A real file behind a real driver, and the chain that lists the names that a query finds.
struct Database : IoTest {
    Database()
    {
        RunProgram({"python3", "-c", R"(
import sqlite3, sys
with sqlite3.connect(sys.argv[1]) as songs:
    songs.execute('CREATE TABLE songs (bpm INTEGER, name TEXT)')
    songs.executemany('INSERT INTO songs VALUES (?, ?)', [(90, 'Tön'), (120, 'x' * 3000), (None, "'; DROP TABLE songs; --")]))",
                    folder / "songs.db"});
        const Recipe loop = root.Module();
        loop.Input(ConnectorType::RecordSet) >> loop.Add(Kind::DatabaseLoop) >> loop.Output(ConnectorType::RecordSet);
        query >> loop >> field;
        Watch(field[1]);
        Watch(query[1], "done");
    }

    const Ingredient database = root.Add(Kind::Database), query = database >> root.Add(Kind::DatabaseQuery);
    const Ingredient field = root.Add(Kind::DatabaseGetFields), name = Feed(field["Name"], Kind::String, "Name");
    const Ingredient source = Feed(database, Kind::String, "ODBC;DRIVER=SQLite3;Database=" + folder / "songs.db");
    const Ingredient sql = Feed(query["SQL"], Kind::String, "SELECT * FROM songs");
};

TEST_F(Database, HandsOutEveryRecordAndTakesArgumentsAsTexts)
{
    const std::string attack = "'; DROP TABLE songs; --";
    Fire(query["Open"]);
    EXPECT_THAT(TakeNotes(), IsEmpty());
    Fire(database["Open"]);

    Probe& arguments = Probe::AddTo(*root, {}, {ConnectorType::StringArray});
    Ingredient(arguments) >> query["Args"];
    arguments.texts = {attack};
    sql.Holding("SELECT name FROM songs WHERE name = ?");
    Fire(query["Open"]);
    EXPECT_THAT(TakeNotes(), ElementsAre(attack, "done"));

    arguments.texts = {};
    sql.Holding("SELECT * FROM songs");
    const auto tempo = field >> root.Add(Kind::DatabaseGetFields); // a field to the left of the first
    Feed(tempo["Name"], Kind::String, "bpm");
    Watch(tempo[1]);
    Fire(query["Open"]);
    EXPECT_THAT(TakeNotes(), ElementsAre("Tön", "90", std::string(3000, 'x'), "120", attack, "", "done"));
}

TEST_F(Database, FillsAListOnAPanel)
{
    const auto names = field[1] >> root.Add(Kind::StringArray);
    names[2] >> names["Index"];
    field[1] >> names["Set"];
    Fire(names["Clear"]);
    const auto list = root.Add(Kind::ModuleGui) >> root.Add(Kind::DropListControl);
    names >> list["list"];

    sql.Holding("SELECT bpm || ' bpm' AS name FROM songs WHERE bpm > 0 ORDER BY bpm DESC");
    Fire(database["Open"]);
    Fire(query["Open"]);
    EXPECT_EQ(TextOf(list), "120 bpm");
    EXPECT_EQ(TextOf(list.Holding(1)), "90 bpm");
}

TEST_F(Database, ReportsErrorsWithoutThePasswordAndStaysOpen)
{
    Fire(database["Open"]);
    for (const char* broken : {"DRIVER=sesame;UID=me;PWD=sesame", "Password = {sesame};DRIVER={sesame}"}) {
        source.Holding(broken); // the message names the driver
        Fire(database["Open"]);
        EXPECT_THAT(TakeMessages(), ElementsAre(testing::AllOf(testing::StartsWith("Database error: "),
                                                               HasSubstr("'***'"), testing::Not(HasSubstr("sesame")))));
    }
    EXPECT_TRUE(database[1].Output().GetBoolean(0));

    name.Holding("artist");
    Fire(query["Open"]);
    sql.Holding("SELECT * FROM albums");
    Fire(query["Open"]);
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("artist"), HasSubstr("no such table")));
    EXPECT_THAT(TakeNotes(), IsEmpty());
}

} // namespace
