#pragma once

#include "asm/assembler.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

/// The unit of a text that must be understood to its end.
inline std::unique_ptr<CCode> Assembled(std::string_view text)
{
    Assembly assembly = AssembleAsmCode(text);
    EXPECT_FALSE(assembly.stop) << assembly.stop->Describe();
    return std::move(assembly.code);
}

/// The four bytes at an offset.
inline int32_t Int32At(ByteSpan code, int offset)
{
    int32_t value = 0;
    std::ranges::copy(code.subspan(offset, sizeof value), reinterpret_cast<uint8_t*>(&value));
    return value;
}

MATCHER_P(IsBytes, hex, "is " + ToHex(FromHex(hex)))
{
    *result_listener << "it is " << ToHex(arg);
    return std::ranges::equal(arg, FromHex(hex));
}
