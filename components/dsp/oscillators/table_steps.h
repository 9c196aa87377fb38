#pragma once

/// What the oscillators that read band-limited tables have in common. Row n of such a table holds one cycle, made of n
/// harmonics.

#include <string>

struct TableShape {
    std::string_view address; ///< as an operand: a table's name, or a register
    int rowLength;            ///< a power of two
    int lastRow;
};

/// Fills these steps into an oscillator's text:
///
///     {declarations}     all that the steps use, and "var" for the phase
///     {round to row}     from a row's number in xmm0 to its offset in "waveIndex"
///     {row offsets}      the same for whole numbers that are in "waveIndex" already
///     {neighbours}       the entries on either side of a position in xmm0 and out0
///     {fractions}        how far that position lies before its nearest entry, in "fRest"
///     {interpolate}      reads both, and leaves the sample in out0
///
/// `shiftFraction` is x87 code that may change each fraction.
std::string FillTableSteps(std::string_view text, const TableShape& table, std::string_view shiftFraction = "");
