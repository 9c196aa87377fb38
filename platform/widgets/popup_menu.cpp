#include "platform/widgets/popup_menu.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/window/qt/menu_items.h"
#include "platform/window/window.h"

#include <QEvent>
#include <QProxyStyle>
#include <QScreen>

namespace {

/// The toolkit starts a column only where the screen ends, less a margin that the style names. So this style names the
/// margin that leaves room for the rows wanted, and gives the menu the place and the size that it would have without
/// one.
///
/// Columns beyond the side of the screen can't be reached. So they get more rows where there are too many, and a menu
/// that fills the screen scrolls.
class MenuStyle : public QProxyStyle {
public:
    MenuStyle(QMenu& menu, MenuLayout layout, QPoint at) : m_menu(menu), m_scrolls(layout.scrolls), m_at(at)
    {
        setParent(&menu);
        const QList<QAction*> items = menu.actions();
        QSize row(1, 1); // dividing lines are lower, and those at the ends are hidden
        for (QAction* item : items)
            row = row.expandedTo(menu.actionGeometry(item).size());
        const int columns = std::max(Screen().width() / row.width(), 1);
        const int rows = std::max<int>(layout.rowsPerColumn, (items.size() + columns - 1) / columns);
        const int column = menu.actionGeometry(items.front()).top() + rows * row.height() + row.height() / 2;
        if (column > Screen().height()) {
            m_scrolls = true;
        } else if (layout.rowsPerColumn > 0 && rows < items.size()) {
            m_margin = (Screen().height() - column) / 2;
            menu.installEventFilter(this);
        }
        menu.setStyle(this);
    }

private:
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        return metric == PM_MenuDesktopFrameWidth ? m_margin : QProxyStyle::pixelMetric(metric, option, widget);
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* data) const override
    {
        return hint == SH_Menu_Scrollable ? m_scrolls : QProxyStyle::styleHint(hint, option, widget, data);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::Show)
            return false;
        QPoint at = m_at;
        if (const auto* outer = qobject_cast<QMenu*>(m_menu.parent()))
            at = outer->mapToGlobal(outer->actionGeometry(m_menu.menuAction()).topRight());
        m_menu.resize(m_menu.sizeHint());
        m_menu.move(std::max(std::min(at.x(), Screen().right() - m_menu.width()), Screen().left()),
                    std::max(std::min(at.y(), Screen().bottom() - m_menu.height()), Screen().top()));
        return false;
    }

    QRect Screen() const { return m_menu.screen()->geometry(); }

    QMenu& m_menu;
    bool m_scrolls;
    QPoint m_at;
    int m_margin = 0;
};

} // namespace

void ShowPopupMenu(Window& window, Point at, std::vector<MenuItem> items, MenuLayout layout)
{
    if (items.empty())
        return;
    auto* menu = new QMenu(&window.GetSurface());
    menu->setAttribute(Qt::WA_DeleteOnClose);
    AddItems(*menu, std::move(items));

    const QPoint onScreen = ToQt(window.ToScreen(at));
    for (QMenu* each : menu->findChildren<QMenu*>() + QList{menu})
        new MenuStyle(*each, layout, onScreen);
    menu->popup(onScreen);
}
