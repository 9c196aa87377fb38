/// The curves of a biquad filter, for drawing. Its numerator is a0, a1, a2, and its denominator b0, b1, b2.
#pragma once

#include "components/data/operator.h"

#include <complex>

class CInstBiquadResponse : public CInstCachedOperator<FloatArray> {
public:
    using CInstCachedOperator::CInstCachedOperator;

protected:
    /// The last input of either says whether the frequencies are spaced by ratio.
    enum { kNumerator = 0, kDenominator = 3, kStart = 6, kEnd, kCount, kSampleRate, kInDecibels };

    /// Fills the array with what `point` makes of the response at each frequency.
    void Sweep(int id, const std::function<double(std::complex<double>)>& point);

private:
    bool CanRelink(int in) const override { return false; }
};

/// The ratio of powers.
class CInstBiquadFreq : public CInstBiquadResponse {
    using CInstBiquadResponse::CInstBiquadResponse;
    void Compute(int id) override;
};

/// In radians, and by a convention of its own: pi / 2 less the lag.
class CInstBiquadPhase : public CInstBiquadResponse {
    using CInstBiquadResponse::CInstBiquadResponse;
    void Compute(int id) override;
};
