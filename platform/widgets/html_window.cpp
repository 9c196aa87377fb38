#include "platform/widgets/html_window.h"

#include "platform/text/qt_text.h"
#include "platform/widgets/qt/page_browser.h"

HtmlWindow::HtmlWindow() : m_browser(std::make_unique<PageBrowser>())
{
    m_browser->setStyleSheet("QTextBrowser { color: black; background: white }"); // what pages are written for
    m_browser->resize(560, 420);
}

HtmlWindow::~HtmlWindow() = default;

void HtmlWindow::Show(const std::string& html)
{
    m_browser->setHtml(ToQString(html));
    m_browser->show();
}
