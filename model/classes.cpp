#include "model/factory.h"
#include "model/module/module.h"
#include "model/module/ports.h"

std::span<const ClassEntry> GetModelClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstCustom),
        CLASS(CInstAllIn),
        CLASS(CInstAllOut),
    };
    // clang-format on
    return kClasses;
}
