#pragma once

#include <QTextBrowser>

/// Shows a page that may come from anywhere, so it runs no script and loads nothing, from the network or from the disk.
/// A link to the web opens in the user's browser when it is clicked. Esc closes the window.
class PageBrowser : public QTextBrowser {
public:
    explicit PageBrowser(QWidget* owner = nullptr);

protected:
    /// A place on the page.
    virtual void GoTo(const QString& place) { scrollToAnchor(place); }

private:
    void keyPressEvent(QKeyEvent* event) override;
    QVariant loadResource(int type, const QUrl& name) override;
};
