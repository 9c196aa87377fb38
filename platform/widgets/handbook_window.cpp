#include "platform/widgets/handbook_window.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/text/qt_text.h"
#include "platform/widgets/qt/dress.h"
#include "platform/widgets/qt/page_browser.h"
#include "platform/window/window.h"

#include <QAbstractTextDocumentLayout>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextTable>

class HandbookWindow::Browser : public PageBrowser {
public:
    using PageBrowser::PageBrowser;

    void GoTo(const QString& heading) override
    {
        for (QTextBlock block = document()->begin(); block.isValid(); block = block.next())
            if (block.blockFormat().headingLevel() && block.text() == heading)
                verticalScrollBar()->setValue(document()->documentLayout()->blockBoundingRect(block).top());
    }
};

HandbookWindow::HandbookWindow(Window& owner, const TextLook& look, const std::string& markdown)
    : m_browser(std::make_unique<Browser>(owner.GetSurface().window()))
{
    constexpr int kMargin = 16, kCellPadding = 4;
    Dress(*m_browser, look);
    // Markdown has its paragraphs apart by a share of the size in points, which a font with a size in pixels lacks.
    QFont font = m_browser->font();
    font.setPointSizeF(QFontInfo(font).pointSizeF());
    m_browser->setFont(font);
    m_browser->setMarkdown(ToQString(markdown));
    m_browser->document()->setDocumentMargin(kMargin);
    for (QTextBlock block = m_browser->document()->begin(); block.isValid(); block = block.next()) {
        QTextBlockFormat format = block.blockFormat();
        format.setNonBreakableLines(false); // the lines of code
        if (format.headingLevel())
            format.setTopMargin(kMargin);
        QTextCursor(block).setBlockFormat(format);
    }
    for (QTextFrame* frame : m_browser->document()->rootFrame()->childFrames())
        if (auto* table = qobject_cast<QTextTable*>(frame)) {
            QTextTableFormat format = table->format();
            format.setBorder(0);
            format.setCellPadding(kCellPadding);
            table->setFormat(format);
        }
}

HandbookWindow::~HandbookWindow() = default;

void HandbookWindow::ShowFrom(const std::string& heading)
{
    if (!m_browser->isVisible()) {
        constexpr QSize kSize{700, 520};
        constexpr QPoint kFromCorner{24, 48};
        m_browser->resize(kSize);
        m_browser->move(m_browser->parentWidget()->geometry().bottomRight() - m_browser->rect().bottomRight() -
                        kFromCorner);
        m_browser->show();
    }
    m_browser->GoTo(ToQString(heading));
}
