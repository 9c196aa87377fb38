#include "platform/messages.h"

#include "platform/application.h"
#include "platform/text/qt_text.h"
#include "platform/threads/ui_thread.h"
#include "platform/widgets/qt/keep_above.h"

#include <QApplication>
#include <QMessageBox>

#include <cstdio>
#include <mutex>
#include <utility>

namespace {

std::recursive_mutex redirectLock;
std::function<void(const std::string&)> redirect;

/// The program's own window. None is active while the user is in another program, just after a dialog, or in a studio.
QWidget* FindOwner()
{
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto own = std::ranges::find_if(windows, [](const QWidget* window) {
        return window->isVisible() && window->windowType() == Qt::Window && window->testAttribute(Qt::WA_QuitOnClose);
    });
    return own != windows.end() ? *own : nullptr;
}

/// A fault that repeats with every event must not bury the screen in boxes.
bool RaiseOpenBox(const QWidget* owner, const QString& text)
{
    for (QWidget* const window : QApplication::topLevelWidgets()) {
        const auto* box = qobject_cast<const QMessageBox*>(window);
        if (box && box->isVisible() && !box->isMinimized() && box->parentWidget() == owner && box->text() == text) {
            if (QApplication::applicationState() == Qt::ApplicationActive) // else it would cover another program
                window->raise();
            return true;
        }
    }
    return false;
}

void OpenBox(const QString& text, const QString& caption)
{
    QWidget* const owner = FindOwner();
    if (RaiseOpenBox(owner, text))
        return;
    auto* box = new QMessageBox(QMessageBox::Warning, caption, text, QMessageBox::Ok, owner);
    box->setTextFormat(Qt::PlainText);
    box->setAttribute(Qt::WA_DeleteOnClose);
    // A modal dialog blocks all windows but those that are modal, too. Without one the user must be able to go on, for
    // instance to unlink a component whose fault repeats.
    box->setModal(QApplication::applicationState() == Qt::ApplicationActive && QApplication::activeModalWidget());
    // Else the next space that is typed would press the button, and a note that is held would end.
    box->setAttribute(Qt::WA_ShowWithoutActivating, owner && !box->isModal());
    if (owner)
        KeepAbove(*box, *owner);
    box->show();
}

} // namespace

void ShowMessage(const std::string& text, const std::string& caption)
{
    const std::scoped_lock lock(redirectLock);
    if (redirect)
        redirect(text);
    else if (Application::HasDisplay())
        PostToUiThread([=] { OpenBox(ToQString(text), ToQString(caption)); });
    else
        std::fprintf(stderr, "%s\n", ToUtf8(text).c_str());
}

MessageRedirect::MessageRedirect(std::function<void(const std::string&)> receive)
{
    const std::scoped_lock lock(redirectLock);
    m_previous = std::exchange(redirect, std::move(receive));
}

MessageRedirect::~MessageRedirect()
{
    const std::scoped_lock lock(redirectLock);
    redirect = std::move(m_previous);
}

std::string CollectMessages(const std::function<void()>& work)
{
    std::string messages;
    const MessageRedirect collecting(
        [&](const std::string& text) { messages += (messages.empty() ? "" : "\n") + text; });
    work();
    return messages;
}
