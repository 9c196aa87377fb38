#include "support/screen/typist.h"

#include "platform/threads/ui_thread.h"
#include "platform/window/window.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMimeData>
#include <QWidget>

#include <map>

void Type(Window& window, std::string_view keys, std::string_view clipboard)
{
    static const std::map<char, QKeyCombination> kSpecial = {
        {'\n', Qt::Key_Return},           {'\t', Qt::Key_Tab},
        {'\b', Qt::Key_Backspace},        {*kEscapeKey, Qt::Key_Escape},
        {*kDownKey, Qt::Key_Down},        {*kRightKey, Qt::Key_Right},
        {*kBackTabKey, Qt::Key_Backtab},  {*kPasteKey, Qt::CTRL | Qt::Key_V},
        {*kSaveKey, Qt::CTRL | Qt::Key_S}};
    auto* content = new QMimeData;
    if (!clipboard.empty())
        content->setText(QString::fromUtf8(clipboard));
    QApplication::clipboard()->setMimeData(content);

    for (const char character : keys) {
        const bool isSpecial = kSpecial.contains(character);
        const QKeyCombination pressed = isSpecial ? kSpecial.at(character) : Qt::Key(std::toupper(character));
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent key(type, pressed.key(), pressed.keyboardModifiers(),
                          isSpecial ? QString() : QString(QChar(character)));
            QWidget* popup = QApplication::activePopupWidget();
            QApplication::sendEvent(popup ? popup : window.GetSurface().window()->focusWidget(), &key);
        }
        RunPendingUiWork();
    }
}
