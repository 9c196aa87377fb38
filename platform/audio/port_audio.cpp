#include "platform/audio/port_audio.h"

#include "platform/threads/clock.h"

#include <alsa/asoundlib.h>
#include <portaudio.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <thread>

namespace {

using namespace std::chrono_literals;

constexpr auto kPatience = 2s;    ///< with a sound server that has ended, has no sound card or has forgotten the stream
constexpr int kManyUnderruns = 3; ///< within a second; a busy machine has one now and then
constexpr PaTime kLongLatency = 0.1;
constexpr int kShortestPeriod = 512; ///< in frames; with less, the sound of a busy machine breaks every few seconds

/// The sound server's device, where there is one.
constexpr char kDefault[] = "default";
/// By a stream, until PortAudioDeviceNames is asked. A stream may close after all else, at the end of the program.
std::string& g_lostDevice = *new std::string;

static_assert(PcmStreamRequest::kClipOff == paClipOff && PcmStreamRequest::kDitherOff == paDitherOff);

PcmError Translate(PaError error)
{
    switch (error) {
    case paNoError: return PcmError::None;
    case paInvalidChannelCount: return PcmError::InvalidChannelCount;
    case paInvalidSampleRate: return PcmError::InvalidSampleRate;
    case paInvalidDevice: return PcmError::InvalidDeviceId;
    case paInvalidFlag: return PcmError::InvalidFlag;
    case paSampleFormatNotSupported: return PcmError::SampleFormatNotSupported;
    case paBadIODeviceCombination: return PcmError::BadIODeviceCombination;
    case paInsufficientMemory: return PcmError::InsufficientMemory;
    case paBufferTooBig: return PcmError::BufferTooBig;
    case paBufferTooSmall: return PcmError::BufferTooSmall;
    case paNullCallback: return PcmError::NullCallback;
    case paBadStreamPtr: return PcmError::BadStreamPointer;
    case paTimedOut: return PcmError::TimedOut;
    case paInternalError: return PcmError::InternalError;
    case paDeviceUnavailable: return PcmError::DeviceUnavailable;
    default: return PcmError::HostError;
    }
}

// ALSA would print a line for every device of its configuration that this machine lacks.
void IgnoreAlsaComplaint(const char* file, int line, const char* function, int error, const char* format, ...) {}

/// Asks ALSA itself: PortAudio would open all devices.
bool IsDefaultReady()
{
    snd_pcm_t* pcm = nullptr;
    if (snd_pcm_open(&pcm, kDefault, SND_PCM_STREAM_PLAYBACK, SND_PCM_NONBLOCK) < 0)
        return false;
    const bool isReady = snd_pcm_set_params(pcm, SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED, /*channels=*/2,
                                            /*rate=*/44'100, /*soft_resample=*/1, /*latency=*/100'000) == 0;
    snd_pcm_close(pcm);
    return isReady;
}

/// Keeps the library initialised. It looks for devices when the first session begins.
class Session {
public:
    Session()
    {
        snd_lib_error_set_handler(IgnoreAlsaComplaint);
        // The library would open a JACK client of its own, and doesn't survive the end of that server.
        constexpr char kServer[] = "JACK_DEFAULT_SERVER", kNoPipeWire[] = "PIPEWIRE_NOJACK";
        const char* server = std::getenv(kServer);
        const std::string usual = server ? server : "default";
        const bool isWithoutPipeWire = std::getenv(kNoPipeWire);
        setenv(kServer, "none", true);
        setenv(kNoPipeWire, "1", true);
        m_status = Pa_Initialize();
        setenv(kServer, usual.c_str(), true);
        if (!isWithoutPipeWire)
            unsetenv(kNoPipeWire);
        ++s_count;
    }

    ~Session()
    {
        if (m_status == paNoError)
            Pa_Terminate();
        --s_count;
    }

    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    static bool IsOpen() { return s_count > 0; }

    std::vector<PaDeviceIndex> Outputs() const
    {
        std::vector<PaDeviceIndex> outputs;
        for (PaDeviceIndex device = 0; device < Pa_GetDeviceCount(); ++device) {
            const PaDeviceInfo& info = *Pa_GetDeviceInfo(device);
            if (info.hostApi == Pa_GetDefaultHostApi() && info.maxOutputChannels > 0)
                outputs.insert(device == Pa_GetDefaultOutputDevice() ? outputs.begin() : outputs.end(), device);
        }
        return outputs;
    }

private:
    static inline int s_count = 0;
    PaError m_status;
};

class PortAudioStream final : public PcmStream {
public:
    explicit PortAudioStream(PcmStreamRequest request) : m_request(std::move(request)) {}
    ~PortAudioStream() override { Close(); }

    PcmError Open(const std::string& name)
    {
        const std::vector<PaDeviceIndex> outputs = m_session.Outputs();
        const auto device = std::ranges::find(outputs, name, [](int each) { return Pa_GetDeviceInfo(each)->name; });
        if (device == outputs.end())
            return PcmError::DeviceUnavailable;
        m_device = *device;
        m_latency = std::max(Pa_GetDeviceInfo(m_device)->defaultLowOutputLatency, Period() / m_request.sampleRate);
        return Translate(Reopen());
    }

    PcmError Start() override
    {
        m_thread = std::thread([this] { Run(); });
        return PcmError::None;
    }
    double GetSampleRate() const override { return m_request.sampleRate; }
    PcmError Close() override
    {
        m_isClosing = true;
        if (m_thread.joinable())
            m_thread.join();
        if (m_isLost)
            g_lostDevice = Pa_GetDeviceInfo(m_device)->name;
        return m_stream ? Translate(Pa_CloseStream(std::exchange(m_stream, nullptr))) : PcmError::None;
    }
    bool IsAlive() const override { return !m_isLost; }

private:
    /// PortAudio's buffer begins with two of them.
    int Period() const { return std::max(kShortestPeriod, m_request.framesPerBuffer); }

    PaError Reopen()
    {
        if (m_stream)
            Pa_CloseStream(std::exchange(m_stream, nullptr));
        const PaStreamParameters output{.device = m_device,
                                        .channelCount = m_request.channels,
                                        .sampleFormat = paInt16,
                                        .suggestedLatency = m_latency,
                                        .hostApiSpecificStreamInfo = nullptr};
        const PaError error = Pa_OpenStream(&m_stream, nullptr, &output, m_request.sampleRate, Period(),
                                            m_request.flags, nullptr, nullptr);
        return error == paNoError ? Pa_StartStream(m_stream) : error;
    }

    /// PortAudio's own thread would never end once the sound server has gone.
    void Run()
    {
        std::vector<int16_t> samples(m_request.framesPerBuffer * m_request.channels);
        for (Clock::time_point lastWrite = Clock::now(); !m_isClosing && !m_isLost;) {
            const signed long room = m_stream ? Pa_GetStreamWriteAvailable(m_stream) : -1;
            const bool isPatient = Clock::now() < lastWrite + kPatience;
            if (room >= m_request.framesPerBuffer) {
                m_request.callback(samples);
                Write(samples);
                lastWrite = Clock::now();
            } else if (room >= 0 && isPatient) {
                std::this_thread::sleep_for(1ms);
            } else {
                if (Reopen() == paNoError) // a sound server that starts anew is soon back
                    lastWrite = Clock::now();
                else
                    m_isLost = !isPatient;
                std::this_thread::sleep_for(100ms);
            }
        }
    }

    void Write(std::span<const int16_t> samples)
    {
        const PaError error = Pa_WriteStream(m_stream, samples.data(), m_request.framesPerBuffer);
        const bool ranDry = error == paOutputUnderflowed;
        if (error != paNoError && !ranDry) // a sound card that was pulled out may still have room
            Pa_CloseStream(std::exchange(m_stream, nullptr));
        m_frames += m_request.framesPerBuffer;
        if (m_frames > m_request.sampleRate)
            m_frames = m_underruns = 0;
        // It runs dry again and again where a sound server takes more at once than the buffer holds.
        if (ranDry && ++m_underruns == kManyUnderruns && m_latency < kLongLatency) {
            m_latency *= 2;
            m_underruns = 0;
            Reopen();
        }
    }

    Session m_session;
    PcmStreamRequest m_request;
    PaDeviceIndex m_device = paNoDevice;
    PaTime m_latency = 0;
    PaStream* m_stream = nullptr;
    int m_frames = 0, m_underruns = 0; ///< within a second
    std::atomic<bool> m_isClosing = false, m_isLost = false;
    std::thread m_thread;
};

} // namespace

std::vector<std::string> PortAudioDeviceNames()
{
    static std::vector<std::string> names;
    static std::optional<std::filesystem::file_time_type> lastChange;

    if (Session::IsOpen())
        return names;
    if (const std::string lost = std::exchange(g_lostDevice, {}); std::erase(names, lost) > 0) {
        if (lost != kDefault) // which is asked for below
            lastChange.reset();
        return names; // gone for once, so that its return is noticed
    }
    std::error_code ignored;
    const auto change = std::filesystem::last_write_time("/dev/snd", ignored);
    if (std::exchange(lastChange, change) != change || (std::ranges::count(names, kDefault) == 0 && IsDefaultReady())) {
        names.clear();
        const Session session;
        for (const PaDeviceIndex device : session.Outputs())
            names.emplace_back(Pa_GetDeviceInfo(device)->name);
    }
    return names;
}

PcmError OpenPortAudioStream(const std::string& device, const PcmStreamRequest& request,
                             std::unique_ptr<PcmStream>& stream)
{
    auto opened = std::make_unique<PortAudioStream>(request);
    const PcmError error = opened->Open(device);
    if (error == PcmError::None)
        stream = std::move(opened);
    return error;
}
