/// What is done alike to every type of value: it is pulled, stored in a record, or made as long as an input says.
#pragma once

#include "model/inst.h"
#include "platform/files/archive.h"

template <class T>
concept IsArray = std::is_same_v<T, std::vector<typename T::value_type>>;

/// An input's value as a T. For an array, a pointer may be null; a reference or a copy is empty instead.
template <class T>
T Pull(CInstInput& input, int id, CInstReference* reference = nullptr)
{
    using Value = std::remove_cvref_t<T>;
    if constexpr (IsArray<Value>) {
        static const Value none;
        const Value* array = Pull<const Value*>(input, id);
        return array ? *array : none;
    }
    // clang-format off
    else if constexpr (std::is_same_v<T, float>)              return input.GetFloat(id);
    else if constexpr (std::is_same_v<T, int>)                return input.GetInt(id);
    else if constexpr (std::is_same_v<T, bool>)               return input.GetBoolean(id);
    else if constexpr (std::is_same_v<T, std::string>)        return input.GetString(id, reference);
    else if constexpr (std::is_same_v<T, const FloatArray*>)  return input.GetFloatArray(id);
    else if constexpr (std::is_same_v<T, const IntArray*>)    return input.GetIntArray(id);
    else                                                      return input.GetStringArray(id);
    // clang-format on
}

ByteSpan BytesOfElements(const IsArray auto& array)
{
    return {reinterpret_cast<const uint8_t*>(array.data()), std::span(array).size_bytes()};
}

template <class T>
void Store(ArchiveWriter& archive, const T& value)
{
    if constexpr (IsArray<T>) {
        archive.WriteI32(value.size());
        if constexpr (std::is_arithmetic_v<typename T::value_type>)
            archive.WriteNumbers(std::span(value));
        else
            for (const auto& element : value)
                Store(archive, element);
    } else if constexpr (std::is_same_v<T, std::string>) {
        archive.WriteText(value);
    } else {
        archive.Write(value);
    }
}

template <class T>
void Restore(ArchiveReader& archive, T& value)
{
    if constexpr (IsArray<T>) {
        value.resize(archive.ReadCount(std::is_same_v<T, StringArray> ? 1 : 4));
        for (auto& element : value)
            Restore(archive, element);
    }
    // clang-format off
    else if constexpr (std::is_same_v<T, float>) value = archive.ReadFloat();
    else if constexpr (std::is_same_v<T, int>)   value = archive.ReadI32();
    else if constexpr (std::is_same_v<T, bool>)  value = archive.ReadBool();
    else                                         value = archive.ReadText();
    // clang-format on
}

/// The most entries that an input can ask for. The system would promise far more memory than it has, and end the
/// program when that is used.
inline constexpr int kLongestArray = 1 << 24;

/// For a size that an input decides; a negative one counts as 0. False, and nothing changes, when it can't be had.
template <class List>
[[nodiscard]] bool TryToResize(List& list, int64_t size)
{
    if (size > kLongestArray)
        return false;
    try {
        list.resize(std::max<int64_t>(size, 0));
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

template <class List>
bool HasIndex(const List& list, int index)
{
    return index >= 0 && index < std::ssize(list);
}
