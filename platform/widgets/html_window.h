#pragma once

#include <memory>
#include <string>

class PageBrowser;

/// A window of its own that shows a page of HTML from a schematic. See PageBrowser for what such a page can't do.
class HtmlWindow {
public:
    HtmlWindow();
    ~HtmlWindow();

    void Show(const std::string& html);

private:
    std::unique_ptr<PageBrowser> m_browser;
};
