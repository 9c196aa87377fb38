#include "platform/widgets/html_window.h"

#include "platform/text/qt_text.h"

#include <QDesktopServices>
#include <QTextBrowser>

class HtmlWindow::Browser : public QTextBrowser {
public:
    Browser()
    {
        setWindowTitle("Velomander");
        setAttribute(Qt::WA_QuitOnClose, false);
        setStyleSheet("QTextBrowser { color: black; background: white }"); // what pages are written for
        resize(560, 420);
        setOpenLinks(false);
        connect(this, &QTextBrowser::anchorClicked, [this](const QUrl& link) {
            if (link.scheme() == "http" || link.scheme() == "https")
                QDesktopServices::openUrl(link);
            else if (link.hasFragment())
                scrollToAnchor(link.fragment());
        });
    }

private:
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

HtmlWindow::HtmlWindow() : m_browser(std::make_unique<Browser>()) {}

HtmlWindow::~HtmlWindow() = default;

void HtmlWindow::Show(const std::string& html)
{
    m_browser->setHtml(ToQString(html));
    m_browser->show();
}
