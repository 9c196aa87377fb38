#pragma once

/// Measures sound. A frequency is in cycles for each sample, and a stretch should hold some dozens of cycles.

#include <span>

/// Of the sine at that frequency. Sines more than five cycles of the stretch away count less than -90 dB.
double AmplitudeAt(std::span<const float> samples, double frequency);

/// How far the sine near that frequency lies from it. Near means by less than half a cycle over the stretch.
double CentsOff(std::span<const float> samples, double frequency);

/// The equal-tempered frequency of a MIDI note.
double FrequencyOfNote(double note, int sampleRate = 44'100);
