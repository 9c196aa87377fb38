#include "asm/instruction_set.h"

namespace {

bool hasSse2 = true;

} // namespace

bool HasSse2()
{
    return hasSse2;
}

ScopedValue<bool> WithoutSse2()
{
    return {hasSse2, false};
}
