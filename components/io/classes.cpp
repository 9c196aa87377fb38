#include "components/io/classes.h"

std::span<const ClassEntry> GetIoClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
    };
    // clang-format on
    return kClasses;
}
