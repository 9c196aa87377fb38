#include "model/references/pointers.h"

#include "model/module/module.h"
#include "platform/text/encoding.h"

CInstCustom* CInstChild::R2L_GetInstCustom(int, int)
{
    enum Input { kModule, kLabel };

    const CInstCustom* module = In(kModule).GetInstCustom(NewTriggerId());
    if (!module)
        return nullptr;
    const std::string label = In(kLabel).GetString(NewTriggerId());
    for (const auto& child : module->Insts())
        if (child->AsModule() && ReadAlike(child->GetLabel(), label))
            return child->AsModule();
    return nullptr;
}
