#include "engine/devices/audio/sample_conversion.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr double kInt16Scale = 32767.49999;
constexpr double kInt24Scale = 8388607.0;
constexpr double kInt32Scale = 2147483647.49999;
constexpr double kDirectSoundScale = 32767.0;

// In double, because the 32-bit scale rounds to 2^31 as a float. A peak that wrapped would be a full-scale click.
int32_t Quantise(float sample, double scale)
{
    return std::isnan(sample) ? 0 : static_cast<int32_t>(std::clamp(sample, -1.0f, 1.0f) * scale);
}

template <int kBytes>
void ReadIntegers(std::span<float> destination, const void* source)
{
    const char* bytes = static_cast<const char*>(source);
    for (float& sample : destination) {
        uint32_t value = 0;
        std::memcpy(&value, bytes, kBytes);
        sample = static_cast<int32_t>(value << (32 - 8 * kBytes)) * 0x1p-31f;
        bytes += kBytes;
    }
}

template <int kBytes>
void WriteIntegers(std::span<const float> source, void* destination, double scale)
{
    char* bytes = static_cast<char*>(destination);
    for (const float sample : source) {
        const int32_t value = Quantise(sample, scale);
        std::memcpy(bytes, &value, kBytes);
        bytes += kBytes;
    }
}

} // namespace

int BytesPerSample(SampleType type)
{
    using enum SampleType;
    // clang-format off
    switch (type) {
    case Int16MSB:   case Int16LSB:   return 2;
    case Int24MSB:   case Int24LSB:   return 3;
    case Int32MSB:   case Int32LSB:
    case Int32MSB16: case Int32LSB16:
    case Int32MSB18: case Int32LSB18:
    case Int32MSB20: case Int32LSB20:
    case Int32MSB24: case Int32LSB24:
    case Float32MSB: case Float32LSB: return 4;
    case Float64MSB: case Float64LSB: return 8;
    }
    // clang-format on
    return 0;
}

void AsioConvertToFloat(std::span<float> destination, const void* source, SampleType type)
{
    switch (type) {
    case SampleType::Int16LSB: ReadIntegers<2>(destination, source); break;
    case SampleType::Int24LSB: ReadIntegers<3>(destination, source); break;
    case SampleType::Int32LSB: ReadIntegers<4>(destination, source); break;
    case SampleType::Float32LSB: std::memcpy(destination.data(), source, destination.size_bytes()); break;
    default: std::ranges::fill(destination, 0.0f);
    }
}

void AsioConvertFromFloat(std::span<const float> source, void* destination, SampleType type)
{
    switch (type) {
    case SampleType::Int16LSB: WriteIntegers<2>(source, destination, kInt16Scale); break;
    case SampleType::Int24LSB: WriteIntegers<3>(source, destination, kInt24Scale); break;
    case SampleType::Int32LSB: WriteIntegers<4>(source, destination, kInt32Scale); break;
    case SampleType::Float32LSB: std::memcpy(destination, source.data(), source.size_bytes()); break;
    default: std::memset(destination, 0, source.size() * BytesPerSample(type));
    }
}

void InterleaveToInt16(std::span<const float> left, std::span<const float> right, int16_t* destination)
{
    for (size_t frame = 0; frame < left.size(); ++frame) {
        *destination++ = static_cast<int16_t>(Quantise(left[frame], kDirectSoundScale));
        *destination++ = static_cast<int16_t>(Quantise(right[frame], kDirectSoundScale));
    }
}
