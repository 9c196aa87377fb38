#include "platform/window/qt/menu_items.h"

#include "platform/drawing/image.h"
#include "platform/text/qt_text.h"

namespace {

/// `context` outlives the menus; once it is gone, choices are dropped.
void Fill(QMenu& menu, std::vector<MenuItem> items, const QObject* context)
{
    menu.setToolTipsVisible(true);
    for (MenuItem& item : items) {
        if (!item.submenu.empty()) {
            Fill(*menu.addMenu(ToQString(item.text)), std::move(item.submenu), context);
            continue;
        }
        QAction* action = menu.addAction(ToQString(item.text));
        action->setSeparator(item.text.empty());
        action->setEnabled(item.choose != nullptr);
        action->setCheckable(item.ticked.has_value());
        action->setChecked(item.ticked.value_or(false));
        if (!item.help.empty()) // or the toolkit would repeat the text
            action->setToolTip(ToQString(item.help));
        if (item.picture)
            action->setIcon(QPixmap::fromImage(item.picture->Native()));
        if (item.choose)
            QObject::connect(action, &QAction::triggered, context, std::move(item.choose), Qt::QueuedConnection);
    }
}

} // namespace

void AddItems(QMenu& menu, std::vector<MenuItem> items)
{
    Fill(menu, std::move(items), menu.parent());
}
