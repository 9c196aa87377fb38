#include "platform/widgets/in_place_editor.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/scope.h"
#include "platform/text/qt_text.h"
#include "platform/widgets/qt/dress.h"
#include "platform/widgets/qt/text_view.h"
#include "platform/window/qt/keys.h"
#include "platform/window/window.h"

#include <QApplication>
#include <QLineEdit>
#include <QPointer>
#include <QScrollBar>
#include <QValidator>

#include <climits>

namespace {

WeakRef<InPlaceEditor::Session> openSession;

/// Pasted text may end with line breaks, which a line doesn't show.
class WithoutBreaksAtEnd : public QValidator {
public:
    using QValidator::QValidator;

    State validate(QString& text, int&) const override
    {
        while (text.endsWith('\n') || text.endsWith('\r'))
            text.chop(1);
        return Acceptable;
    }
};

/// Not Ctrl or Shift alone, which only begin one.
bool IsShortcut(const QKeyEvent& key)
{
    const bool isCharacter = key.key() < Qt::Key_Escape;
    return (isCharacter && key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) ||
           (key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F35);
}

} // namespace

/// An edit from its opening to its end. It belongs to its widget, and watches all the application's events meanwhile.
class InPlaceEditor::Session : public QObject, public Watchable {
public:
    Session(QWidget& widget, TextEdit edit, std::function<void(const std::string&)> setText)
        : QObject(&widget), m_widget(widget), m_edit(std::move(edit)), m_setText(std::move(setText))
    {
        EndInPlaceEdit();
        openSession = this;
        Dress(widget, m_edit.look);
        widget.setAttribute(Qt::WA_NoMousePropagation);
        widget.setGeometry(ToQt(m_edit.area));
        widget.show();
        SetText(m_edit.text);
        widget.setFocus();
        qApp->installEventFilter(this);
    }

    bool IsListening() const { return m_isOpen && !m_isSettingText; }

    void SetText(const std::string& text)
    {
        const ScopedValue setting(m_isSettingText, true);
        m_setText(text);
    }

    void ReportChange(const std::string& text)
    {
        if (IsListening() && m_edit.changed)
            Outlive([&] { m_edit.changed(text); });
    }

    void End(EditEnd how)
    {
        if (!m_isSaving && Close() && m_edit.ended)
            m_edit.ended(how);
    }

    /// False when it was closed before.
    bool Close()
    {
        if (!std::exchange(m_isOpen, false))
            return false;
        qApp->removeEventFilter(this);
        if (m_widget.window()->focusWidget() == &m_widget)
            m_widget.parentWidget()->setFocus();
        m_widget.hide();
        if (m_isInKey)
            m_widget.setParent(nullptr);
        else
            m_widget.deleteLater();
        return true;
    }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (m_isSaving)
            return false;
        switch (event->type()) {
        case QEvent::KeyPress:
            if (receiver == &m_widget)
                return EndsWith(static_cast<QKeyEvent&>(*event));
            return receiver == m_widget.parent() && !LeavesTo(static_cast<QKeyEvent&>(*event));
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            if (receiver->isWidgetType() && !IsOwn(receiver))
                End(EditEnd::Elsewhere);
            break;
        case QEvent::FocusOut:
            if (receiver == &m_widget && static_cast<QFocusEvent*>(event)->reason() != Qt::PopupFocusReason)
                End(EditEnd::Elsewhere);
            break;
        case QEvent::Resize:
            if (receiver == m_widget.parent())
                End(EditEnd::Elsewhere);
            break;
        default: break;
        }
        return false;
    }

    bool EndsWith(const QKeyEvent& key)
    {
        const bool isSingleLine = qobject_cast<QLineEdit*>(&m_widget);
        switch (key.key()) {
        case Qt::Key_Escape: End(isSingleLine ? EditEnd::Cancelled : EditEnd::Elsewhere); break;
        case Qt::Key_Tab: End(EditEnd::Next); break;
        case Qt::Key_Backtab: End(EditEnd::Previous); break;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (isSingleLine)
                End(EditEnd::Entered);
            break;
        }
        return !m_isOpen;
    }

    /// A key that the widget had no use for goes on to the window, where a letter would play.
    bool LeavesTo(QKeyEvent& key)
    {
        if (key.key() == Qt::Key_S && key.modifiers() & Qt::ControlModifier)
            return Save(key), false;
        if (key.key() == Qt::Key_Y && key.modifiers() == Qt::ControlModifier) // the toolkit knows it elsewhere only
            QMetaObject::invokeMethod(&m_widget, "redo");
        else if (IsShortcut(key))
            End(EditEnd::Elsewhere);
        else if (m_edit.unused)
            m_edit.unused(ToKeyPress(key));
        return !m_isOpen;
    }

    /// Nothing that the window does with the key closes the editor, not even a dialog.
    void Save(QKeyEvent& key)
    {
        const ScopedValue saving(m_isSaving, true);
        Outlive([&, window = QPointer(m_widget.parent())] {
            if (m_edit.ended)
                m_edit.ended(EditEnd::Saved);
            QCoreApplication::sendEvent(window, &key);
            // The key's own release comes to the editor.
            QKeyEvent release(QEvent::KeyRelease, key.key(), key.modifiers(), key.nativeScanCode(), 0, 0);
            if (window)
                QCoreApplication::sendEvent(window, &release);
        });
    }

    /// For what is done in the middle of a key, and may open a dialog: neither the dialog's event loop nor a window
    /// that closes meanwhile takes the widget away.
    void Outlive(const std::function<void()>& work)
    {
        const bool wasInKey = std::exchange(m_isInKey, true);
        work();
        m_isInKey = wasInKey;
        if (!m_isOpen && !wasInKey)
            m_widget.deleteLater();
    }

    /// Its scroll bar and its context menu count too.
    bool IsOwn(const QObject* object) const { return object && (object == &m_widget || IsOwn(object->parent())); }

    QWidget& m_widget;
    TextEdit m_edit;
    std::function<void(const std::string&)> m_setText;
    bool m_isOpen = true;
    bool m_isSettingText = false;
    bool m_isInKey = false;
    bool m_isSaving = false;
};

InPlaceEditor::InPlaceEditor(Session& session) : m_session(&session) {}

InPlaceEditor::~InPlaceEditor()
{
    if (Session* session = m_session.Get())
        session->Close();
}

void InPlaceEditor::End()
{
    if (Session* session = m_session.Get())
        session->End(EditEnd::Elsewhere);
}

void InPlaceEditor::SetText(const std::string& text)
{
    if (Session* session = m_session.Get())
        session->SetText(text);
}

std::unique_ptr<InPlaceEditor> OpenEditBox(TextEdit edit)
{
    auto* line = new QLineEdit(&edit.window.GetSurface());
    line->setFrame(false);
    line->setMaxLength(INT_MAX);
    line->setValidator(new WithoutBreaksAtEnd(line));
    auto* session = new InPlaceEditor::Session(*line, std::move(edit),
                                               [line](const std::string& text) { line->setText(ToQString(text)); });
    line->selectAll();
    QObject::connect(line, &QLineEdit::textEdited, session,
                     [session](const QString& text) { session->ReportChange(FromQString(text)); });
    return std::make_unique<InPlaceEditor>(*session);
}

std::unique_ptr<InPlaceEditor> OpenTextEditor(TextEdit edit, TextPage page)
{
    auto* view = new TextView(&edit.window.GetSurface(), std::move(page.colouring));
    auto* session =
        new InPlaceEditor::Session(*view, std::move(edit), [view](const std::string& text) { view->SetText(text); });

    QScrollBar* bar = view->verticalScrollBar();
    bar->setValue(page.firstLine);
    const QPoint caret = page.caret ? view->viewport()->mapFrom(view->parentWidget(), ToQt(*page.caret)) : QPoint();
    view->setTextCursor(view->cursorForPosition(caret));

    QObject::connect(view, &QPlainTextEdit::textChanged, session, [view, session] {
        if (!session->IsListening() || view->IsColouring())
            return;
        view->Recolour();
        session->ReportChange(view->GetText());
    });
    QObject::connect(bar, &QScrollBar::valueChanged, session, [session, scrolled = std::move(page.scrolled)](int line) {
        if (session->IsListening() && scrolled)
            scrolled(line);
    });
    return std::make_unique<InPlaceEditor>(*session);
}

void EndInPlaceEdit()
{
    if (auto* session = openSession.Get())
        session->End(EditEnd::Elsewhere);
}
