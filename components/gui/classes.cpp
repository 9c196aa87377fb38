#include "components/gui/classes.h"

std::span<const ClassEntry> GetGuiClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
    };
    // clang-format on
    return kClasses;
}
