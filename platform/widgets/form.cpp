#include "platform/widgets/form.h"

#include "platform/text/qt_text.h"
#include "platform/widgets/qt/owned_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

namespace {

constexpr int kLeastWidth = 420;

class FormDialog : public QDialog {
public:
    using QDialog::QDialog;

    QWidget* MakeField(const Form::Text& field)
    {
        auto* edit = new QLineEdit(ToQString(field.text));
        edit->setMaxLength(field.longest);
        connect(edit, &QLineEdit::textChanged, [field](const QString& text) { field.text = FromQString(text); });
        return edit;
    }

    QWidget* MakeField(const Form::Folder& field)
    {
        constexpr int kLongestPath = 4096;
        auto* edit = static_cast<QLineEdit*>(MakeField(Form::Text{field.path, kLongestPath}));
        auto* browse = new QPushButton("Browse...");
        browse->setAutoDefault(false);
        connect(edit, &QLineEdit::editingFinished, this, &FormDialog::FillLists);
        connect(browse, &QPushButton::clicked, [=, this] {
            if (const QString path = QFileDialog::getExistingDirectory(this, "Choose a Folder", edit->text());
                !path.isEmpty())
                edit->setText(path);
            FillLists();
        });

        auto* both = new QWidget;
        auto* row = new QHBoxLayout(both);
        row->setContentsMargins({});
        row->addWidget(edit);
        row->addWidget(browse);
        return both;
    }

    QWidget* MakeField(const Form::Tick& field)
    {
        auto* box = new QCheckBox;
        box->setChecked(field.isOn);
        connect(box, &QCheckBox::toggled, [field](bool isOn) { field.isOn = isOn; });
        return box;
    }

    QWidget* MakeField(const Form::Choice& field)
    {
        auto* box = new QComboBox;
        box->addItems(ToList(field.names));
        box->setCurrentIndex(field.index);
        connect(box, &QComboBox::currentIndexChanged, [field](int index) { field.index = index; });
        return box;
    }

    QWidget* MakeField(const Form::List& field)
    {
        auto* list = new QListWidget;
        connect(list, &QListWidget::currentTextChanged,
                [field](const QString& text) { field.line = FromQString(text); });
        connect(list, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
        m_lists.emplace_back(list, field.getLines);
        return list;
    }

    void FillLists()
    {
        for (const auto& [list, getLines] : m_lists) {
            list->clear();
            list->addItems(ToList(getLines()));
            list->setCurrentRow(0);
        }
    }

private:
    /// Enter in the field of a folder only lists what is there.
    void keyPressEvent(QKeyEvent* event) override
    {
        const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        if (isEnter && !m_lists.empty() && qobject_cast<QLineEdit*>(focusWidget()))
            m_lists.front().first->setFocus();
        else
            QDialog::keyPressEvent(event);
    }

    static QStringList ToList(const std::vector<std::string>& lines)
    {
        QStringList list;
        std::ranges::transform(lines, std::back_inserter(list), ToQString);
        return list;
    }

    std::vector<std::pair<QListWidget*, std::function<std::vector<std::string>()>>> m_lists;
};

} // namespace

bool Form::Run(Window* parent) const
{
    const Owned<FormDialog> dialog(parent);
    dialog->setWindowTitle(ToQString(title));
    dialog->setMinimumWidth(kLeastWidth);
    auto* layout = new QFormLayout(dialog);
    for (const Row& row : rows)
        layout->addRow(ToQString(row.label),
                       std::visit([&](const auto& field) { return dialog->MakeField(field); }, row.field));
    dialog->FillLists();
    for (const std::string& remark : remarks) {
        if (remark.empty())
            continue;
        auto* text = new QLabel(ToQString(remark));
        text->setWordWrap(true);
        layout->addRow(text);
    }

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Cancel, dialog); // where setDefault looks for it
    buttons->addButton(ToQString(accept), QDialogButtonBox::AcceptRole)->setDefault(true);
    QObject::connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    layout->addRow(buttons);
    return dialog.IsAccepted();
}
