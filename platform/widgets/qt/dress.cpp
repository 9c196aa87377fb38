#include "platform/widgets/qt/dress.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/drawing/qt/typefaces.h"

void Dress(QWidget& widget, const TextLook& look)
{
    constexpr float kSmallest = 4, kLargest = 1000;
    QFont font = LayoutFont(look.font);
    font.setPixelSize(std::lround(look.font.size >= kSmallest ? std::min(look.font.size, kLargest) : kSmallest));
    font.setUnderline(look.font.style & Font::kUnderline);
    font.setStrikeOut(look.font.style & Font::kStrikeOut);

    // By name, so that the widget's own context menu keeps the application's look.
    widget.setObjectName("dressed");
    widget.setStyleSheet(
        QString("#dressed { color: %1; background: %2; border: none; border-radius: 0; padding: 0; "
                "selection-color: black; selection-background-color: #ffcf7a }"
                "#dressed::item { padding: 0; border-radius: 0 }"
                "#dressed::item:selected { color: black; background: #ffcf7a }"
                "#dressed QScrollBar { width: 6px; background: %2 }"
                "#dressed QScrollBar::handle { background: grey; border-radius: 3px; min-height: 12px }"
                "#dressed QScrollBar::add-page, #dressed QScrollBar::sub-page { background: none }"
                "#dressed QScrollBar::add-line, #dressed QScrollBar::sub-line { height: 0 }")
            .arg(ToQt(look.text).name(), ToQt(look.background).name()));
    widget.setFont(font);
}
