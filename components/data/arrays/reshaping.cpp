#include "components/data/arrays/reshaping.h"

namespace {

/// The array's value at a position between its entries.
float Interpolate(const FloatArray& array, double position, const Resampling& how)
{
    const int64_t size = array.size(), whole = position;
    const float t = position - whole;
    const auto at = [&](int64_t index) -> double {
        return array[how.loops ? (index + size) % size : std::clamp<int64_t>(index, 0, size - 1)];
    };

    if (how.interpolation == Resampling::kNearest)
        return at(position + 0.5);
    const double y0 = at(whole), y1 = at(whole + 1);
    if (how.interpolation == Resampling::kLinear)
        return y0 + (y1 - y0) * t;

    // The Catmull-Rom spline.
    const double before = at(whole - 1), y2 = at(whole + 2);
    const float c1 = 0.5 * (y1 - before);
    const float c2 = 2 * y1 + before - 0.5 * (5 * y0 + y2);
    const float c3 = 0.5 * (y2 + 3 * (y0 - y1) - before);
    return y0 + t * (c1 + t * (c2 + double{t} * c3));
}

} // namespace

Resampling CInstFloatArrayResample::Read(Resampling settings, int id, int in)
{
    if (in == kSize)
        if (const int size = In(kSize).GetInt(id); size <= kLongestArray)
            settings.size = std::max(size, 0);
    settings.interpolation = std::clamp<int>(In(kInterpolation).GetInt(id), Resampling::kNearest, Resampling::kCubic);
    settings.loops = In(kSmooth).GetBoolean(id);
    return settings;
}

std::optional<FloatArray> CInstFloatArrayResample::Reshape(const FloatArray& array, const Resampling& settings)
{
    FloatArray result;
    if (settings.size == 0 || !TryToResize(result, settings.size))
        return std::nullopt;
    if (array.empty())
        return result;

    const double steps = settings.size - !settings.loops;
    const float ratio = steps > 0 ? (array.size() - !settings.loops) / steps : 0;
    for (int index = 0; index < settings.size; ++index)
        result[index] = Interpolate(array, index * double{ratio}, settings);
    return result;
}

ArraySection CInstFloatArraySection::Read(ArraySection section, int id, int in)
{
    if (in == kCount)
        section.count = std::max(In(kCount).GetInt(id), 1);
    if (in == kFirst)
        if (const int first = In(kFirst).GetInt(id); first >= 0)
            section.first = first;
    return section;
}

std::optional<FloatArray> CInstFloatArraySection::Reshape(const FloatArray& array, const ArraySection& section)
{
    if (!HasIndex(array, section.first))
        return std::nullopt;
    const auto first = array.begin() + section.first;
    return FloatArray(first, first + std::min<ptrdiff_t>(section.count, array.end() - first));
}

void CInstFloatArrayShift::Compute(int id)
{
    const FloatArray& array = Pull<const FloatArray&>(In(kArray), id);
    const int64_t shift = In(kShift).GetInt(id), size = array.size();
    FloatArray shifted(size);
    if (size > 0)
        std::ranges::rotate_copy(array, array.end() - (shift % size + size) % size, shifted.begin());
    m_value = std::move(shifted);
}

void CInstFloatArrayShift::L2R_Trigger(int id, int in)
{
    if (in != kDoIt)
        return;
    Recompute(id);
    Out(0).SendTrigger(id);
}
