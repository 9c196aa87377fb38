#include "platform/widgets/popup_list.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/text/qt_text.h"
#include "platform/widgets/qt/dress.h"
#include "platform/window/window.h"

#include <QKeyEvent>
#include <QListWidget>
#include <QScreen>
#include <QScrollBar>

namespace {

class ListView : public QListWidget {
public:
    ListView(QWidget& parent, PopupList list) : QListWidget(&parent), m_choose(std::move(list.choose))
    {
        setWindowFlags(Qt::Popup);
        setAttribute(Qt::WA_DeleteOnClose);
        setAttribute(Qt::WA_NoMouseReplay); // or a press on the field would close the list and open it again
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setMouseTracking(true);
        Dress(*this, list.look);
        setStyleSheet(styleSheet() + "#dressed { border: 1px solid grey }");

        const int rowHeight = std::max(list.field.height, fontMetrics().height());
        for (const std::string& text : list.items)
            (new QListWidgetItem(ToQString(text), this))->setSizeHint({0, rowHeight});

        constexpr int kBesideText = 14; // the border, the margins and the scroll bar
        const QRect room = screen()->availableGeometry();
        const int rows = std::max(std::min({list.mostRows, count(), room.height() / rowHeight}), 1);
        const QRect field = ToQt(list.field).translated(parent.mapToGlobal(QPoint()));
        QRect place(field.left(), field.bottom() + 1, std::min(field.width() + kBesideText, room.width()),
                    rows * rowHeight + 2);
        place.moveRight(std::min(place.right(), room.right()));
        if (place.bottom() > room.bottom())
            place.moveTop(std::max(field.top() - place.height(), room.top()));
        setGeometry(place);

        connect(this, &QListWidget::itemEntered, this, qOverload<QListWidgetItem*>(&QListWidget::setCurrentItem));
        connect(this, &QListWidget::itemClicked, this, &ListView::Choose);
        setCurrentRow(list.selected);
        show();
        setFocus();
        doItemsLayout();
        verticalScrollBar()->setValue(list.selected - rows / 2);
    }

private:
    void Choose()
    {
        close();
        if (const int item = currentRow(); item >= 0)
            QMetaObject::invokeMethod(parent(), std::bind(m_choose, item), Qt::QueuedConnection);
    }

    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            Choose();
        else if (event->key() == Qt::Key_Escape)
            close();
        else
            QListWidget::keyPressEvent(event);
    }

    /// Presses within go to the viewport, so this hears only of those beside the list.
    bool event(QEvent* event) override
    {
        if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick)
            return QListWidget::event(event);
        if (!rect().contains(static_cast<QMouseEvent*>(event)->pos()))
            close();
        return true;
    }

    std::function<void(int)> m_choose;
};

} // namespace

void ShowPopupList(Window& window, PopupList list)
{
    if (!list.items.empty())
        new ListView(window.GetSurface(), std::move(list));
}
