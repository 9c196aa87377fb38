/*
 * Lists the model's component classes, from modules and ports to panel, reference and wireless
 * components, in one constant table and returns a view of it. The table is static because the span
 * owns nothing: it would dangle if the table ended with the call.
 */
#include "model/factory.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/panel/child_guis.h"
#include "model/panel/module_gui.h"
#include "model/references/pointers.h"
#include "model/references/reference.h"
#include "model/wireless/wireless_in.h"
#include "model/wireless/wireless_out.h"

std::span<const ClassEntry> GetModelClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstCustom),
        CLASS(CInstAllIn),
        CLASS(CInstAllOut),
        CLASS(CInstChild),
        CLASS(CInstPointer),
        CLASS(CInstReference),
        CLASS(CInstWirelessIn),
        CLASS(CInstWirelessOut),
        CLASS(CInstGuiObject),
        CLASS(CInstModStart),
        CLASS(CInstModStartProps),
        CLASS(CInstViewChildren),
        CLASS(CInstViewInParent),
    };
    // clang-format on
    return kClasses;
}
