#include "engine/devices/audio/asio_host.h"
#include "engine/devices/hardware.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

namespace {

using testing::ElementsAre;

constexpr int kFrames = 4;

/// A 16-bit card that refuses one call of the test's choice.
struct Card : Hardware {
    struct Driver : AudioDriver {
        explicit Driver(Card& card) : card(card) { ++card.openDrivers; }
        ~Driver() override { --card.openDrivers; }

        bool Allows(std::string_view call) const { return card.refused != call; }

        bool Init() override { return Allows("Init"); }
        std::optional<ChannelCounts> GetChannels() const override
        {
            return Allows("GetChannels") ? std::optional(card.counts) : std::nullopt;
        }
        std::optional<BufferSizes> GetBufferSize() const override
        {
            return Allows("GetBufferSize") ? std::optional(BufferSizes{2, 16, kFrames, 2}) : std::nullopt;
        }
        double GetSampleRate() const override { return 48'000; }
        std::optional<ChannelInfo> GetChannelInfo(ChannelDirection, int channel) const override
        {
            return ChannelInfo{SampleType::Int16LSB, "ch" + std::to_string(channel)};
        }
        bool CreateBuffers(std::span<ChannelBuffer> buffers, int, Host& host) override
        {
            card.host = &host;
            card.samples.assign(buffers.size(), {});
            for (size_t i = 0; i < buffers.size(); ++i)
                buffers[i].halves = {card.samples[i][0].data(), card.samples[i][1].data()};
            return Allows("CreateBuffers");
        }
        bool Start() override { return card.running = Allows("Start"); }
        void Stop() override { card.running = false; }
        void DisposeBuffers() override { card.samples.clear(); }
        void OutputReady() override { ++card.buffersDone; }

        Card& card;
    };

    std::vector<std::string> Names(DeviceKind) override { return {"Card", std::string(200, 'x')}; }
    std::unique_ptr<AudioDriver> MakeDriver(int) override { return std::make_unique<Driver>(*this); }

    std::string refused;
    ChannelCounts counts{1, 1};
    AudioDriver::Host* host = nullptr;
    std::vector<std::array<std::array<int16_t, kFrames>, 2>> samples; // channel, half, frame
    int openDrivers = 0;
    bool running = false;
    std::atomic<int> buffersDone = 0;
};

struct Owner : AsioOwner {
    void OnAsioOffered() override { AsioStart(*this, 0); }
    void ProcessAsioBuffer(const AudioBlock& block) override { process(block); }
    void OnAsioStopped() override { ++stops; }

    std::function<void(const AudioBlock&)> process = &AudioBlock::Silence;
    int stops = 0;
};

struct AsioHost : testing::Test {
    Card card;
    Owner owner;
    HardwareScope scope{card};
};

TEST_F(AsioHost, ConvertsTheAnnouncedHalfBothWaysAndCountsFromMinusOneBuffer)
{
    std::vector<int> positions;
    owner.process = [&](const AudioBlock& block) {
        positions.push_back(block.position);
        std::transform(block.inputs[0], block.inputs[0] + block.frames, block.outputs[0], std::negate{});
    };
    ASSERT_TRUE(AsioStart(owner, 0));
    card.samples[0][1] = {16384, -32768, 0, 8192};
    card.host->BufferSwitch(1, Processing::Direct);
    EXPECT_THAT(card.samples[1][1], ElementsAre(-16383, 32767, 0, -8191));
    EXPECT_THAT(card.samples[1][0], testing::Each(0));

    card.host->BufferSwitch(0, Processing::Deferred);
    ASSERT_TRUE(WaitUntil([&] { return card.buffersDone == 2; }));
    EXPECT_THAT(positions, ElementsAre(-kFrames, 0));
}

TEST_F(AsioHost, DescribesTheOpenDriverWithinItsLimits)
{
    EXPECT_EQ(AsioGetDriverNames()[1], std::string(124, 'x') + "...");
    card.counts = {40, 2};
    ASSERT_TRUE(AsioStart(owner, 0));
    EXPECT_EQ(AsioGetChannelCount(ChannelDirection::Input), 32);
    EXPECT_EQ(card.samples.size(), 31u + 2);
    EXPECT_EQ(AsioGetChannelName(ChannelDirection::Output, 1), "ch1");
    EXPECT_EQ(AsioGetSampleRate(), 48'000);

    AsioStop();
    EXPECT_EQ(AsioGetChannelCount(ChannelDirection::Input), 0);
    EXPECT_EQ(AsioGetChannelName(ChannelDirection::Output, 1), "");
    AsioShowControlPanel();
    EXPECT_THAT(TakeMessages(), ElementsAre("No driver open"));
}

TEST_F(AsioHost, ARefusalLeavesNothingOpenAndSaysSoOnce)
{
    for (const char* call : {"Init", "GetChannels", "GetBufferSize", "CreateBuffers", "Start"}) {
        card.refused = call;
        EXPECT_FALSE(AsioStart(owner, 0) || AsioRunsFor(owner) || card.running || card.openDrivers > 0) << call;
        EXPECT_THAT(TakeMessages(), ElementsAre(testing::Not(testing::IsEmpty()))) << call;
    }
    card.refused.clear();
    EXPECT_TRUE(AsioStart(owner, 0));
}

TEST_F(AsioHost, StoppingWaitsForTheBufferInFlight)
{
    std::atomic<bool> inside = false;
    owner.process = [&](const AudioBlock&) {
        inside = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        EXPECT_TRUE(card.running);
    };
    ASSERT_TRUE(AsioStart(owner, 0));
    const std::jthread driverThread([&] { card.host->BufferSwitch(0, Processing::Direct); });
    ASSERT_TRUE(WaitUntil([&] { return inside.load(); }));
    AsioStop();
    EXPECT_EQ(card.buffersDone, 1);
}

TEST_F(AsioHost, HasOneOwnerAtATime)
{
    Owner other;
    SetAsioSynth(&owner);
    SetAsioSynth(&other);
    ReleaseAsioSynth(owner);
    EXPECT_TRUE(AsioRunsFor(other));
    EXPECT_EQ(owner.stops, 1);
    EXPECT_EQ(card.openDrivers, 1);
    ReleaseAsioSynth(other);
    EXPECT_EQ(card.openDrivers, 0);
}

TEST_F(AsioHost, KnowsWhichMessagesItSupports)
{
    ASSERT_TRUE(AsioStart(owner, 0));
    std::vector<int> supported;
    for (int message = 0; message < 12; ++message) {
        if (card.host->Message(DriverMessage::IsSupported, message))
            supported.push_back(message);
    }
    EXPECT_THAT(supported, ElementsAre(2, 3, 5, 6, 7));
}

} // namespace
