/*
 * Pins down the exact wording of the disassembler and its hex dump, uneven blanks and semicolons
 * included, and the places where a listing stops.
 */
#include "asm/disassembler.h"

#include "support/fixtures.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(Disassembler, KeepsItsWording)
{
    EXPECT_EQ(
        DisassembleCode(FromHex("55 8BEF 0F588D10000000 0F5E8D10000000 0FC6C1E4 660F72F2C8 0F85FAFFFFFF FF10 5D")),
        "push ebp;\r\nmov ebp,edi;\r\naddps xmm1,dword ptr [ebp+16]\r\ndivps xmm1,dword ptr[ebp+16]\r\n"
        "shufps xmm0,xmm1,-28\r\npslld xmm2,200;\r\njnz -6\r\ncall [eax];\r\npop ebp\r\n");
}

TEST(Disassembler, DumpsBytesAlone)
{
    EXPECT_EQ(HexDumpCode(FromHex("00 01 02 03 04 05 06 07 08 F9")), "\n0--0001020304050607\n8--08f9");
}

TEST(Disassembler, EndsAtUnknownBytesAtTheEndAndAfter400Lines)
{
    // The listing ends at the first byte that can't be read, though another C3 follows. A movaps
    // with only three of its four offset bytes ends it too.
    EXPECT_EQ(DisassembleCode(FromHex("C3 90 C3")), "ret;\r\n");
    EXPECT_EQ(DisassembleCode(FromHex("C3 0F 28 85 000000")), "ret;\r\n");
    EXPECT_EQ(std::ranges::count(DisassembleCode(Bytes(500, 0xC3)), '\n'), 400);
}

} // namespace
