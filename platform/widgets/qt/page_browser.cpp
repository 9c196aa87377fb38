#include "platform/widgets/qt/page_browser.h"

#include <QDesktopServices>
#include <QKeyEvent>

PageBrowser::PageBrowser(QWidget* owner) : QTextBrowser(owner)
{
    setWindowFlag(owner ? Qt::Dialog : Qt::Window);
    setWindowTitle("Velomander");
    setAttribute(Qt::WA_QuitOnClose, false);
    setOpenLinks(false);
    connect(this, &QTextBrowser::anchorClicked, [this](const QUrl& link) {
        if (link.scheme() == "http" || link.scheme() == "https")
            QDesktopServices::openUrl(link);
        else if (link.hasFragment())
            GoTo(link.fragment(QUrl::FullyDecoded));
    });
}

void PageBrowser::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape)
        close();
    else
        QTextBrowser::keyPressEvent(event);
}

QVariant PageBrowser::loadResource(int type, const QUrl&)
{
    // Told nothing at all, the document would go and read the file by itself.
    if (type != QTextDocument::ImageResource)
        return QByteArray(" ");
    QPixmap blank(1, 1);
    blank.fill(Qt::transparent);
    return blank;
}
