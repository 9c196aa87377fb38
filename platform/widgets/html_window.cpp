#include "platform/widgets/html_window.h"

#include "platform/text/qt_text.h"
#include "platform/window/window.h"

#include <QDesktopServices>
#include <QKeyEvent>
#include <QTextBrowser>

namespace {

constexpr QSize kLargest{560, 420};

} // namespace

class HtmlWindow::Browser : public QTextBrowser {
public:
    explicit Browser(QWidget* owner) : QTextBrowser(owner)
    {
        setWindowFlag(owner ? Qt::Dialog : Qt::Window);
        setWindowTitle("Velomander");
        setAttribute(Qt::WA_QuitOnClose, false);
        setStyleSheet("QTextBrowser { color: black; background: white }"); // what pages are written for
        resize(kLargest);
        setOpenLinks(false);
        connect(this, &QTextBrowser::anchorClicked, [this](const QUrl& link) {
            if (link.scheme() == "http" || link.scheme() == "https")
                QDesktopServices::openUrl(link);
            else if (link.hasFragment())
                scrollToAnchor(link.fragment());
        });
    }

private:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Escape)
            close();
        else
            QTextBrowser::keyPressEvent(event);
    }

    /// Told nothing at all, the document would go and read the file by itself.
    QVariant loadResource(int type, const QUrl&) override
    {
        if (type != QTextDocument::ImageResource)
            return QByteArray(" ");
        QPixmap blank(1, 1);
        blank.fill(Qt::transparent);
        return blank;
    }
};

HtmlWindow::HtmlWindow(Window* owner)
    : m_browser(std::make_unique<Browser>(owner ? owner->GetSurface().window() : nullptr))
{
}

HtmlWindow::~HtmlWindow() = default;

void HtmlWindow::Show(const std::string& html)
{
    m_browser->setHtml(ToQString(html));
    if (const QWidget* owner = m_browser->parentWidget(); owner && !m_browser->isVisible()) {
        constexpr int kFrame = 24;
        m_browser->document()->setTextWidth(kLargest.width());
        const int page = m_browser->document()->size().height() + kFrame;
        m_browser->resize(kLargest.width(), std::min(page, kLargest.height())); // for it covers the owner
        m_browser->move(owner->geometry().bottomRight() - m_browser->rect().bottomRight() - QPoint(24, 48));
    }
    m_browser->show();
}
