/// What the compiler checks in kinds.def.

#include "catalogue/kind_table.h"

#include <algorithm>

namespace {

// Zero and the two file-only kinds are marked as taken first, so a row numbered 0, 542 or 543
// fails just as a duplicate does.
constexpr bool NumbersAreUniqueAndInRange()
{
    std::array<bool, kKindSlotCount> taken{};
    for (const Kind reserved : {Kind{}, Kind::OldModule, Kind::LockedModule})
        taken[static_cast<size_t>(reserved)] = true;
    for (const KindRow& row : kKindTable) {
        const auto number = static_cast<size_t>(row.kind);
        // The range test has to come first, as it guards the index into `taken`.
        if (number >= taken.size() || taken[number])
            return false;
        taken[number] = true;
    }
    return true;
}

constexpr bool TagsExist(const KindRow& row)
{
    // The constructor of `CSymbol` dereferences this result without a test, so an unknown word has
    // to stop the build here.
    return row.Tags().has_value();
}

constexpr bool TypesExist(const KindRow& row)
{
    const auto hasType = [](const Pin& pin) { return pin.type != ConnectorType::None; };
    return std::ranges::all_of(row.Inputs(), hasType) && std::ranges::all_of(row.Outputs(), hasType);
}

constexpr bool BoxHasRoomForItsPins(const KindRow& row)
{
    const bool overflowsOnPurpose = row.kind == Kind::Reference || row.kind == Kind::IndexSelector;
    if (row.body.form != Body::Form::Box || overflowsOnPurpose)
        return true;
    // Each side counts by itself: three rows hold three inputs and three outputs, but not four
    // inputs.
    return std::ssize(row.Inputs()) <= row.body.rows && std::ssize(row.Outputs()) <= row.body.rows;
}

constexpr bool BoxHasRoomForItsLabels(const KindRow& row)
{
    // A colon sets off a label, so a single one on either side demands a label width.
    return row.pins.find(':') == row.pins.npos || row.body.labelWidth > 0;
}

static_assert(NumbersAreUniqueAndInRange());
static_assert(std::ranges::all_of(kKindTable, TagsExist));
static_assert(std::ranges::all_of(kKindTable, TypesExist));
static_assert(std::ranges::all_of(kKindTable, BoxHasRoomForItsPins));
static_assert(std::ranges::all_of(kKindTable, BoxHasRoomForItsLabels));

} // namespace
