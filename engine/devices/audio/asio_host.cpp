#include "engine/devices/audio/asio_host.h"

#include "engine/devices/audio/sample_conversion.h"
#include "engine/devices/hardware.h"
#include "platform/messages.h"
#include "platform/text/text.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <thread>

namespace {

constexpr int kMaxEnabledChannels = kMaxAsioChannels - 1;
constexpr size_t kMaxDriverName = 127;
constexpr int kHostVersion = 2;

/// Lets buffers pass while it is open. Closing it waits for the one that is inside; passing never waits.
class Gate {
public:
    void Open() { m_open = true; }

    void Close()
    {
        m_open = false;
        while (m_inside > 0)
            std::this_thread::sleep_for(std::chrono::microseconds(50));
    }

    template <typename Work>
    void Pass(Work work)
    {
        ++m_inside;
        if (m_open)
            work();
        --m_inside;
    }

private:
    std::atomic<bool> m_open = false;
    std::atomic<int> m_inside = 0;
};

/// An open driver with its buffers.
class Session final : private AudioDriver::Host {
public:
    Session(AsioOwner& owner, std::unique_ptr<AudioDriver> driver) : m_owner(owner), m_driver(std::move(driver)) {}
    ~Session();

    bool Start(const std::string& driverName);
    void ShowControlPanel();

    AsioOwner& Owner() const { return m_owner; }
    const AudioDriver& Driver() const { return *m_driver; }
    ChannelCounts Counts() const { return m_counts; }
    BufferSizes Sizes() const { return m_sizes; }

private:
    struct Channel {
        ChannelBuffer buffer;
        SampleType type;
        std::vector<float> samples;
    };

    static constexpr int kNoHalf = -1;
    static constexpr int kQuit = -2;

    bool ReadProperties();
    bool CreateBuffers();

    // The driver's threads, and our own.
    void BufferSwitch(int half, Processing processing) override;
    void SampleRateDidChange(double rate) override;
    int Message(DriverMessage message, int value) override;
    void Signal(int half);
    void RunProcessingThread();
    void ProcessBuffer(int half);

    AsioOwner& m_owner;
    std::unique_ptr<AudioDriver> m_driver;
    ChannelCounts m_counts;
    BufferSizes m_sizes;

    bool m_hasBuffers = false;
    std::vector<Channel> m_inputs;
    std::vector<Channel> m_outputs;
    std::vector<const float*> m_inputSamples;
    std::vector<float*> m_outputSamples;
    uint32_t m_position = 0; ///< it wraps within a day

    bool m_started = false;
    Gate m_gate;
    std::atomic<int> m_signalledHalf = kNoHalf;
    std::thread m_processingThread{[this] { RunProcessingThread(); }};
};

Session::~Session()
{
    m_gate.Close();
    if (m_started)
        m_driver->Stop();
    Signal(kQuit);
    m_processingThread.join();
    if (m_hasBuffers)
        m_driver->DisposeBuffers();
    m_driver.reset(); // it may call us until it is gone
}

bool Session::Start(const std::string& driverName)
{
    if (m_driver && m_driver->Init()) {
        if (!ReadProperties())
            return false;
        if (CreateBuffers()) {
            m_position = -m_sizes.preferred;
            m_gate.Open();
            m_started = m_driver->Start();
        }
    }
    if (!m_started)
        ShowMessage("The audio driver \"" + driverName + "\" could not be started.", "Error");
    return m_started;
}

bool Session::ReadProperties()
{
    const std::optional<ChannelCounts> counts = m_driver->GetChannels();
    const std::optional<BufferSizes> sizes = m_driver->GetBufferSize();
    if (!counts || !sizes) {
        ShowMessage(counts ? "getBufferSize failed" : "getChannels failed", "Error");
        return false;
    }
    m_counts = {std::min(counts->inputs, kMaxAsioChannels), std::min(counts->outputs, kMaxAsioChannels)};
    m_sizes = *sizes;
    return true;
}

bool Session::CreateBuffers()
{
    std::vector<ChannelBuffer> buffers;
    for (const ChannelDirection direction : {ChannelDirection::Input, ChannelDirection::Output}) {
        for (int channel = 0; channel < std::min(m_counts[direction], kMaxEnabledChannels); ++channel)
            buffers.push_back({direction, channel});
    }
    m_hasBuffers = m_driver->CreateBuffers(buffers, m_sizes.preferred, *this);
    if (!m_hasBuffers)
        return false;

    for (const ChannelBuffer& buffer : buffers) {
        const std::optional<ChannelInfo> info = m_driver->GetChannelInfo(buffer.direction, buffer.channel);
        if (!info)
            return false;
        auto& channels = buffer.direction == ChannelDirection::Input ? m_inputs : m_outputs;
        channels.push_back({buffer, info->type, std::vector<float>(m_sizes.preferred)});
    }
    for (const Channel& input : m_inputs)
        m_inputSamples.push_back(input.samples.data());
    for (Channel& output : m_outputs)
        m_outputSamples.push_back(output.samples.data());
    return true;
}

void Session::ShowControlPanel()
{
    m_driver->ControlPanel();
}

void Session::BufferSwitch(int half, Processing processing)
{
    if (processing == Processing::Direct)
        m_gate.Pass([&] { ProcessBuffer(half); });
    else
        Signal(half);
}

void Session::Signal(int half)
{
    m_signalledHalf = half;
    m_signalledHalf.notify_one();
}

// Of several halves that are signalled meanwhile, only the latest is processed.
void Session::RunProcessingThread()
{
    for (;;) {
        m_signalledHalf.wait(kNoHalf);
        const int half = m_signalledHalf.exchange(kNoHalf);
        if (half == kQuit)
            return;
        BufferSwitch(half, Processing::Direct);
    }
}

void Session::ProcessBuffer(int half)
{
    for (Channel& input : m_inputs)
        AsioConvertToFloat(input.samples, input.buffer.halves[half], input.type);
    m_owner.ProcessAsioBuffer({m_inputSamples, m_outputSamples, m_sizes.preferred, static_cast<int32_t>(m_position)});
    for (const Channel& output : m_outputs)
        AsioConvertFromFloat(output.samples, output.buffer.halves[half], output.type);
    m_driver->OutputReady();
    m_position += m_sizes.preferred;
}

void Session::SampleRateDidChange(double rate)
{
    ShowMessage(Format("CSynth::AllSampleRateChanged> sampleRate=%f", rate));
}

int Session::Message(DriverMessage message, int value)
{
    switch (message) {
    case DriverMessage::IsSupported: {
        const auto asked = static_cast<DriverMessage>(value);
        return asked != DriverMessage::IsSupported && Message(asked, 0) != 0;
    }
    case DriverMessage::HostVersion: return kHostVersion;
    case DriverMessage::ResetRequest:
    case DriverMessage::ResyncRequest:
    case DriverMessage::LatenciesChanged:
    case DriverMessage::SupportsTimeInfo: return 1;
    default: return 0;
    }
}

std::unique_ptr<Session> g_session;

} // namespace

void AudioBlock::Silence() const
{
    for (float* output : outputs)
        std::fill_n(output, frames, 0.0f);
}

std::vector<std::string> AsioGetDriverNames()
{
    constexpr std::string_view kEllipsis = "...";
    std::vector<std::string> names = CurrentHardware().Names(DeviceKind::Driver);
    for (std::string& name : names) {
        if (name.size() > kMaxDriverName)
            name.replace(kMaxDriverName - kEllipsis.size(), name.npos, kEllipsis);
    }
    return names;
}

bool AsioStart(AsioOwner& owner, int driverId)
{
    if (AsioRunsFor(owner))
        return true;
    AsioStop();
    const std::vector<std::string> names = AsioGetDriverNames();
    if (driverId < 0 || driverId >= std::ssize(names)) {
        ShowMessage("Out Of Range");
        return false;
    }
    auto session = std::make_unique<Session>(owner, CurrentHardware().MakeDriver(driverId));
    if (session->Start(names[driverId]))
        g_session = std::move(session);
    return g_session != nullptr;
}

void AsioStop()
{
    if (!g_session)
        return;
    AsioOwner& owner = g_session->Owner();
    g_session.reset();
    owner.OnAsioStopped();
}

bool AsioStopIfLost()
{
    const bool isLost = g_session && !g_session->Driver().IsAlive();
    if (isLost)
        AsioStop();
    return isLost;
}

bool AsioRunsFor(const AsioOwner& owner)
{
    return g_session && &g_session->Owner() == &owner;
}

void SetAsioSynth(AsioOwner* owner)
{
    if (owner && AsioRunsFor(*owner))
        return;
    AsioStop();
    if (owner)
        owner->OnAsioOffered();
}

void ReleaseAsioSynth(const AsioOwner& owner)
{
    if (AsioRunsFor(owner))
        AsioStop();
}

void AsioShowControlPanel()
{
    if (g_session)
        g_session->ShowControlPanel();
    else
        ShowMessage("No driver open", "ASIO Panel");
}

int AsioGetChannelCount(ChannelDirection direction)
{
    return g_session ? g_session->Counts()[direction] : 0;
}

std::string AsioGetChannelName(ChannelDirection direction, int channel)
{
    return g_session ? g_session->Driver().GetChannelInfo(direction, channel).value_or(ChannelInfo{}).name : "";
}

float AsioGetSampleRate()
{
    return g_session ? static_cast<float>(g_session->Driver().GetSampleRate()) : 0.0f;
}

BufferSizes AsioGetBufferSizes()
{
    return g_session ? g_session->Sizes() : BufferSizes{};
}
