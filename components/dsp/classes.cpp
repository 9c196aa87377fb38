#include "components/dsp/classes.h"

std::span<const ClassEntry> GetDspClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
    };
    // clang-format on
    return kClasses;
}
