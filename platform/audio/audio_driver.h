#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

/// How a driver lays out one sample. MSB and LSB name the byte that comes first; a number after that is how many bits
/// of the 32 are used.
enum class SampleType {
    Int16MSB = 0,
    Int24MSB = 1,
    Int32MSB = 2,
    Float32MSB = 3,
    Float64MSB = 4,
    Int32MSB16 = 8,
    Int32MSB18 = 9,
    Int32MSB20 = 10,
    Int32MSB24 = 11,
    Int16LSB = 16,
    Int24LSB = 17,
    Int32LSB = 18,
    Float32LSB = 19,
    Float64LSB = 20,
    Int32LSB16 = 24,
    Int32LSB18 = 25,
    Int32LSB20 = 26,
    Int32LSB24 = 27,
};

enum class ChannelDirection { Input, Output };

struct ChannelCounts {
    int inputs = 0;
    int outputs = 0;

    int operator[](ChannelDirection direction) const { return direction == ChannelDirection::Input ? inputs : outputs; }
};

/// In samples.
struct BufferSizes {
    int minimum = 0;
    int maximum = 0;
    int preferred = 0;
    int granularity = 0;
};

struct ChannelInfo {
    SampleType type = SampleType::Float32LSB;
    std::string name;
};

/// One channel's double buffer. The host names the channel, the driver fills in the halves and owns their memory.
struct ChannelBuffer {
    ChannelDirection direction = ChannelDirection::Input;
    int channel = 0;
    std::array<void*, 2> halves{};
};

/// What a driver may ask of its host or tell it.
enum class DriverMessage {
    IsSupported = 1, ///< the value is another message
    HostVersion,
    ResetRequest,
    BufferSizeChange,
    ResyncRequest,
    LatenciesChanged,
    SupportsTimeInfo,
    SupportsTimeCode,
};

/// Whether the host may work on the thread that announces a buffer.
enum class Processing { Direct, Deferred };

/// A low-latency audio driver: fixed double buffers, one for each channel, and a call whenever a half is due.
/// It is used once, in the order Init, CreateBuffers, Start, Stop, DisposeBuffers.
class AudioDriver {
public:
    /// The driver's user. Called on the driver's threads.
    class Host {
    public:
        virtual void BufferSwitch(int half, Processing processing) = 0;
        virtual void SampleRateDidChange(double rate) = 0;
        virtual int Message(DriverMessage message, int value) = 0;

    protected:
        ~Host() = default;
    };

    virtual ~AudioDriver() = default;

    [[nodiscard]] virtual bool Init() = 0;
    virtual std::optional<ChannelCounts> GetChannels() const = 0;
    virtual std::optional<BufferSizes> GetBufferSize() const = 0;
    virtual double GetSampleRate() const = 0;
    virtual std::optional<ChannelInfo> GetChannelInfo(ChannelDirection direction, int channel) const = 0;

    [[nodiscard]] virtual bool CreateBuffers(std::span<ChannelBuffer> buffers, int frames, Host& host) = 0;
    [[nodiscard]] virtual bool Start() = 0;
    /// No buffer is announced once this has returned.
    virtual void Stop() = 0;
    virtual void DisposeBuffers() = 0;
    /// False once the device has gone, and no buffer will be announced any more.
    virtual bool IsAlive() const { return true; }

    /// The host has filled the half that was announced last.
    virtual void OutputReady() {}
    virtual void ControlPanel() {}
};
