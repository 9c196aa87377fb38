#include "platform/audio/jack_stream.h"

#include "platform/audio/jack_driver.h"

#include <vector>

namespace {

class JackStream final : public PcmStream, AudioDriver::Host {
public:
    explicit JackStream(PcmStreamRequest request) : m_request(std::move(request)) {}
    ~JackStream() override { Close(); }

    PcmError Open()
    {
        if (!m_driver->Init())
            return PcmError::DeviceUnavailable;
        for (int channel = 0; channel < m_request.channels; ++channel)
            m_channels.push_back({ChannelDirection::Output, channel});
        return m_driver->CreateBuffers(m_channels, m_request.framesPerBuffer, *this) ? PcmError::None
                                                                                     : PcmError::HostError;
    }

    PcmError Start() override { return m_driver->Start() ? PcmError::None : PcmError::HostError; }
    double GetSampleRate() const override { return m_driver->GetSampleRate(); }
    PcmError Close() override
    {
        m_driver.reset();
        return PcmError::None;
    }
    bool IsAlive() const override { return m_driver->IsAlive(); }

private:
    void BufferSwitch(int half, Processing) override
    {
        m_request.callback(m_samples);
        for (const ChannelBuffer& channel : m_channels)
            for (int frame = 0; frame < m_request.framesPerBuffer; ++frame)
                static_cast<float*>(channel.halves[half])[frame] =
                    m_samples[frame * m_request.channels + channel.channel] * 0x1p-15f;
    }
    void SampleRateDidChange(double) override {}
    int Message(DriverMessage, int) override { return 0; }

    PcmStreamRequest m_request;
    std::vector<ChannelBuffer> m_channels;
    std::vector<int16_t> m_samples = std::vector<int16_t>(m_request.framesPerBuffer * m_request.channels);
    std::unique_ptr<AudioDriver> m_driver = MakeJackDriver();
};

} // namespace

PcmError OpenJackStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream)
{
    auto opened = std::make_unique<JackStream>(request);
    const PcmError error = opened->Open();
    if (error == PcmError::None)
        stream = std::move(opened);
    return error;
}
