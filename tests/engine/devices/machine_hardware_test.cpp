// The device layers on the real libraries, with another client on the same JACK server.

#include "engine/devices/audio/asio_host.h"
#include "engine/devices/audio/direct_sound.h"
#include "engine/devices/machine_hardware.h"
#include "engine/devices/midi/device_tables.h"
#include "platform/audio/client_name.h"
#include "platform/text/text.h"
#include "platform/threads/ui_thread.h"
#include "support/fixtures.h"
#include "support/live/jack_peer.h"
#include "support/live/jack_server.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

/// Plays its first input inverted, and on Direct Sound a ramp of its own.
struct Owner : AsioOwner, DirectSoundOwner, MidiOwner {
    void OnAsioOffered() override {}
    void OnAsioStopped() override {}
    void ProcessAsioBuffer(const AudioBlock& block) override
    {
        block.Silence();
        std::transform(block.inputs[0], block.inputs[0] + block.frames, block.outputs[1], std::negate{});
    }

    void OnDirectSoundOffered() override {}
    void OnDirectSoundStopped() override {}
    void RenderDirectSound(std::span<int16_t> interleaved) override
    {
        for (int16_t& sample : interleaved)
            sample = next++;
    }

    void OnMidiInShort(int, int status, int channel, int data1, int data2) override
    {
        EXPECT_TRUE(IsUiThread());
        heard.push_back(Format("%X %d %d %d", status, channel, data1, data2));
    }
    void OnMidiInLong(int, ByteSpan sysEx) override { heard.push_back(ToHex(sysEx)); }
    bool UsesMidiIn(int) const override { return false; }
    bool UsesMidiOut(int) const override { return false; }
    void OnMidiOutLost(int) override {}

    int16_t next = 0;
    std::vector<std::string> heard;
};

struct LiveDevices : testing::Test {
    LiveDevices() { machine.Look(); }

    /// Whether the peer comes to hear its own ramp, inverted and without a seam.
    bool EchoIsSeamless() const
    {
        const std::vector<float> heard = peer.Recording(peer.Now() + 4096, 8192);
        const size_t first = static_cast<size_t>(-heard[0] * 1024) - 1;
        for (size_t i = 0; i < heard.size(); ++i) {
            if (heard[i] != -JackPeer::RampAt(first + i))
                return false;
        }
        return true;
    }

    JackServer server;
    JackPeer peer;
    Owner owner;
    MachineHardware machine;
    HardwareScope scope{machine};
};

TEST_F(LiveDevices, JackCarriesEverySampleBothWaysWhateverThePeriodBecomes)
{
    ASSERT_THAT(AsioGetDriverNames(), ElementsAre("JACK"));
    ASSERT_TRUE(AsioStart(owner, 0));
    EXPECT_EQ(AsioGetSampleRate(), 44'100);
    EXPECT_EQ(AsioGetChannelName(ChannelDirection::Output, 1), "playback_2");
    peer.Connect("peer:out", "Velomander:in_1");
    peer.Connect("Velomander:out_2", "peer:in");
    EXPECT_TRUE(peer.AreConnected("Velomander:out_2", "system:playback_2"));

    EXPECT_TRUE(EchoIsSeamless());
    for (const int period : {1024, 64}) {
        peer.SetPeriod(period);
        EXPECT_TRUE(EchoIsSeamless()) << period;
    }
}

TEST_F(LiveDevices, AProgramGoesByItsOwnName)
{
    SetClientName("Cue: \xC3\xA9" + std::string(70, 'x')); // a name that JACK would refuse
    EXPECT_TRUE(AsioStart(owner, 0));
    EXPECT_TRUE(OpenMidiInDevice(owner, 0));
    const std::string name = "Cue  \xC3\xA9" + std::string(43, 'x');
    EXPECT_TRUE(peer.AreConnected(name + ":out_1", "system:playback_1"));
    EXPECT_TRUE(peer.AwaitConnection("peer:keys", name + " MIDI:in"));
    SetClientName("Velomander");
}

TEST_F(LiveDevices, DirectSoundPlaysEveryFrame)
{
    ASSERT_EQ(GetDirectSoundDeviceNames().at(0), "JACK");
    ASSERT_TRUE(CDXLMain::StartDirectSound(owner, 0));
    peer.Connect("Velomander:out_2", "peer:in");
    const std::vector<float> right = peer.Recording(peer.Now() + 4096, 8192);
    const int first = static_cast<int>(right[0] * 32768);
    EXPECT_NE(first % 2, 0);
    for (size_t i = 0; i < right.size(); ++i)
        ASSERT_EQ(right[i] * 32768, static_cast<int16_t>(first + 2 * i)) << i;
}

TEST_F(LiveDevices, MidiArrivesInOrderOnTheUiThread)
{
    ASSERT_THAT(GetMidiDeviceNames(DeviceKind::MidiInput), ElementsAre("peer:keys"));
    EXPECT_FALSE(OpenMidiInDevice(owner, 1));
    ASSERT_TRUE(OpenMidiInDevice(owner, 0));
    ASSERT_TRUE(peer.AwaitConnection("peer:keys", "Velomander MIDI:in"));

    Bytes dump(3000, 0x55);
    dump.front() = 0xF0;
    dump.back() = 0xF7;
    for (const Bytes& message : {FromHex("93 3C 64"), FromHex("FE"), FromHex("FA"), dump, FromHex("C0 05")})
        peer.Send(message);
    ASSERT_TRUE(WaitUntil([&] { return owner.heard.size() >= 3; }));
    EXPECT_THAT(owner.heard, ElementsAre("90 3 60 100", ToHex(dump), "C0 0 5 0"));
}

TEST_F(LiveDevices, MidiLeavesWithItsExactLength)
{
    ASSERT_THAT(GetMidiDeviceNames(DeviceKind::MidiOutput), ElementsAre("peer:module"));
    EXPECT_FALSE(SendMidiShortMessage(0, 0x90, 0, 60, 100));
    ASSERT_TRUE(OpenMidiOutDevice(0));
    ASSERT_TRUE(peer.AwaitConnection("Velomander MIDI:out", "peer:module"));

    const Bytes identityRequest = FromHex("F0 7E 7F 06 01 F7");
    EXPECT_TRUE(SendMidiShortMessage(0, 0x90, 3, 60, 100));
    SendMidiShortMessage(0, 0, 0, 1, 2);
    SendMidiShortMessage(0, 0xC0, 15, 5, 99);
    SendMidiLongMessage(0, identityRequest);
    ASSERT_TRUE(WaitUntil([&] { return peer.Received().size() >= 3; }));
    EXPECT_THAT(peer.Received(), ElementsAre(FromHex("93 3C 64"), FromHex("CF 05"), identityRequest));

    Bytes dump(20'000, 0x55); // of which a cycle carries one
    dump.front() = 0xF0;
    dump.back() = 0xF7;
    for (int i = 0; i < 3; ++i)
        SendMidiLongMessage(0, dump);
    ASSERT_TRUE(WaitUntil([&] { return peer.Received().size() >= 6; }));
    EXPECT_EQ(peer.Received().back(), dump);

    SendMidiShortMessage(0, 0x80, 3, 60, 0);
    CloseMidiOutDevices();
    EXPECT_TRUE(WaitUntil([&] { return peer.Received().back() == FromHex("83 3C 00"); }));
}

} // namespace
