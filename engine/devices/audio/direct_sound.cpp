#include "engine/devices/audio/direct_sound.h"

#include "engine/devices/hardware.h"
#include "platform/messages.h"

#include <utility>

namespace {

constexpr double kLowestRate = 1'000;
constexpr double kHighestRate = 200'000;

constexpr const char* kStartFailed =
    "Direct Sound could not be started.\n"
    "The most likely reason for this is that you have an application running that is using ASIO.\n"
    "To solve the problem, close the application that is using ASIO or change it so that it uses Direct Sound instead.";

std::string_view ErrorText(PcmError error)
{
    switch (error) {
    case PcmError::None: return "success";
    case PcmError::HostError: return "hError";
    case PcmError::InvalidChannelCount: return "Invalid Channel Count";
    case PcmError::InvalidSampleRate: return "Invalid Sample Rate";
    case PcmError::InvalidDeviceId: return "Invalid Device Id";
    case PcmError::InvalidFlag: return "InvalidFlag";
    case PcmError::SampleFormatNotSupported: return "Sample Format Not Supported";
    case PcmError::BadIODeviceCombination: return "Bad IO Device Combination";
    case PcmError::InsufficientMemory: return "Insufficient Memory";
    case PcmError::BufferTooBig: return "Buffer TooBig";
    case PcmError::BufferTooSmall: return "Buffer Too Small";
    case PcmError::NullCallback: return "Null Callback";
    case PcmError::BadStreamPointer: return "Bad Stream Pointer";
    case PcmError::TimedOut: return "Timed Out";
    case PcmError::InternalError: return "Internal Error";
    case PcmError::DeviceUnavailable: return "Device Unavailable";
    }
    return {};
}

PcmError CheckArguments(const PcmStreamRequest& request)
{
    if (request.flags & ~(PcmStreamRequest::kClipOff | PcmStreamRequest::kDitherOff))
        return PcmError::InvalidFlag;
    if (request.device < 0)
        return PcmError::InvalidDeviceId;
    if (request.device >= std::ssize(GetDirectSoundDeviceNames())) {
        ShowMessage("CDirectSound::OpenStream> invalid device id");
        return PcmError::InvalidDeviceId;
    }
    if (request.channels < 1)
        return PcmError::InvalidChannelCount;
    return request.callback ? PcmError::None : PcmError::NullCallback;
}

PcmError CheckRate(double rate)
{
    if (rate >= kLowestRate && rate <= kHighestRate)
        return PcmError::None;
    ShowMessage("CDirectSound::OpenStream> invalid sample rate 1");
    return PcmError::InvalidSampleRate;
}

// Both are set while the stream runs.
DirectSoundOwner* g_owner = nullptr;
std::unique_ptr<PcmStream> g_stream;

} // namespace

std::vector<std::string> GetDirectSoundDeviceNames()
{
    return CurrentHardware().Names(DeviceKind::Pcm);
}

bool CDXLMain::StartDirectSound(DirectSoundOwner& owner, int deviceId)
{
    if (DirectSoundRunsFor(owner))
        return true;
    StopDirectSound();

    const PcmStreamRequest request{
        .device = deviceId,
        .channels = kDirectSoundChannels,
        .sampleRate = kDirectSoundRate,
        .framesPerBuffer = kDirectSoundFrames,
        .flags = PcmStreamRequest::kClipOff,
        .callback = [&owner](std::span<int16_t> buffer) { owner.RenderDirectSound(buffer); },
    };
    std::unique_ptr<PcmStream> stream;
    if (CDirectSound::OpenStream(request, stream) != PcmError::None || stream->Start() != PcmError::None) {
        ShowMessage(kStartFailed);
        return false;
    }
    g_owner = &owner;
    g_stream = std::move(stream);
    return true;
}

void CDXLMain::StopDirectSound()
{
    if (!g_stream)
        return;
    if (std::exchange(g_stream, nullptr)->Close() != PcmError::None)
        ShowMessage("CDXLMain::StopDirectSound> error");
    std::exchange(g_owner, nullptr)->OnDirectSoundStopped();
}

bool CDXLMain::StopIfLost()
{
    const bool isLost = g_stream && !g_stream->IsAlive();
    if (isLost)
        StopDirectSound();
    return isLost;
}

bool DirectSoundRunsFor(const DirectSoundOwner& owner)
{
    return g_owner == &owner;
}

float DirectSoundGetSampleRate()
{
    return g_stream ? static_cast<float>(g_stream->GetSampleRate()) : 0.0f;
}

void SetDirectSoundSynth(DirectSoundOwner* owner)
{
    if (owner == g_owner)
        return;
    CDXLMain::StopDirectSound();
    if (owner)
        owner->OnDirectSoundOffered();
}

void ReleaseDirectSoundSynth(const DirectSoundOwner& owner)
{
    if (DirectSoundRunsFor(owner))
        CDXLMain::StopDirectSound();
}

PcmError CDirectSound::OpenStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream)
{
    if (const PcmError error = CheckArguments(request); error != PcmError::None)
        return error;
    PcmError error = CheckRate(request.sampleRate);
    if (error == PcmError::None)
        error = CurrentHardware().OpenPcmStream(request, stream);
    if (error != PcmError::None)
        Error("CDirectSound::OpenStream>", error);
    return error;
}

void CDirectSound::Error(std::string_view prefix, PcmError error)
{
    ShowMessage(std::string("CDirectSound::Error> ").append(prefix).append(ErrorText(error)));
}
