#include "engine/classes.h"

std::span<const ClassEntry> GetEngineClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
    };
    // clang-format on
    return kClasses;
}
