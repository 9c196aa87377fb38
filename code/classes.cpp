#include "code/classes.h"

std::span<const ClassEntry> GetCodeClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
    };
    // clang-format on
    return kClasses;
}
