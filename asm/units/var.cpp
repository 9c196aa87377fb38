/*
 * Writes the starting values of variables into a data block and describes them as text.
 * InitialiseLane works out where a lane begins and leaves the writing to the WriteInitialValue of
 * the variable's type: one number for a scalar, a column of elements for an array. GetString joins
 * the name, the DescribeValue of the type and the list of references.
 */
#include "asm/units/var.h"

#include "platform/random.h"
#include "platform/text/text.h"

#include <chrono>
#include <cstring>

namespace {

/// Lanes that start within the same millisecond get the same noise.
uint32_t SeedFromTimeOfDay()
{
    using namespace std::chrono;
    // At 12 minutes and 34.567 seconds past the hour the seed is 34567 + 1200000 = 1234567. It
    // repeats every hour.
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch());
    const auto minute = duration_cast<minutes>(now % hours(1));
    return static_cast<uint32_t>((now % minutes(1)).count() + 100'000 * minute.count());
}

} // namespace

void CVar::InitialiseLane(void* dataBlock, int lane) const
{
    // Lane 3 starts 24 bytes into a double, but 12 into the other kinds.
    const int laneBytes = GetKind() == VarKind::Double ? sizeof(double) : kLaneBytes;
    if (IsPlaced())
        WriteInitialValue(static_cast<uint8_t*>(dataBlock) + m_dataOffset + lane * laneBytes);
}

std::string CVar::GetString() const
{
    std::string text = Describe() + "\r\n";
    if (m_references.empty())
        return text;
    text += "  ";
    for (const VarReference& reference : m_references)
        text += Format("%d.%d,", reference.stage, reference.offset);
    return text + "\r\n";
}

template <class T, VarKind kind>
void ScalarVar<T, kind>::WriteInitialValue(void* destination) const
{
    std::memcpy(destination, &m_value, sizeof m_value);
}

template <class T, VarKind kind>
std::string ScalarVar<T, kind>::DescribeValue() const
{
    if constexpr (kind == VarKind::Int)
        return Format("=%d", m_value);
    else
        return Format("=%f", m_value);
}

// The header only declares the two members defined above, so other files can link to them just for
// the types instantiated here.
template class ScalarVar<float, VarKind::Float>;
template class ScalarVar<int32_t, VarKind::Int>;
template class ScalarVar<double, VarKind::Double>;

void CVarFloatArray::WriteInitialValue(void* destination) const
{
    // The destination already includes the lane, so a step of four floats, 16 bytes, reaches the
    // same lane of the next element.
    const auto fillWith = [this, lane = static_cast<float*>(destination)](auto next) {
        for (int i = 0; i < m_count; ++i)
            lane[i * kLaneCount] = next();
    };
    switch (m_fill.mode) {
    case ArrayFill::Mode::Zero: return fillWith([] { return 0.0f; });
    case ArrayFill::Mode::Value: return fillWith([this] { return m_fill.value; });
    case ArrayFill::Mode::Random:
        return fillWith([this, random = Random(SeedFromTimeOfDay())]() mutable {
            return static_cast<float>(random.Next()) / Random::kLargest * (m_fill.maximum - m_fill.minimum) +
                   m_fill.minimum;
        });
    }
}

std::string CVarFloatArray::DescribeValue() const
{
    switch (m_fill.mode) {
    case ArrayFill::Mode::Value: return Format("[%d]=%f", m_count, m_fill.value);
    case ArrayFill::Mode::Random: return Format("[%d]=rand(%f,%f)", m_count, m_fill.minimum, m_fill.maximum);
    case ArrayFill::Mode::Zero: break;
    }
    return Format("[%d]=Zero", m_count);
}
