#include "app/module_block.h"

#include "platform/files/archive.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

Bytes ProgramWithBlock()
{
    Bytes program = FromHex("7F454C46");
    const BlockEntry entries[] = {{"mod.vle", FromHex("01 01 01 01 81")}, {"x", FromHex("FF")}};
    AppendModuleBlock(program, entries);
    return program;
}

TEST(ModuleBlock, KeepsItsLayout)
{
    EXPECT_EQ(ProgramWithBlock(), FromHex("7F454C46  08 20 02 40 0C  FF"
                                          "04000000 05000000 6D6F642E766C65 07000000"
                                          "09000000 01000000 78 01000000"
                                          "02000000 4B42564C"));
}

TEST(ModuleBlock, GivesBackEachEntryByName)
{
    EXPECT_EQ(ReadModuleBlock(ProgramWithBlock(), "mod.vle"), FromHex("01 01 01 01 81"));
    EXPECT_EQ(ReadModuleBlock(ProgramWithBlock(), "x"), FromHex("FF"));
}

TEST(ModuleBlock, APlainProgramHasNone)
{
    EXPECT_EQ(ReadModuleBlock(FromHex("7F454C46 00000000"), kApplicationEntry), std::nullopt);
    EXPECT_EQ(ReadModuleBlock({}, kApplicationEntry), std::nullopt);
}

TEST(ModuleBlock, SaysWhatIsDamaged)
{
    const struct {
        const char* block;
        const char* complaint;
    } cases[] = {
        {"4B42564C", "longer than the file"},
        {"FFFFFFFF 4B42564C", "longer than the file"},
        {"00000000 00000000 78 FFFFFFFF 01000000 4B42564C", "longer than the file"},
        {"00000000 4B42564C", "no entry x"},
        {"AA 00000000 01000000 79 01000000 01000000 4B42564C", "no entry x"},
        {"AA 00000000 02000000 78 01000000 01000000 4B42564C", "outside the file"},
        {"AA FFFFFFFF 02000000 78 01000000 01000000 4B42564C", "outside the file"},
    };
    for (const auto& [block, complaint] : cases)
        EXPECT_THAT([&] { ReadModuleBlock(FromHex(block), "x"); }, ThrowsMessage<ArchiveError>(HasSubstr(complaint)))
            << block;
}

} // namespace
