#pragma once

#include <cstdint>
#include <functional>
#include <span>

enum class PcmError {
    None = 0,
    HostError = -10000,
    InvalidChannelCount,
    InvalidSampleRate,
    InvalidDeviceId,
    InvalidFlag,
    SampleFormatNotSupported,
    BadIODeviceCombination,
    InsufficientMemory,
    BufferTooBig,
    BufferTooSmall,
    NullCallback,
    BadStreamPointer,
    TimedOut,
    InternalError,
    DeviceUnavailable,
};

struct PcmStreamRequest {
    static constexpr unsigned kClipOff = 1;
    static constexpr unsigned kDitherOff = 2;

    int device = 0;
    int channels = 0;
    double sampleRate = 0;
    int framesPerBuffer = 0;
    unsigned flags = 0;
    /// Fills one buffer, on the stream's thread.
    std::function<void(std::span<int16_t> interleaved)> callback;
};

/// An ordinary, shared sound output that plays interleaved 16-bit samples. Destroying it closes it.
class PcmStream {
public:
    virtual ~PcmStream() = default;

    [[nodiscard]] virtual PcmError Start() = 0;
    /// What was asked for, unless the device has a rate of its own.
    virtual double GetSampleRate() const = 0;
    /// The callback is not called once this has returned, whatever the answer.
    virtual PcmError Close() = 0;
    /// False once the device has gone, and the callback will not be called any more.
    virtual bool IsAlive() const { return true; }
};
