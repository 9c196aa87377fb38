#include "code/classes.h"

#include "code/code_edit.h"

std::span<const ClassEntry> GetCodeClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstCodeEdit),
    };
    // clang-format on
    return kClasses;
}
