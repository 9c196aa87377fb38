#include "model/file/scramble.h"

#include <bit>

namespace {

/// By how many bits the bytes are rotated, in turn. Programs that are out there rely on these.
constexpr int kRotations[] = {3, 5, 1, 6};

Bytes Rotated(ByteSpan data, int direction)
{
    Bytes rotated(data.size());
    for (size_t index = 0; index < data.size(); ++index)
        rotated[index] = std::rotl(data[index], direction * kRotations[index % std::size(kRotations)]);
    return rotated;
}

} // namespace

Bytes Scrambled(ByteSpan data)
{
    return Rotated(data, 1);
}

Bytes Unscrambled(ByteSpan data)
{
    return Rotated(data, -1);
}
