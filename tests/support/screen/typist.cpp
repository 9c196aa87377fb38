#include "support/screen/typist.h"

#include "platform/threads/ui_thread.h"
#include "platform/window/window.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMimeData>
#include <QWidget>

#include <map>

void Type(Window& window, std::string_view keys)
{
    static const std::map<char, Qt::Key> kSpecial = {{'\n', Qt::Key_Return},          {'\t', Qt::Key_Tab},
                                                     {'\b', Qt::Key_Backspace},       {*kEscapeKey, Qt::Key_Escape},
                                                     {*kDownKey, Qt::Key_Down},       {*kRightKey, Qt::Key_Right},
                                                     {*kBackTabKey, Qt::Key_Backtab}, {*kPasteKey, Qt::Key_Paste}};
    QApplication::clipboard()->setMimeData(new QMimeData);

    for (const char character : keys) {
        const bool isSpecial = kSpecial.contains(character);
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent key(type, isSpecial ? kSpecial.at(character) : std::toupper(character), Qt::NoModifier,
                          isSpecial ? QString() : QString(QChar(character)));
            QWidget* popup = QApplication::activePopupWidget();
            QApplication::sendEvent(popup ? popup : window.GetSurface().window()->focusWidget(), &key);
        }
        RunPendingUiWork();
    }
}
