#include "components/gui/classes.h"

#include "components/gui/controls/adsr_control.h"
#include "components/gui/controls/drop_list.h"
#include "components/gui/controls/placeholders.h"
#include "components/gui/controls/slider.h"
#include "components/gui/controls/text_controls.h"
#include "components/gui/dialogs/choosers.h"
#include "components/gui/dialogs/custom_dialogs.h"
#include "components/gui/displays/analyser.h"
#include "components/gui/displays/poly_display.h"
#include "components/gui/displays/signal_displays.h"
#include "components/gui/drawing/gradients.h"
#include "components/gui/drawing/graphs.h"
#include "components/gui/drawing/modifiers.h"
#include "components/gui/drawing/shapes.h"
#include "components/gui/drawing/styles.h"
#include "components/gui/drawing/transforms.h"
#include "components/gui/edits/boolean_edit.h"
#include "components/gui/edits/colour_swatch.h"
#include "components/gui/edits/colour_switch.h"
#include "components/gui/edits/index_selector.h"
#include "components/gui/edits/number_edits.h"
#include "components/gui/edits/string_edit.h"
#include "components/gui/edits/text_boxes.h"
#include "components/gui/events/after_load.h"
#include "components/gui/events/key_state.h"
#include "components/gui/events/keys.h"
#include "components/gui/events/timers.h"
#include "components/gui/mouse/areas.h"
#include "components/gui/mouse/capture.h"
#include "components/gui/mouse/drag_accumulators.h"
#include "components/gui/mouse/drag_positions.h"
#include "components/gui/mouse/positions.h"
#include "components/gui/mouse/show_cursor.h"
#include "components/gui/pictures/arrays.h"
#include "components/gui/pictures/colour_matrices.h"
#include "components/gui/pictures/drawing.h"
#include "components/gui/pictures/files.h"
#include "components/gui/pictures/making.h"
#include "components/gui/pictures/pixels.h"
#include "components/gui/views/areas.h"
#include "components/gui/views/full_screen.h"
#include "components/gui/views/redraw.h"

std::span<const ClassEntry> GetGuiClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        // Edits
        CLASS(CInstEditString),
        CLASS(CInstEditInt),
        CLASS(CInstEditFloat),
        CLASS(CInstEditBool),
        CLASS(CInstMultiLineEdit),
        CLASS(CInstEditML),
        CLASS(CInstIndexSelector),
        CLASS(CInstColour),
        CLASS(CInstLSwitchColour),
        // Controls and dialogs
        CLASS(CInstGuiEdit),
        CLASS(CInstGuiPopupList),
        CLASS(CInstGuiDropList),
        CLASS(CInstGuiSlider),
        CLASS(CInstGuiADSR2),
        CLASS(CInstMHelp),
        CLASS(CInstGTest),
        CLASS(CInstColourDialog),
        CLASS(CInstFileDialog),
        CLASS(CInstCustomDlg),
        CLASS(CInstDHtmlDialog),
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
        CLASS(CInstIsKeyPressed),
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
        CLASS(CInstDrawClip),
        CLASS(CInstDrawGraphDots),
        CLASS(CInstDrawGraphLines),
        CLASS(CInstDrawGraphLinesCL),
        CLASS(CInstDrawPALines),
        // Pictures
        CLASS(CInstBitmapFile),
        CLASS(CInstBitmapLoad),
        CLASS(CInstBitmapSave),
        CLASS(CInstBitmapResize),
        CLASS(CInstBitmapSH),
        CLASS(CInstBitmapCreate),
        CLASS(CInstBitmapToView),
        CLASS(CInstBitmapArray),
        CLASS(CInstBitmapArray2),
        CLASS(CInstBitmapGetAt),
        CLASS(CInstBitmapSize),
        CLASS(CInstGetPixel),
        CLASS(CInstSetPixel),
        CLASS(CInstBitmapToARGB),
        CLASS(CInstARGBtoBitmap),
        CLASS(CInstDrawBitmap),
        CLASS(CInstDrawBitmapRC),
        CLASS(CInstDrawBitmapArea),
        CLASS(CInstColourMatrix),
        CLASS(CInstColourMatrixSet),
        // Displays
        CLASS(CInstRunOnce),
        CLASS(CInstDispWave),
        CLASS(CInstDispFFT),
        CLASS(CInstDispFFTLog2),
        CLASS(CInstDispEnvelope),
        CLASS(CInstPolyDisplay),
        // Views
        CLASS(CInstViewArea),
        CLASS(CInstViewSize),
        CLASS(CInstAreaToFloat),
        CLASS(CInstAreaAdd),
        CLASS(CInstGridToPixel),
        CLASS(CInstGridToPixelArea),
        CLASS(CInstPixelToGrid),
        CLASS(CInstPixelToGridArea),
        CLASS(CInstFullScreen),
        CLASS(CInstDrawInvalidate),
        CLASS(CInstDrawInvalidateArea),
        CLASS(CInstRedrawLimiter),
        CLASS(CInstSuspendRedraws),
        // The mouse
        CLASS(CInstDrawMArea),
        CLASS(CInstMouseOver),
        CLASS(CInstMouseMoveBlocker),
        CLASS(CInstMouseCapture),
        CLASS(CInstMouseLDown),
        CLASS(CInstMouseLUp),
        CLASS(CInstMouseLDoubleClick),
        CLASS(CInstMouseRDown),
        CLASS(CInstMouseRUp),
        CLASS(CInstMouseRDoubleClick),
        CLASS(CInstMouseMove),
        CLASS(CInstMouseDrag),
        CLASS(CInstMouseDragAbs),
        CLASS(CInstMouseDragAcuX),
        CLASS(CInstMouseDragAcuY),
        CLASS(CInstMouseDragAcuXY),
        CLASS(CInstShowCursor),
        // Time and keys
        CLASS(CInstCustomTimer),
        CLASS(CInstTicker100),
        CLASS(CInstTicker40),
        CLASS(CInstWTimer),
        CLASS(CInstAfterLoad),
        CLASS(CInstKeyDown),
        CLASS(CInstKeyUp),
    };
    // clang-format on
    return kClasses;
}
