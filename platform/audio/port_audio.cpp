#include "platform/audio/port_audio.h"

#include <alsa/asoundlib.h>
#include <dlfcn.h>
#include <portaudio.h>
#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <filesystem>

/// Stands before ALSA's own. Once PipeWire has gone this fails, and PortAudio's thread would go round for ever, so that
/// nothing could close its stream any more. It ends here instead.
extern "C" int snd_pcm_poll_descriptors_revents(snd_pcm_t* pcm, pollfd* polled, unsigned count, unsigned short* events)
{
    static const auto ask = reinterpret_cast<decltype(&snd_pcm_poll_descriptors_revents)>(dlsym(RTLD_NEXT, __func__));
    const int error = ask(pcm, polled, count, events);
    if (error < 0)
        pthread_exit(nullptr);
    return error;
}

namespace {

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
        return OpenWith(Pa_GetDeviceInfo(m_device)->defaultLowOutputLatency);
    }

    PcmError Start() override { return Translate(Pa_StartStream(m_stream)); }
    double GetSampleRate() const override { return m_request.sampleRate; }
    PcmError Close() override
    {
        return m_stream ? Translate(Pa_CloseStream(std::exchange(m_stream, nullptr))) : PcmError::None;
    }
    /// PipeWire takes next to nothing from a buffer that is shorter than its own, which is long in a virtual machine. And
    /// when it has started anew, PortAudio doesn't notice for long.
    bool IsAlive() override
    {
        const int filled = m_filled.exchange(0);
        m_hasPlayed |= filled > kFewBuffers;
        m_idleLooks = filled > (m_hasPlayed ? 0 : kFewBuffers) ? 0 : m_idleLooks + 1;
        if (m_idleLooks == kMostIdleLooks) {
            Close();
            if (!m_hasPlayed && OpenWith(kSafeLatency) == PcmError::None)
                Pa_StartStream(m_stream);
        }
        return Pa_IsStreamActive(m_stream) == 1;
    }

private:
    static constexpr PaTime kSafeLatency = 0.08; ///< seconds
    static constexpr int kFewBuffers = 8;        ///< of some 90 between two looks
    static constexpr int kMostIdleLooks = 3;

    PcmError OpenWith(PaTime latency)
    {
        const PaStreamParameters output{.device = m_device,
                                        .channelCount = m_request.channels,
                                        .sampleFormat = paInt16,
                                        .suggestedLatency = latency,
                                        .hostApiSpecificStreamInfo = nullptr};
        return Translate(Pa_OpenStream(&m_stream, nullptr, &output, m_request.sampleRate, m_request.framesPerBuffer,
                                       m_request.flags, Fill, this));
    }

    static int Fill(const void*, void* output, unsigned long frames, const PaStreamCallbackTimeInfo*,
                    PaStreamCallbackFlags, void* self)
    {
        auto& stream = *static_cast<PortAudioStream*>(self);
        ++stream.m_filled;
        if (output)
            stream.m_request.callback({static_cast<int16_t*>(output), frames * stream.m_request.channels});
        return paContinue;
    }

    Session m_session;
    PcmStreamRequest m_request;
    PaDeviceIndex m_device = paNoDevice;
    std::atomic<int> m_filled = 0; ///< buffers, since IsAlive last looked
    int m_idleLooks = 0;
    bool m_hasPlayed = false;
    PaStream* m_stream = nullptr;
};

} // namespace

std::vector<std::string> PortAudioDeviceNames()
{
    static std::vector<std::string> names;
    static std::optional<std::filesystem::file_time_type> lastChange;

    std::error_code ignored;
    const auto change = std::filesystem::last_write_time("/dev/snd", ignored);
    if (lastChange != change && !Session::IsOpen()) {
        lastChange = change;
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
