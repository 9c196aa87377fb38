#include "components/gui/classes.h"

#include "components/gui/drawing/gradients.h"
#include "components/gui/drawing/modifiers.h"
#include "components/gui/drawing/shapes.h"
#include "components/gui/drawing/styles.h"
#include "components/gui/drawing/transforms.h"

std::span<const ClassEntry> GetGuiClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        // Drawing
        CLASS(CInstDrawLine),
        CLASS(CInstDrawRect),
        CLASS(CInstDrawRRect),
        CLASS(CInstDrawEllipse),
        CLASS(CInstDrawArc),
        CLASS(CInstDrawFRect),
        CLASS(CInstDrawFRRect),
        CLASS(CInstDrawFEllipse),
        CLASS(CInstDrawText),
        CLASS(CInstFillLinearGradRect),
        CLASS(CInstFillRadialGradRect),
        CLASS(CInstPen),
        CLASS(CInstFont),
        CLASS(CInstSystemFonts),
        CLASS(CInstStringFormat),
        CLASS(CInstIntToColour),
        CLASS(CInstColourToInt),
        CLASS(CInstFloatToArea),
        CLASS(CInstDrawTranslate),
        CLASS(CInstDrawRotate),
        CLASS(CInstDrawScale),
        CLASS(CInstSmooth),
        CLASS(CInstDrawLoop),
        CLASS(CInstDrawCustom),
    };
    // clang-format on
    return kClasses;
}
