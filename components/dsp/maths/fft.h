#pragma once

/// Fourier transforms and what is done with their results, on the user-interface thread. Every transform takes a power
/// of two of points.

#include <span>

enum class FftDirection {
    Forward, ///< sums with exp(-2 pi i jk / n), and divides by n
    Inverse, ///< sums with exp(+2 pi i jk / n)
};

/// In place.
void ComplexFFT(FftDirection direction, std::span<double> real, std::span<double> imaginary);

/// Replaces the values by the magnitudes of all their bins, unscaled: the upper half mirrors the lower.
void MagnitudeSpectrum(std::span<float> values);
/// The phases are in degrees, with the sign of the inverse transform. A bin that holds nothing has 0.
void MagnitudePhaseSpectrum(std::span<float> values, std::span<float> phases);

void ToDecibels(std::span<float> values);

// Of one value at least.
float ArrayMax(std::span<const float> values);
float ArrayMin(std::span<const float> values);
/// The first of the largest.
int ArrayArgMax(std::span<const float> values);
