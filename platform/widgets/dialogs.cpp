#include "platform/widgets/dialogs.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/qt_text.h"
#include "platform/text/text.h"
#include "platform/widgets/qt/owned_dialog.h"

#include <QApplication>
#include <QColorDialog>
#include <QEvent>
#include <QEventLoop>
#include <QFileDialog>
#include <QHeaderView>
#include <QLibraryInfo>
#include <QMessageBox>
#include <QProgressDialog>
#include <QPushButton>
#include <QTreeView>
#include <QVersionNumber>
#include <QWindow>

namespace {

constexpr int kMillisecondsBeforeProgress = 500;

QStringList ToNameFilters(const std::string& filter)
{
    QStringList filters;
    const QStringList fields = ToQString(filter).split('|');
    for (int i = 0; i + 1 < fields.size() && !fields[i + 1].isEmpty(); i += 2) {
        // Where these patterns come from, "*.*" is every file, and case doesn't count.
        QStringList patterns;
        for (const QString& pattern : fields[i + 1].split(';', Qt::SkipEmptyParts))
            patterns << (pattern.trimmed() == "*.*" ? "*" : pattern.trimmed());
        filters << fields[i].section('(', 0, 0).trimmed() + " (" + patterns.join(' ') + ")";
    }
    return filters;
}

/// Qt takes what follows any dot for an ending, and so gives none to "Lesson 1.2".
std::string WithEnding(const std::string& path, const std::string& extension, const std::string& filter)
{
    std::vector<std::string> endings{"." + extension};
    for (const std::string& pattern : SplitString(ReplaceAll(filter, "|", ";"), ";"))
        if (pattern.starts_with("*."))
            endings.push_back(pattern.substr(1));
    const auto isItsEnd = [&](const std::string& ending) { return ToLower(path).ends_with(ToLower(ending)); };
    return extension.empty() || std::ranges::any_of(endings, isItsEnd) ? path : path + endings.front();
}

QMessageBox::Icon ToQt(Question::Icon icon)
{
    constexpr QMessageBox::Icon kIcons[] = {QMessageBox::NoIcon, QMessageBox::Information, QMessageBox::Question,
                                            QMessageBox::Warning, QMessageBox::Critical};
    return kIcons[icon];
}

/// Turns until the widget is hidden.
class ModalLoop : public QEventLoop {
public:
    explicit ModalLoop(QWidget& widget) { widget.installEventFilter(this); }

private:
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Hide && !event->spontaneous()) // a window that is minimised is still open
            quit();
        return false;
    }
};

} // namespace

std::optional<std::string> ChooseFile(Window* parent, const FileChoice& choice)
{
    const Owned<QFileDialog> dialog(parent);
    dialog->setWindowTitle(ToQString(choice.title));
    dialog->setAcceptMode(choice.purpose == FileChoice::Save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog->setFileMode(choice.purpose == FileChoice::Folder ? QFileDialog::Directory
                        : choice.purpose == FileChoice::Open ? QFileDialog::ExistingFile
                                                             : QFileDialog::AnyFile);
    dialog->setOption(QFileDialog::ShowDirsOnly, choice.purpose == FileChoice::Folder);
    if (const QStringList filters = ToNameFilters(choice.filter); !filters.isEmpty())
        dialog->setNameFilters(filters);
    dialog->setDefaultSuffix(ToQString(choice.extension));
    if (!choice.folder.empty())
        dialog->setDirectory(ToQString(NativePath(choice.folder)));
    dialog->selectFile(ToQString(NativePath(choice.name)));
    if (const auto* files = dialog->findChild<QTreeView*>()) { // none in a desktop's own dialog
        files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        files->header()->setSectionResizeMode(0, QHeaderView::Stretch); // the names, of which one may be very long
    }

    dialog->setOption(QFileDialog::DontConfirmOverwrite); // a desktop's own dialog would ask before the ending is added
    while (dialog && dialog.IsAccepted() && !dialog->selectedFiles().isEmpty()) {
        std::string path = FromQString(dialog->selectedFiles().front());
        if (choice.purpose != FileChoice::Save)
            return path;
        if (!dialog->selectedNameFilter().endsWith("(*)")) // "All files"
            path = WithEnding(path, FromQString(dialog->defaultSuffix()), choice.filter);
        if (!FileExists(path) || Ask(parent, {path + " exists already.", {"Replace", "Cancel"}}) == 0)
            return path;
    }
    return std::nullopt;
}

std::optional<Colour> ChooseColour(Window* parent, Colour start)
{
    const Owned<QColorDialog> dialog(parent);
    dialog->setCurrentColor(ToQt(start.WithAlpha(0xFF)));
    // There, all of the screen is black to X11. A later toolkit asks the desktop for the colour.
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY") && QLibraryInfo::version() < QVersionNumber(6, 5))
        for (QPushButton* button : dialog->findChildren<QPushButton*>())
            button->setHidden(button->text() == "&Pick Screen Color");
    return dialog.IsAccepted() ? std::optional(Colour{dialog->selectedColor().rgb()}) : std::nullopt;
}

int Ask(Window* parent, const Question& question)
{
    const int last = std::ssize(question.answers) - 1;
    if (!Application::HasDisplay())
        return last;

    const Owned<QMessageBox> box(parent);
    box->setWindowTitle(ToQString(question.caption));
    box->setIcon(ToQt(question.icon));
    box->setTextFormat(Qt::PlainText);
    box->setText(ToQString(question.text));
    QList<QPushButton*> buttons;
    for (const std::string& answer : question.answers) // one role for all keeps them in their order
        buttons << box->addButton(ToQString(answer), QMessageBox::ActionRole);
    box->setDefaultButton(buttons.front());
    box->setEscapeButton(buttons.back());

    box->exec();
    const int answer = box ? buttons.indexOf(box->clickedButton()) : -1;
    return answer >= 0 ? answer : last;
}

void RunModal(Window* parent, Window& window)
{
    if (!Application::HasDisplay())
        return;
    QWidget& frame = *window.GetSurface().window();
    frame.setWindowFlag(Qt::Dialog);
    frame.setWindowModality(Qt::ApplicationModal);
    frame.setAttribute(Qt::WA_QuitOnClose, false);
    if (const QWidget* owner = parent ? parent->GetSurface().window() : nullptr) {
        const QPoint corner = owner->geometry().center() - frame.rect().center();
        frame.move(std::max(corner.x(), owner->x()), std::max(corner.y(), owner->y()));
        KeepAbove(frame, *owner);
    }
    ModalLoop loop(frame);
    window.Show();
    loop.exec(QEventLoop::DialogExec);
}

void CancelDialogs()
{
    for (QWidget* innermost; (innermost = QApplication::activeModalWidget()) && innermost->close();)
        ;
}

struct ProgressDialog::Bar : Owned<QProgressDialog> {
    using Owned::Owned;
};

ProgressDialog::ProgressDialog(Window* parent, const std::string& text) : m_bar(std::make_unique<Bar>(parent))
{
    QProgressDialog& bar = **m_bar;
    bar.setWindowTitle("Velomander");
    bar.setWindowModality(Qt::ApplicationModal);
    bar.setMinimumDuration(kMillisecondsBeforeProgress);
    bar.setAutoReset(false);
    bar.setValue(0);
    SetText(text);
}

ProgressDialog::~ProgressDialog() = default;

void ProgressDialog::SetText(const std::string& text)
{
    if (*m_bar)
        (*m_bar)->setLabelText(ToQString(text));
}

bool ProgressDialog::Step(int done, int total)
{
    const Bar& bar = *m_bar;
    if (bar && !bar->wasCanceled() && Application::HasDisplay()) { // or it would open again
        bar->setMaximum(total);
        bar->setValue(done);
    }
    return bar && !bar->wasCanceled();
}
