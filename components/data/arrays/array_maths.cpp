#include "components/data/arrays/array_maths.h"

#include "components/dsp/maths/fft.h"

#include <cmath>
#include <numbers>
#include <numeric>

FloatArray arrays::Sum(const FloatArray& a, const FloatArray& b)
{
    const auto [shorter, longer] = std::ranges::minmax(a, b, {}, &FloatArray::size);
    FloatArray sum = longer;
    std::ranges::transform(shorter, sum, sum.begin(), std::plus());
    return sum;
}

FloatArray arrays::Product(const FloatArray& a, const FloatArray& b)
{
    FloatArray product(std::min(a.size(), b.size()));
    std::ranges::transform(a, b, product.begin(), std::multiplies());
    return product;
}

void CInstGraphSum::Compute(int id)
{
    const FloatArray& array = Pull<const FloatArray&>(In(0), id);
    m_value = std::accumulate(array.begin(), array.end(), 0.0f);
}

void CInstGraphMax::Compute(int id)
{
    const FloatArray& array = Pull<const FloatArray&>(In(0), id);
    m_index = array.empty() ? 0 : ArrayArgMax(array);
    m_value = array.empty() ? 0 : array[m_index];
}

void CInstGraphMax::L2R_Trigger(int id, int)
{
    Recompute(id);
    TriggerOutputs(id, {kIndex, kLargest});
}

void CInstGraphSort::Compute(int id)
{
    m_value = Pull<const FloatArray&>(In(0), id);
    std::sort(m_value.begin(), std::partition(m_value.begin(), m_value.end(), [](float x) { return !std::isnan(x); }));
}

void CInstGraphLog::Compute(int id)
{
    m_value = arrays::Each(Pull<const FloatArray&>(In(0), id),
                           [](float x) { return 20.0 * std::log(x) * std::numbers::log10e_v<float>; });
}

void CInstGraphLog::L2R_Trigger(int, int)
{
    Recompute(NewTriggerId());
    Out(0).SendTrigger(NewTriggerId());
}

void CInstGraphNorm::Compute(int id)
{
    const FloatArray& array = Pull<const FloatArray&>(In(0), id);
    const double peak = array.empty() ? 0 : std::max(std::abs(ArrayMax(array)), std::abs(ArrayMin(array)));
    m_value = arrays::Each(array, [gain = peak != 0 ? 1 / peak : 0](float x) { return x * gain; });
}

void CInstGraphNorm::L2R_Trigger(int id, int)
{
    if (!m_trigger.Enter(id))
        return;
    Compute(id);
    Out(0).SendTrigger(id);
}
