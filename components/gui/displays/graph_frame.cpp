#include "components/gui/displays/graph_frame.h"

#include <cmath>
#include <xmmintrin.h>

namespace {

/// The lowest and the highest, four at a time; NaN if a value isn't finite.
std::pair<float, float> Extremes(std::span<const float> values)
{
    __m128 low = _mm_set1_ps(values.front()), high = low, spoilt = _mm_setzero_ps();
    const auto take = [&](__m128 four) {
        low = _mm_min_ps(low, four);
        high = _mm_max_ps(high, four);
        spoilt = _mm_or_ps(spoilt, _mm_sub_ps(four, four));
    };
    for (; values.size() >= 4; values = values.subspan(4))
        take(_mm_loadu_ps(values.data()));
    for (const float value : values)
        take(_mm_set1_ps(value));

    if (_mm_movemask_ps(_mm_cmpunord_ps(spoilt, spoilt)) != 0)
        return {NAN, NAN};
    return {std::min({low[0], low[1], low[2], low[3]}), std::max({high[0], high[1], high[2], high[3]})};
}

} // namespace

double GraphFrame::Across(double share) const
{
    return logX ? 1 + std::log2(share) / kOctaves : share;
}

float GraphFrame::YOf(float value) const
{
    constexpr float kFarOutside = 1000; // one wild value must not make the whole curve too large to draw
    value = std::isfinite(value) ? std::clamp(value, -kFarOutside, kFarOutside) : NAN;
    return box.y + box.height * (centred ? (1 - value) / 2 : 1 - value);
}

std::vector<PointF> GraphFrame::VisiblePoints(std::span<const float> values, float scale) const
{
    if (values.empty())
        return {};
    const size_t last = values.size() - 1;
    const double columns = std::max(1.0f, std::abs(box.width * scale));
    const auto acrossAt = [&](size_t index) { return Across(static_cast<double>(index) / last); };
    const auto pointAt = [&](size_t index, float value) {
        return PointF{static_cast<float>(box.x + box.width * acrossAt(index)), YOf(value)};
    };
    const auto endOfColumn = [&](size_t index) -> size_t {
        const double edge = (std::floor(acrossAt(index) * columns) + 1) / columns;
        const double end = std::ceil(last * (logX ? std::exp2((edge - 1) * kOctaves) : edge));
        return end > index ? std::min<double>(end, values.size()) : index + 1;
    };

    std::vector<PointF> points{{box.x, YOf(values.front())}};
    for (size_t begin = 1, end; begin < values.size(); begin = end) {
        end = endOfColumn(begin);
        auto [earlier, later] = Extremes(values.subspan(begin, end - begin));
        if (values[begin] > values[end - 1])
            std::swap(earlier, later);
        points.push_back(pointAt(begin, earlier));
        if (end - begin > 1)
            points.push_back(pointAt(end - 1, later));
    }
    return points;
}
