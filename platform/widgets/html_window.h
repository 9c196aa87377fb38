#pragma once

#include <memory>
#include <string>

class Window;

/// A window of its own that shows a page of HTML. Pages come from schematics, so it runs no script and loads nothing,
/// from the network or from the disk; a link to the web opens in the user's browser when it is clicked.
class HtmlWindow {
public:
    /// It stays above its owner, which must outlive it, and opens in the corner farthest from the menus.
    explicit HtmlWindow(Window* owner = nullptr);
    ~HtmlWindow();

    void Show(const std::string& html);

private:
    class Browser;
    std::unique_ptr<Browser> m_browser;
};
