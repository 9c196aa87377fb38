#include "platform/midi/message_queue.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

Bytes Numbered(int number)
{
    return Bytes(1 + number * 7919 % 3001, static_cast<uint8_t>(number));
}

TEST(MessageQueue, KeepsMessagesWholeAndInOrderAcrossThreadsAndAroundTheRing)
{
    constexpr int kCount = 2000;
    MessageQueue queue;
    const std::jthread sender([&] {
        for (int number = 0; number < kCount;)
            number += queue.Push(Numbered(number));
    });
    Bytes message;
    for (int number = 0; number < kCount;) {
        if (queue.Pop(message)) {
            EXPECT_TRUE(message == Numbered(number++));
        }
    }
    EXPECT_FALSE(queue.Push(Bytes(2 << 20)));
    EXPECT_FALSE(queue.Pop(message));
}

} // namespace
