#include "platform/window/qt/dark_style.h"

#include <QApplication>
#include <QPalette>

namespace {

/// Alt by itself doesn't enter the menus: it lies next to keys that play, and a slip of the thumb would silence them.
constexpr const char* kStyleSheet = R"(
    QMenuBar { background: #16181c; color: #c9cdd4; padding: 2px; menubar-altkey-navigation: 0 }
    QMenuBar::item { padding: 4px 9px; border-radius: 4px }
    QMenu { background: #22252b; color: #e4e7ec; border: 1px solid #3a3f48; padding: 4px }
    QMenu::item { padding: 5px 20px 5px 8px; border-radius: 4px }
    QMenu::item:disabled, QMenuBar QLabel { color: #7b818c }
    QMenu::icon { margin-left: 10px }
    QMenu::indicator { width: 8px; height: 8px; margin-left: 8px; border: 1px solid #7b818c; border-radius: 3px }
    QCheckBox::indicator { width: 12px; height: 12px; border: 1px solid #7b818c; border-radius: 3px }
    QMenu::indicator:checked, QCheckBox::indicator:checked { background: #ffb02e; border-color: #ffb02e }
    QMenu::separator { height: 1px; background: #3a3f48; margin: 4px }
    QDialogButtonBox { dialogbuttonbox-buttons-have-icons: 0 }
    QMenuBar::item:selected, QMenu::item:selected:enabled { background: #3a3f48 }
)";

} // namespace

void UseDarkStyle()
{
    QApplication::setStyle("Fusion");
    QPalette palette(QColor(0x343942), QColor(0x22252B));
    palette.setColor(QPalette::Base, QColor(0x16181C));
    palette.setColor(QPalette::AlternateBase, QColor(0x1E2127));
    palette.setColor(QPalette::Highlight, QColor(0xFFB02E));
    palette.setColor(QPalette::Link, QColor(0xFFB02E));
    palette.setColor(QPalette::HighlightedText, QColor(0x16181C));
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(role, QColor(0xE4E7EC));
        palette.setColor(QPalette::Disabled, role, QColor(0x7B818C));
    }
    QApplication::setPalette(palette);
    qApp->setStyleSheet(kStyleSheet);
}
