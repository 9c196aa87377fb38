#pragma once

/// What the stream components write their texts with.

#include <algorithm>
#include <initializer_list>
#include <string>

/// A text by which a template makes a class of its own.
template <size_t size>
struct Literal {
    constexpr Literal(const char (&literal)[size]) { std::copy_n(literal, size, text); }
    char text[size];
};

struct Blank {
    Blank(std::string_view name, std::string_view text) : name(name), filling(text) {}
    /// Such as an AddressOf.
    Blank(std::string_view name, int number) : name(name), filling(std::to_string(number)) {}

    std::string_view name;
    std::string filling;
};

/// Puts each filling wherever its {name} stands, in the fillings before it too.
std::string Fill(std::string_view text, std::initializer_list<Blank> blanks);

/// Four times, with 0, 1, 2 and 3 for every #. Only the x87 and the general registers need this.
std::string ForEachLane(std::string_view text);

/// Replaces each lane of a variable by the sine table's entry of that number, rounded and wrapped.
std::string LookUpSines(std::string_view variable);

/// Stores lane 0 of a stream at [eax]. A NaN or an infinity would go round in an echo for ever, so it becomes 0.
std::string StoreNumber(std::string_view stream);

/// Jumps to the label "end" on three samples out of four.
inline constexpr const char* kEveryFourthSample = "mov eax,ecx; and eax,3; cmp eax,0; jnz end;\n";

// An oscillator keeps its phase, from 0 to 1, in "var". Between these two it is in xmm1.

/// A rising edge at the input sets the phase to 0.
std::string LoadPhase(std::string_view syncInput);
/// From xmm0, where it has grown, to "var". Needs "one".
inline constexpr const char* kWrapAndKeepPhase =
    "movaps xmm1,xmm0; cmpps xmm1,one,5; andps xmm1,one; subps xmm0,xmm1; movaps var,xmm0;\n";
/// By half of in0, since a frequency of 1 is half the sample rate. Needs "one", and the name of a 0.5.
std::string AdvancePhase(std::string_view half);
