#include "platform/audio/port_audio.h"

#include "platform/audio/jack_client.h"

#include <alsa/asoundlib.h>
#include <portaudio.h>

#include <atomic>
#include <optional>
#include <utility>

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
///
/// The library doesn't survive the end of its JACK server: it would wait ten minutes for a stream to stop, and then
/// close a client that has been freed. So that session is never ended, and the server's devices are gone for good.
class Session {
public:
    Session()
    {
        snd_lib_error_set_handler(IgnoreAlsaComplaint);
        JackTenancy::CloseOrphans();
        m_status = Pa_Initialize();
        if (m_status == paNoError && !s_jackIsLost && JackHost() >= 0)
            m_tenancy.emplace([] {});
    }

    ~Session()
    {
        if (m_status == paNoError && !HasLostJack())
            Pa_Terminate();
    }

    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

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

    bool HasLost(PaDeviceIndex device) { return HasLostJack() && Pa_GetDeviceInfo(device)->hostApi == JackHost(); }

private:
    static PaHostApiIndex JackHost() { return Pa_HostApiTypeIdToHostApiIndex(paJACK); }
    bool HasLostJack() { return s_jackIsLost |= m_tenancy && m_tenancy->ServerIsGone(); }

    static inline bool s_jackIsLost = false;
    PaError m_status;
    std::optional<JackTenancy> m_tenancy;
};

class PortAudioStream final : public PcmStream {
public:
    explicit PortAudioStream(PcmStreamRequest request) : m_feed(new Feed{std::move(request)}) {}
    ~PortAudioStream() override { Close(); }

    PcmError Open()
    {
        const PcmStreamRequest& request = m_feed->request;
        const std::vector<PaDeviceIndex> outputs = m_session.Outputs();
        if (request.device < 0 || request.device >= std::ssize(outputs))
            return PcmError::InvalidDeviceId;
        m_device = outputs[request.device];
        if (m_session.HasLost(m_device))
            return PcmError::DeviceUnavailable;
        const PaStreamParameters output{.device = m_device,
                                        .channelCount = request.channels,
                                        .sampleFormat = paInt16,
                                        .suggestedLatency = Pa_GetDeviceInfo(m_device)->defaultLowOutputLatency,
                                        .hostApiSpecificStreamInfo = nullptr};
        return Translate(Pa_OpenStream(&m_stream, nullptr, &output, request.sampleRate, request.framesPerBuffer,
                                       request.flags, Fill, m_feed.get()));
    }

    PcmError Start() override { return Translate(Pa_StartStream(m_stream)); }

    PcmError Close() override
    {
        PaStream* stream = std::exchange(m_stream, nullptr);
        if (!stream)
            return PcmError::None;
        if (!m_session.HasLost(m_device))
            return Translate(Pa_CloseStream(stream));

        // The library keeps the stream, so what that names stays too.
        static auto& abandoned = *new std::vector<std::unique_ptr<Feed>>;
        abandoned.emplace_back(std::move(m_feed))->isAbandoned = true;
        return PcmError::None;
    }

private:
    struct Feed {
        PcmStreamRequest request;
        std::atomic<bool> isAbandoned = false; ///< then whoever the callback names is gone
    };

    static int Fill(const void*, void* output, unsigned long frames, const PaStreamCallbackTimeInfo*,
                    PaStreamCallbackFlags, void* user)
    {
        const auto& [request, isAbandoned] = *static_cast<const Feed*>(user);
        if (isAbandoned)
            return paAbort;
        if (output)
            request.callback({static_cast<int16_t*>(output), frames * request.channels});
        return paContinue;
    }

    Session m_session;
    std::unique_ptr<Feed> m_feed;
    PaDeviceIndex m_device = paNoDevice;
    PaStream* m_stream = nullptr;
};

} // namespace

std::vector<std::string> PortAudioDeviceNames()
{
    const Session session;
    std::vector<std::string> names;
    for (const PaDeviceIndex device : session.Outputs())
        names.emplace_back(Pa_GetDeviceInfo(device)->name);
    return names;
}

PcmError OpenPortAudioStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream)
{
    auto opened = std::make_unique<PortAudioStream>(request);
    const PcmError error = opened->Open();
    if (error == PcmError::None)
        stream = std::move(opened);
    return error;
}
