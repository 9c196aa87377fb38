#pragma once

#include "platform/widgets/text_look.h"

#include <memory>
#include <string>

class Window;

/// A window of its own that shows a text in Markdown. A link to "#A heading" leads to that heading.
class HandbookWindow {
public:
    /// It stays above its owner, which must outlive it, and opens in the corner farthest from the menus.
    HandbookWindow(Window& owner, const TextLook& look, const std::string& markdown);
    ~HandbookWindow();

    /// With this heading at the top.
    void ShowFrom(const std::string& heading);

private:
    class Browser;
    std::unique_ptr<Browser> m_browser;
};
