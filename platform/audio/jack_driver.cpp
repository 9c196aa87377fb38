#include "platform/audio/jack_driver.h"

#include "platform/audio/client_name.h"
#include "platform/audio/jack_client.h"
#include "platform/messages.h"
#include "platform/text/text.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <map>
#include <vector>

namespace {

constexpr int kFewestChannels = 2;
constexpr int kMostChannels = 31;

std::string OwnPortName(ChannelDirection direction, int channel)
{
    return (direction == ChannelDirection::Input ? "in_" : "out_") + std::to_string(channel + 1);
}

struct Connections {
    std::string cardPort; ///< the sound card's port that it was first connected to; empty for none
    std::vector<std::string> others;
};

/// What the ports of the last client were connected to. The next client, which may play another schematic, takes it
/// over.
std::map<std::string, Connections> g_connections;

class JackDriver final : public AudioDriver {
public:
    ~JackDriver() override
    {
        if (m_client)
            Stop();
        m_client.reset(); // its thread ends before the buffers go
    }

    bool Init() override;
    std::optional<ChannelCounts> GetChannels() const override;
    std::optional<BufferSizes> GetBufferSize() const override;
    double GetSampleRate() const override { return m_sampleRate; }
    std::optional<ChannelInfo> GetChannelInfo(ChannelDirection direction, int channel) const override;
    bool CreateBuffers(std::span<ChannelBuffer> buffers, int frames, Host& host) override;
    bool Start() override;
    void Stop() override;
    void DisposeBuffers() override;
    bool IsAlive() const override { return !m_server->IsGone() && !HasLostCard(); }
    void ControlPanel() override;

private:
    /// A port's memory is ours for one cycle only, so each has a double buffer that stays where it is.
    struct Port {
        jack_port_t* handle;
        ChannelDirection direction;
        int channel;
        std::array<std::vector<float>, 2> halves;
        std::string cardPort{}; ///< see Connections
    };

    const std::vector<std::string>& Physical(ChannelDirection direction) const
    {
        return direction == ChannelDirection::Input ? m_capture : m_playback;
    }

    bool HasLostCard() const;
    void InstallCallbacks();
    bool Connect(const Port& port, const std::string& other);
    void NoteConnections() const;

    // The server's threads.
    void Process(int period);
    void Copy(ChannelDirection direction, int half, int period, int periodOffset, int count);
    void OnSampleRate(jack_nframes_t rate);

    std::shared_ptr<JackServerLink> m_server;
    JackClient m_client;
    std::vector<std::string> m_capture;
    std::vector<std::string> m_playback;
    std::vector<std::string> m_stayed; ///< of both, those that have kept their connections since the last client
    std::atomic<jack_nframes_t> m_sampleRate = 0;
    int m_period = 0; ///< as it was when we came

    Host* m_host = nullptr;
    std::vector<Port> m_ports;
    int m_frames = 0;
    int m_half = 0;
    int m_filled = 0; ///< samples of the current half that have been captured
};

bool JackDriver::Init()
{
    m_server = JackServerLink::Find();
    m_client = m_server ? m_server->OpenClient(GetClientName()) : nullptr;
    if (!m_client)
        return false;
    m_period = jack_get_buffer_size(m_client.get());
    const auto list = [&](unsigned long side) {
        return m_server->PortNames(JACK_DEFAULT_AUDIO_TYPE, JackPortIsPhysical | side);
    };
    m_stayed = list(0); // the first list lacks those that were made anew: see PortNames
    // What we read, the sound card writes.
    m_capture = list(JackPortIsOutput);
    m_playback = list(JackPortIsInput);
    m_sampleRate = jack_get_sample_rate(m_client.get());
    return true;
}

/// Or has outputs only now, which had come after its inputs: the driver has to start anew in either case.
bool JackDriver::HasLostCard() const
{
    return m_playback.empty() ? m_server->HasCard(JackPortIsInput) : m_server->HasLost(m_playback.front());
}

std::optional<ChannelCounts> JackDriver::GetChannels() const
{
    const auto count = [](const auto& ports) { return std::clamp<int>(ports.size(), kFewestChannels, kMostChannels); };
    return ChannelCounts{count(m_capture), count(m_playback)};
}

std::optional<BufferSizes> JackDriver::GetBufferSize() const
{
    return BufferSizes{.minimum = m_period, .maximum = m_period, .preferred = m_period, .granularity = 0};
}

std::optional<ChannelInfo> JackDriver::GetChannelInfo(ChannelDirection direction, int channel) const
{
    if (channel < 0 || channel >= (*GetChannels())[direction])
        return std::nullopt;
    if (channel >= std::ssize(Physical(direction)))
        return ChannelInfo{SampleType::Float32LSB, OwnPortName(direction, channel)};
    const std::string& clientAndPort = Physical(direction)[channel];
    return ChannelInfo{SampleType::Float32LSB, clientAndPort.substr(clientAndPort.find(':') + 1)};
}

bool JackDriver::CreateBuffers(std::span<ChannelBuffer> buffers, int frames, Host& host)
{
    m_host = &host;
    m_frames = frames;
    m_half = m_filled = 0;
    m_ports.reserve(buffers.size());
    const std::vector<float> silence(frames);
    for (ChannelBuffer& buffer : buffers) {
        jack_port_t* handle = jack_port_register(
            m_client.get(), OwnPortName(buffer.direction, buffer.channel).c_str(), JACK_DEFAULT_AUDIO_TYPE,
            buffer.direction == ChannelDirection::Input ? JackPortIsInput : JackPortIsOutput, 0);
        if (!handle)
            return false;
        Port& port = m_ports.emplace_back(Port{handle, buffer.direction, buffer.channel, {silence, silence}});
        buffer.halves = {port.halves[0].data(), port.halves[1].data()};
        if (buffer.channel < std::ssize(Physical(buffer.direction)))
            port.cardPort = Physical(buffer.direction)[buffer.channel];
    }
    InstallCallbacks();
    return true;
}

void JackDriver::InstallCallbacks()
{
    const auto process = [](jack_nframes_t period, void* self) {
        static_cast<JackDriver*>(self)->Process(period);
        return 0;
    };
    const auto sampleRate = [](jack_nframes_t rate, void* self) {
        static_cast<JackDriver*>(self)->OnSampleRate(rate);
        return 0;
    };
    jack_set_process_callback(m_client.get(), process, this);
    jack_set_sample_rate_callback(m_client.get(), sampleRate, this);
}

bool JackDriver::Start()
{
    if (jack_activate(m_client.get()) != 0)
        return false;
    auto former = std::exchange(g_connections, {});
    for (Port& port : m_ports) {
        const auto& [cardPort, others] = former[jack_port_short_name(port.handle)];
        const auto connect = [&](const std::string& other) { return Connect(port, other); };
        const bool isAsBefore = std::ranges::count_if(others, connect) > 0 || others.empty();
        if (isAsBefore && std::ranges::count(m_stayed, cardPort) > 0)
            port.cardPort = cardPort;
        else if (!port.cardPort.empty()) // PipeWire would take an empty name for any port's
            connect(port.cardPort);
    }
    return true;
}

/// Answers whether they are connected.
bool JackDriver::Connect(const Port& port, const std::string& other)
{
    const char* ours = jack_port_name(port.handle);
    const int error = port.direction == ChannelDirection::Input ? jack_connect(m_client.get(), other.c_str(), ours)
                                                                : jack_connect(m_client.get(), ours, other.c_str());
    return error == 0 || error == EEXIST;
}

void JackDriver::Stop()
{
    if (m_server->IsGone())
        return;
    NoteConnections();
    jack_deactivate(m_client.get());
}

/// If no output has any, its listener may have gone: the next client begins at the sound card again.
void JackDriver::NoteConnections() const
{
    bool isHeard = false;
    for (const Port& port : m_ports) {
        Connections& noted = g_connections[jack_port_short_name(port.handle)];
        noted.cardPort = port.cardPort;
        const char** others = jack_port_get_connections(port.handle);
        for (const char** other = others; other && *other; ++other)
            noted.others.emplace_back(*other);
        jack_free(others);
        isHeard |= port.direction == ChannelDirection::Output && !noted.others.empty();
    }
    if (!isHeard)
        g_connections.clear();
}

void JackDriver::DisposeBuffers()
{
    m_client.reset(); // its ports go with it
    m_ports.clear();
}

void JackDriver::ControlPanel()
{
    ShowMessage(
        Format("%u Hz, %d samples a buffer.\nBoth are settings of the JACK server.", m_sampleRate.load(), m_period),
        "JACK");
}

// The server's period may change while we run. As long as it is a whole number of our buffers, what comes in goes out
// in the same cycle. Otherwise the output trails by one buffer: it plays the half that was finished last.
void JackDriver::Process(int period)
{
    const bool inStep = period % m_frames == 0;
    if (inStep)
        m_filled = 0;
    for (int done = 0; done < period;) {
        const int count = std::min(period - done, m_frames - m_filled);
        const bool completesHalf = m_filled + count == m_frames;
        Copy(ChannelDirection::Input, m_half, period, done, count);
        if (completesHalf)
            m_host->BufferSwitch(m_half, Processing::Direct);
        Copy(ChannelDirection::Output, inStep ? m_half : 1 - m_half, period, done, count);
        m_half = completesHalf ? 1 - m_half : m_half;
        m_filled = completesHalf ? 0 : m_filled + count;
        done += count;
    }
}

void JackDriver::Copy(ChannelDirection direction, int half, int period, int periodOffset, int count)
{
    for (Port& port : m_ports) {
        if (port.direction != direction)
            continue;
        float* theirs = static_cast<float*>(jack_port_get_buffer(port.handle, period)) + periodOffset;
        float* ours = port.halves[half].data() + m_filled;
        if (direction == ChannelDirection::Input)
            std::copy_n(theirs, count, ours);
        else
            std::copy_n(ours, count, theirs);
    }
}

void JackDriver::OnSampleRate(jack_nframes_t rate)
{
    // The server also calls this when the callback is installed, with the rate that we know already.
    if (m_sampleRate.exchange(rate) != rate)
        m_host->SampleRateDidChange(rate);
}

} // namespace

bool IsJackServerRunning()
{
    const auto server = JackServerLink::Find();
    return server && server->HasCard();
}

std::unique_ptr<AudioDriver> MakeJackDriver()
{
    return std::make_unique<JackDriver>();
}
