#include "platform/memory/executable_memory.h"
#include "support/fixtures.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(ExecutableMemory, RunsWhatIsWrittenIntoIt)
{
    const ExecutableMemory memory(4096);
    // mov eax,[esp+4]; imul eax,[esp+8]; ret
    std::ranges::copy(FromHex("8b442404 0faf442408 c3"), memory.Data());
    EXPECT_EQ(reinterpret_cast<int (*)(int, int)>(memory.Data())(6, 7), 42);
}
