#include "model/factory.h"
#include "model/module/module.h"
#include "model/module/ports.h"

std::span<const ClassEntry> GetModelClasses()
{
    static constexpr ClassEntry kClasses[] = {
        CLASS(CInstCustom),
        CLASS(CInstAllIn),
        CLASS(CInstAllOut),
    };
    return kClasses;
}
