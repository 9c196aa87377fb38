#include "platform/widgets/qt/text_view.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/scope.h"
#include "platform/text/qt_text.h"

#include <QMimeData>
#include <QScrollBar>
#include <QTextBlock>

using namespace std::chrono_literals;

namespace {

/// A colouring reads the whole text. For a longer one than this it waits for a pause, so that keys show at once.
constexpr int kLongText = 20'000;
constexpr auto kPause = 100ms;

QList<QTextLayout::FormatRange> ToFormats(const std::vector<ColouredText::Run>& runs)
{
    QList<QTextLayout::FormatRange> formats;
    for (int column = 0; const auto& [text, colour] : runs) {
        QTextLayout::FormatRange& range = formats.emplace_back();
        range.start = column;
        range.length = ToQString(text).size();
        range.format.setForeground(ToQt(colour));
        column += range.length;
    }
    return formats;
}

} // namespace

TextView::TextView(QWidget* parent, Colouring colouring) : QPlainTextEdit(parent), m_colouring(std::move(colouring))
{
    setFrameShape(NoFrame);
    setLineWrapMode(NoWrap);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    document()->setDocumentMargin(0);

    m_pause.setSingleShot(true);
    m_pause.callOnTimeout(this, &TextView::ColourAll);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, &TextView::ColourVisibleLines);
}

std::string TextView::GetText() const
{
    return FromQString(document()->toRawText().replace(QChar::ParagraphSeparator, QLatin1String("\r\n")));
}

void TextView::SetText(const std::string& text)
{
    const int firstLine = verticalScrollBar()->value();
    setViewportMargins(font().pixelSize() / 6, 0, 0, 0); // as much as drawn text has before it
    setTabStopDistance(ColouredText::kTabColumns * QFontMetricsF(font()).horizontalAdvance(' '));
    setPlainText(ToQString(text));
    verticalScrollBar()->setValue(firstLine);
    ColourAll();
}

void TextView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        return QPlainTextEdit::keyPressEvent(event);

    const QString line = textCursor().block().text().left(textCursor().positionInBlock());
    const auto indentEnd = std::ranges::find_if_not(line, [](QChar character) { return character.isSpace(); });
    insertPlainText('\n' + line.left(indentEnd - line.begin()));
    ensureCursorVisible();
}

void TextView::insertFromMimeData(const QMimeData* source)
{
    if (source->hasText()) // else Qt 6.4 crashes
        QPlainTextEdit::insertFromMimeData(source);
}

void TextView::Recolour()
{
    if (document()->characterCount() > kLongText)
        m_pause.start(kPause);
    else
        ColourAll();
}

void TextView::ColourAll()
{
    if (!m_colouring)
        return;
    m_pause.stop();
    m_coloured = ColouredText(GetText(), m_colouring);
    ColourVisibleLines();
}

void TextView::ColourVisibleLines()
{
    if (!m_colouring || m_pause.isActive() || m_isColouring)
        return;
    const ScopedValue colouring(m_isColouring, true);
    QTextBlock block = document()->findBlockByNumber(verticalScrollBar()->value());
    for (int left = height() / fontMetrics().height() + 1; left > 0 && block.isValid(); --left, block = block.next()) {
        if (const auto formats = ToFormats(m_coloured.GetRuns(block.blockNumber()));
            formats != block.layout()->formats()) {
            block.layout()->setFormats(formats);
            document()->markContentsDirty(block.position(), block.length());
        }
    }
}
