#include "platform/window/qt/menu_bar.h"

#include "platform/text/qt_text.h"
#include "platform/window/qt/menu_items.h"

namespace {

constexpr int kStatusMargin = 10;
constexpr int kStatusWidth = 90;

/// Dark, so that the eye goes to the instrument below. Alt by itself doesn't enter the menus: it lies next to keys that
/// play, and a slip of the thumb would silence them all.
constexpr const char* kStyle = R"(
    QMenuBar { background: #16181c; color: #c9cdd4; padding: 2px; menubar-altkey-navigation: 0 }
    QMenuBar::item { padding: 4px 9px; border-radius: 4px }
    QMenu { background: #22252b; color: #e4e7ec; border: 1px solid #3a3f48; padding: 4px }
    QMenu::item { padding: 5px 20px 5px 8px; border-radius: 4px }
    QMenu::item:disabled, QLabel { color: #7b818c }
    QMenu::indicator { width: 8px; height: 8px; margin-left: 8px; border: 1px solid #7b818c; border-radius: 3px }
    QMenu::indicator:checked { background: #ffb02e; border-color: #ffb02e }
    QMenu::separator { height: 1px; background: #3a3f48; margin: 4px }
    QMenuBar::item:selected, QMenu::item:selected:enabled { background: #3a3f48 }
)";

} // namespace

MenuBar::MenuBar(QWidget* parent) : QMenuBar(parent), m_status(this)
{
    setNativeMenuBar(false);
    setStyleSheet(kStyle);
    m_status.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_status.setAttribute(Qt::WA_TransparentForMouseEvents);
}

void MenuBar::SetMenus(std::vector<Menu> menus)
{
    for (QAction* title : actions())
        title->menu()->deleteLater();
    clear();

    for (Menu& menu : menus) {
        QMenu* popup = addMenu(ToQString(menu.title));
        connect(popup, &QMenu::aboutToShow, [popup, items = std::move(menu.items)] {
            popup->clear();
            qDeleteAll(popup->findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
            AddItems(*popup, items());
        });
    }
}

void MenuBar::resizeEvent(QResizeEvent* event)
{
    QMenuBar::resizeEvent(event);
    const int menusEnd = sizeHint().width();
    m_status.setGeometry(menusEnd, 0, width() - menusEnd - kStatusMargin, height());
    m_status.setVisible(m_status.width() >= kStatusWidth);
}

void MenuBar::SetStatus(const std::string& text)
{
    m_status.setText(ToQString(text));
}
