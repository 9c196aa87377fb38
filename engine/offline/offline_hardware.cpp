/*
 * Stands in for audio and MIDI devices by keeping two slots in OfflineHardware: a function that
 * plays one buffer and a handler for MIDI. Driver and Stream put their own function into the first
 * slot when they start and empty it when they stop, so the last one started is the one heard.
 * Nothing runs by itself: each call of OfflineHardware::PlayBuffer drives the device once, on the
 * caller's thread. A driver needs CreateBuffers before its first buffer, since that is where it
 * gets its host and its channels.
 */
#include "engine/offline/offline_hardware.h"

#include "engine/devices/audio/sample_conversion.h"
#include "platform/scope.h"
#include "platform/text/text.h"

#include <algorithm>

namespace {

constexpr int kFewestInputs = 2;

Wave SilentBuffer(const OfflineSetup& setup)
{
    // The bytes start at zero, which is silence for integers and floats alike.
    return {setup.sampleRate, setup.outputs, setup.type,
            Bytes(setup.bufferFrames * setup.outputs * BytesPerSample(setup.type))};
}

} // namespace

class OfflineHardware::Driver final : public AudioDriver {
public:
    explicit Driver(OfflineHardware& hardware) : m_hardware(hardware), m_setup(hardware.m_setup) {}

    bool Init() override { return true; }
    double GetSampleRate() const override { return m_setup.sampleRate; }

    std::optional<ChannelCounts> GetChannels() const override
    {
        return ChannelCounts{std::max(m_setup.input.channels, kFewestInputs), m_setup.outputs};
    }

    std::optional<BufferSizes> GetBufferSize() const override
    {
        // The same size in all three places leaves no choice. PlayBuffer counts in these frames,
        // while CreateBuffers sizes the halves by the frames it is given, so the two must agree.
        return BufferSizes{m_setup.bufferFrames, m_setup.bufferFrames, m_setup.bufferFrames, 0};
    }

    std::optional<ChannelInfo> GetChannelInfo(ChannelDirection direction, int channel) const override
    {
        return ChannelInfo{TypeOf(direction),
                           Format(direction == ChannelDirection::Input ? "In %d" : "Out %d", channel + 1)};
    }

    bool CreateBuffers(std::span<ChannelBuffer> buffers, int frames, Host& host) override
    {
        m_host = &host;
        m_channels.reserve(buffers.size());
        for (ChannelBuffer& buffer : buffers) {
            const Bytes silence(frames * BytesPerSample(TypeOf(buffer.direction)));
            Channel& channel = m_channels.emplace_back(Channel{buffer.direction, buffer.channel, {silence, silence}});
            // The host works on these bytes directly, so the halves must not be resized before
            // DisposeBuffers.
            buffer.halves = {channel.halves[0].data(), channel.halves[1].data()};
        }
        return true;
    }

    bool Start() override
    {
        m_hardware.m_runningDevice = [this] { return PlayBuffer(); };
        return true;
    }

    void Stop() override { m_hardware.m_runningDevice = nullptr; }
    void DisposeBuffers() override { m_channels.clear(); }

private:
    struct Channel {
        ChannelDirection direction;
        int index;
        std::array<Bytes, 2> halves;
    };

    SampleType TypeOf(ChannelDirection direction) const
    {
        return direction == ChannelDirection::Input ? m_setup.input.type : m_setup.type;
    }

    Wave PlayBuffer()
    {
        // Inputs are filled before the switch, because the host reads them during it, and outputs
        // are collected after it. All three steps use the same half, so m_half and m_position may
        // move on only at the end.
        for (Channel& channel : m_channels) {
            if (channel.direction == ChannelDirection::Input)
                Capture(channel);
        }
        m_host->BufferSwitch(m_half, Processing::Direct);
        // An output channel for which no buffer was made stays silent.
        Wave played = SilentBuffer(m_setup);
        for (const Channel& channel : m_channels) {
            if (channel.direction == ChannelDirection::Output)
                Interleave(channel, played);
        }
        m_half = 1 - m_half;
        m_position += m_setup.bufferFrames;
        return played;
    }

    void Capture(Channel& channel) const
    {
        const Wave& input = m_setup.input;
        const int size = BytesPerSample(input.type);
        // What is left of the input: nothing for a channel it lacks, and below zero once it is
        // over, when the loop doesn't run. With 300 frames and buffers of 128, the third buffer
        // begins at 256, so it gets 44 frames and 84 of silence.
        const int frames = channel.index < input.channels ? input.Frames() - m_position : 0;
        Bytes& half = channel.halves[m_half];
        // The half still holds what was captured two buffers ago.
        std::ranges::fill(half, 0);
        for (int i = 0; i < std::min(frames, m_setup.bufferFrames); ++i)
            std::copy_n(&input.data[((m_position + i) * input.channels + channel.index) * size], size, &half[i * size]);
    }

    void Interleave(const Channel& channel, Wave& played) const
    {
        const int size = BytesPerSample(played.type);
        const Bytes& half = channel.halves[m_half];
        // Frame i of a channel lands among the others of its frame: in 16-bit stereo, frame 3 of
        // channel 1 goes to byte (3 * 2 + 1) * 2 = 14.
        for (int i = 0; i < m_setup.bufferFrames; ++i)
            std::copy_n(&half[i * size], size, &played.data[(i * played.channels + channel.index) * size]);
    }

    OfflineHardware& m_hardware;
    const OfflineSetup& m_setup;
    Host* m_host = nullptr;
    std::vector<Channel> m_channels;
    int m_half = 0;
    int m_position = 0;
};

class OfflineHardware::Stream final : public PcmStream {
public:
    Stream(OfflineHardware& hardware, PcmStreamRequest request) : m_hardware(hardware), m_request(std::move(request)) {}
    // The running function holds a pointer to this stream, so it has to go before the stream does.
    ~Stream() override { Close(); }

    PcmError Start() override
    {
        m_hardware.m_runningDevice = [this] { return PlayBuffer(); };
        return PcmError::None;
    }

    double GetSampleRate() const override { return m_request.sampleRate; }

    PcmError Close() override
    {
        m_hardware.m_runningDevice = nullptr;
        return PcmError::None;
    }

private:
    Wave PlayBuffer() const
    {
        // Starts at zero, so whatever the callback leaves unwritten is silence.
        std::vector<int16_t> samples(m_request.framesPerBuffer * m_request.channels);
        m_request.callback(samples);
        const auto* bytes = reinterpret_cast<const uint8_t*>(samples.data());
        // The samples are copied as they lie in memory, so the format named here holds on a
        // little-endian machine.
        return {static_cast<int>(m_request.sampleRate), m_request.channels, SampleType::Int16LSB,
                Bytes(bytes, bytes + samples.size() * sizeof(int16_t))};
    }

    OfflineHardware& m_hardware;
    PcmStreamRequest m_request;
};

class OfflineHardware::Input final : public MidiInputPort {
public:
    // The port does nothing itself: the handler sits in the hardware, where SendMidi calls it.
    Input(OfflineHardware& hardware, Handler handler) : m_handler(hardware.m_midiHandler, std::move(handler)) {}

private:
    ScopedValue<Handler> m_handler;
};

Wave OfflineHardware::PlayBuffer()
{
    return m_runningDevice ? m_runningDevice() : SilentBuffer(m_setup);
}

void OfflineHardware::SendMidi(ByteSpan message) const
{
    // Without an open input the message is dropped, not kept for later.
    if (m_midiHandler)
        m_midiHandler(message);
}

std::unique_ptr<AudioDriver> OfflineHardware::MakeDriver(int)
{
    return std::make_unique<Driver>(*this);
}

PcmError OfflineHardware::OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream)
{
    stream = std::make_unique<Stream>(*this, request);
    return PcmError::None;
}

std::unique_ptr<MidiInputPort> OfflineHardware::OpenMidiInput(int, MidiInputPort::Handler handler)
{
    return std::make_unique<Input>(*this, std::move(handler));
}
