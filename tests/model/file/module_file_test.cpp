/*
 * Checks what a module file keeps, what makes a load fail, and what is merely reported. Some tests
 * save a schematic built in place; others use Holding, which puts hand-written records into an
 * otherwise valid file, to get contents that saving wouldn't produce. A load that fails throws
 * ArchiveError, while lesser trouble lets it finish and leaves messages for TakeMessages.
 */
#include "file_fixture.h"

#include "engine/offline/offline_hardware.h"
#include "model/bases/option_selector.h"
#include "model/contents/statistics.h"
#include "model/file/outline.h"
#include "model/file/scramble.h"
#include "model/wiring/link.h"
#include "platform/files/zip.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

using enum ConnectorType;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

class ModuleFile : public FileFixture {
protected:
    /// A file whose root holds these components' records and these links.
    static Bytes Holding(std::string_view contents, std::string_view presetPath = "00000000")
    {
        // `contents` begins with the number of components in one byte. After their records comes
        // the number of links in two bytes, low byte first, and then the links, which name
        // components by their index in the file.
        ArchiveWriter file;
        ModuleHeader{.version = GetSchematicVersion()}.Save(file);
        for (const std::string_view digits :
             {std::string_view("00000000 0100 00000041 00000000 00000000 00 0a0a"), contents,
              std::string_view("06000000 03000000 00 00 00 00 00 00"), presetPath})
            file.WriteBytes(FromHex(digits));
        return file.Written();
    }
};

} // namespace

TEST_F(ModuleFile, ACopyIsTheSameSchematicAndItsCopyTheSameBytes)
{
    FillWithEverything();
    const std::unique_ptr<CSynth> copy = Loaded(Saved());
    EXPECT_EQ(Outline(*copy), Outline(synth));

    // The bytes are compared from the copy onwards; the original and its copy are compared by
    // outline alone.
    const Bytes file = SaveModuleFile(copy->Root(), {});
    EXPECT_EQ(ToHex(SaveModuleFile(Loaded(file)->Root(), {})), ToHex(file));
}

TEST_F(ModuleFile, TheHeaderIsReadAloneFromPlainAndZippedFiles)
{
    root.Module().Add(Kind::Pointer);
    // The width comes first in the file, and 0x4B50 would be stored as 50 4B, the letters PK with
    // which a zip begins. The expected bytes show 0x4000 in its place.
    const Bytes plain = Saved({.title = "Pad", .panelSize = {0x4B50, 100}, .fullScreen = true, .programs = 16});
    EXPECT_EQ(ToHex(ByteSpan(plain).first(27)),
              ToHex(FromHex("00400000 64000000 564c4d48 6800 01 03000000 03506164 1000 0000")))
        << "the width must not spell the mark of a zip";

    const Bytes zipped = ZipOneEntry("any name", plain);
    for (const Bytes& file : {plain, zipped, Scrambled(zipped)}) {
        const ModuleHeader header = ReadModuleHeader(file);
        // The count of 3 includes the root, besides the module and the Pointer in it.
        EXPECT_EQ(std::tie(header.title, header.fullScreen, header.components), std::make_tuple("Pad", true, 3));
    }
}

TEST_F(ModuleFile, ProgressIsReportedAtEachModuleAndCanCancel)
{
    root.Add(Kind::Pointer);
    root.Module().Add(Kind::Pointer);
    std::vector<int> positions;
    LoadModuleFile(Saved(), Factory(), {.report = [&](int position, int total) {
                       positions.push_back(position);
                       // Returning false cancels the load, so a wrong total would make it throw.
                       return total == 4;
                   }});
    // Components count from the root as 1. The root's Pointer is 2, the module 3 and its Pointer
    // 4, so the reports come at the two modules and at the end.
    EXPECT_THAT(positions, ElementsAre(1, 3, 4));

    // Gives up at position 3, the inner module, when part of the work is already done.
    const auto cancel = [](int position, int) { return position < 3; };
    EXPECT_THROW(LoadModuleFile(Saved(), Factory(), {.report = cancel}), ArchiveError);
    EXPECT_THROW(SaveModuleFile(*root, {}, cancel), ArchiveError);
}

TEST_F(ModuleFile, WhatCannotBeReadEndsTheLoadWithOneReason)
{
    Bytes later = Saved(), longer = Saved();
    // Byte 12 is the low byte of the version, behind the width, the height and the four-byte mark.
    later[12] = GetSchematicVersion() + 1;
    longer.push_back(0);
    // A link to component 5 of a root that has none. The file breaks off later, at a preset count
    // of 1 with nothing behind it, and that alone must be the reason given.
    const char* badLink = "00 0100 00 0500 00 00 00";

    const std::pair<Bytes, const char*> cases[] = {
        {Bytes(64, 'x'), "not a Velomander module file"},
        {Bytes(5, 'x'), "not a Velomander module file"},
        {later, "version 105"},
        {longer, "goes on behind its end"},
        {Holding("01 e703 0000 00 0000"), "Schematic Load: Type not found"},
        {Holding(std::string("00 0100") + badLink, "01000000"), "count is larger"}, // and no word about the link
    };
    for (const auto& [file, reason] : cases)
        EXPECT_THAT([&] { Loaded(file); }, ThrowsMessage<ArchiveError>(HasSubstr(reason)));
}

TEST_F(ModuleFile, WhatCanBeDoneWithoutIsReportedOnce)
{
    // Both links lead to components that don't exist, 5 and 6, but the message about links comes
    // once.
    Loaded(Holding("01 7900 0000 00  0200 00 0000 00 0500 00 00 00  00 0000 00 0600 00 00 00", "01000000 00000000"));
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("Could not create link"), "Could not find preset manager"));
}

TEST_F(ModuleFile, ASecondOfWhatCanOnlyBeOnceIsReportedAndLeavesWithItsLinks)
{
    // A component that a schematic takes only once. The record appears twice, as components 0 and
    // 1, and the second is left out.
    const char* leftOut = "0900 0000 00 ";
    const auto loaded = Loaded(Holding(std::string("03") + leftOut + leftOut +
                                       "4b00 0000 00"
                                       "0200 00 0200 00 0100 00 00 00  00 0200 00 0000 00 01 00"));
    EXPECT_THAT(TakeMessages(), ElementsAre("Schematic Load: Type not found"));
    EXPECT_EQ(loaded->Root().Insts().size(), 2u);
    // Both links start at component 2. The one to component 1 goes with it; the one to component 0
    // must survive, although leaving one out has moved the component it starts from.
    EXPECT_EQ(loaded->Root().Contents().Links().size(), 1u);
}

TEST_F(ModuleFile, ModulesNestedBeyondAnyStackAreRefused)
{
    std::string nest;
    // Each record announces one component, which is the next module. The nest is never closed, so
    // the refusal has to come on the way down.
    for (int depth = 0; depth < 5000; ++depth)
        nest += "01 0100 00000041 00000000 00000000 00 0000 ";
    EXPECT_THAT([&] { Loaded(Holding(nest)); }, ThrowsMessage<ArchiveError>(HasSubstr("more than 200 deep")));
}

TEST_F(ModuleFile, AnExportLeavesOutMarkedModulesAndStillFindsWhatLayBehindThem)
{
    const Recipe scaffold = root.Module({}, "Scaffold"), kept = root.Module({}, "Kept");
    scaffold->Flags().leftOutOfExports = true;
    Picture::AddTo(scaffold, kBlack);
    scaffold.WirelessIn(Float, {}, "A") >> scaffold.Output(Float);
    kept.WirelessIn(Float, {}, "A");
    scaffold >> root.WirelessOut(Float, {}, "B");
    root.WirelessOut(Float, {}, "A");
    root.Finish();

    const Bytes file = Saved({.exported = true});
    const Statistics left = CollectStatistics(*Loaded(file));
    // What remains is the module Kept, its wireless input and the root's two wireless outputs. The
    // link from Scaffold to "B" is gone, and "A" still reaches Kept.
    EXPECT_EQ(std::tie(left.modules, left.primitives, left.links, left.wirelessLinks), std::tuple(1, 3, 0, 1));
    // The only picture was in Scaffold, so no bitmap may be in the file either.
    EXPECT_EQ(AsText(file).find("PNG"), std::string::npos);
    // An ordinary save ignores the mark and keeps both modules.
    EXPECT_EQ(CollectStatistics(*Loaded(Saved())).modules, 2);
}

TEST_F(ModuleFile, TheHostsComponentsLoadAsDevices)
{
    OfflineHardware hardware({});
    // The hardware has to be in place before the load, which creates devices.
    const HardwareScope scope(hardware);
    const auto loaded = Loaded(Holding("04"
                                       "e601 0102 00"   // Voices
                                       "f401 0304 00"   // Audio Input
                                       "e701 0506 0178" // Audio Output "x"
                                       "2100 0708 00"   // a Sine, linked to that one's second input
                                       "0100 00 0300 00 0200 01 00 00"));

    const auto& insts = loaded->Root().Insts();
    std::vector<Kind> kinds;
    for (const auto& inst : insts)
        kinds.push_back(inst->GetKind());
    // The file holds four components; the fifth, a MidiIn, is added by the load. This asserts
    // because the next lines index up to 4.
    ASSERT_THAT(kinds, ElementsAre(Kind::MidiToVoices, Kind::AsioIn, Kind::DirectSoundOut, Kind::Sine, Kind::MidiIn));
    EXPECT_EQ(insts[2]->GetPos(), (Point{5, 6}));
    EXPECT_TRUE(insts[2]->In(1).IsLinked());
    // The file has no link to the first input of the voices, so this one was made along with the
    // MidiIn.
    EXPECT_EQ(&insts[0]->In(0).Links().at(0)->Start().GetOwner(), insts[4].get());
    EXPECT_EQ(dynamic_cast<CInstOptionSelector&>(*insts[4]).GetSelection(), 0);
}
