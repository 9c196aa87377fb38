#include "platform/memory/executable_memory.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

template <class T>
concept HasAnAddress = requires(T value)
{
    AddressOf(value);
};
static_assert(HasAnAddress<LowPtr<float>> && !HasAnAddress<float*> && !std::is_constructible_v<LowPtr<float>, float*>);

TEST(LowMemory, HandsOutZerosWhateverWasThereBefore)
{
    const size_t before = LowBytesInUse();
    for (const size_t size : {1, 100, 5000, 300'001, 70'000'003, 70'000'003, 300'001, 5000, 100}) {
        const LowArray<uint8_t> block(size);
        ASSERT_EQ(std::ranges::count(block, 0), size);
        ASSERT_EQ(AddressOf(block) % 16, 0);
        std::ranges::fill(block, 0xFF);
    }
    EXPECT_EQ(LowBytesInUse(), before);
}

TEST(LowMemory, SaysWhenItIsFullAndStillHasSmallBlocks)
{
    std::vector<LowArray<float>> blocks;
    while (auto block = LowArray<float>::TryToMake(4'000'000)) {
        ASSERT_TRUE(std::isnormal(std::bit_cast<float>(AddressOf(block->Ptr() + block->size()))));
        blocks.push_back(std::move(*block));
    }
    EXPECT_FALSE(LowArray<double>::TryToMake(SIZE_MAX / 8 + 2));
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("not enough memory"), _));
    EXPECT_GT(blocks.size(), 100);
    EXPECT_EQ(*Low<int>(7), 7);

    blocks.clear();
    EXPECT_TRUE(LowArray<uint8_t>::TryToMake(1 << 30)) << "freed blocks join";
}

#ifdef __SANITIZE_ADDRESS__
TEST(LowMemoryDeathTest, IsWatchedByTheSanitizer)
{
    LowArray<int> block(5);
    volatile int* const elements = block.data();
    EXPECT_DEATH(elements[5] = 1, "AddressSanitizer");
    EXPECT_DEATH(elements[-1] = 1, "AddressSanitizer");
    block = LowArray<int>(5);
    EXPECT_DEATH(elements[0] = 1, "AddressSanitizer");
}
#endif

TEST(ExecutableMemoryDeathTest, IsEitherWrittenOrRun)
{
    ExecutableMemory memory(6);
    const auto function = reinterpret_cast<int (*)()>(AddressOf(memory.Entry()));
    volatile uint8_t* const bytes = reinterpret_cast<uint8_t*>(function);
    bytes[0] = 0xC3; // ret
    EXPECT_DEATH(function(), "");

    memory.Fill(Bytes{0xB8, 42, 0, 0, 0, 0xC3}); // mov eax,42; ret
    EXPECT_EQ(function(), 42);
    EXPECT_DEATH(bytes[0] = 0xC3, "");
}

} // namespace
