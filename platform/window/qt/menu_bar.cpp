#include "platform/window/qt/menu_bar.h"

#include "platform/text/qt_text.h"
#include "platform/window/qt/menu_items.h"

namespace {

constexpr int kStatusMargin = 10;
constexpr int kStatusWidth = 90;

} // namespace

MenuBar::MenuBar(QWidget* parent) : QMenuBar(parent), m_status(this)
{
    setNativeMenuBar(false);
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
    PlaceStatus();
}

void MenuBar::resizeEvent(QResizeEvent* event)
{
    QMenuBar::resizeEvent(event);
    PlaceStatus();
}

void MenuBar::PlaceStatus()
{
    const int menusEnd = sizeHint().width();
    m_status.setGeometry(menusEnd, 0, width() - menusEnd - kStatusMargin, height());
    m_status.setVisible(m_status.width() >= kStatusWidth);
}

void MenuBar::SetStatus(const std::string& text)
{
    m_status.setText(ToQString(text));
}
