#include "components/data/classes.h"

std::span<const ClassEntry> GetDataClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
    };
    // clang-format on
    return kClasses;
}
