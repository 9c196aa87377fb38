#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

/// The keywords by which the kinds are sorted: how mature a kind is, which users it is for, and what it is about.
enum class Tag {
    // clang-format off
    Released, Superseded, Beta, Alpha,
    High, Low,
    Analysis, Array, Bitmap, Code, Compare, Control, Convert, Delay, Display, Edit, Effect, Element, Envelope, External,
    Filter, Flow, Gui, Lfo, Maths, Midi, Modifier, Oscillator, Other, Slider, System, Vst, Wave,
    // clang-format on
};

/// How kinds.def spells the tags, in the order of the enum.
// clang-format off
inline constexpr auto kTagWords = std::to_array<std::string_view>({
    "rel", "sup", "beta", "alpha",
    "high", "low",
    "Analysis", "Array", "Bitmap", "Code", "Compare", "Control", "Convert", "Delay", "Display", "Edit", "Effect",
    "Element", "Envelope", "External", "Filter", "Flow", "GUI", "LFO", "Maths", "MIDI", "Modifier", "OSC", "Other",
    "Slider", "System", "VST", "Wave",
});
// clang-format on
static_assert(kTagWords.size() == static_cast<size_t>(Tag::Wave) + 1);

constexpr std::optional<Tag> FindTag(std::string_view word)
{
    for (size_t index = 0; index < kTagWords.size(); ++index)
        if (kTagWords[index] == word)
            return static_cast<Tag>(index);
    return std::nullopt;
}

class TagSet {
public:
    constexpr void Add(Tag tag) { m_bits |= Bit(tag); }
    constexpr bool Has(Tag tag) const { return m_bits & Bit(tag); }

private:
    static constexpr uint64_t Bit(Tag tag) { return uint64_t{1} << static_cast<int>(tag); }

    uint64_t m_bits = 0;
};
