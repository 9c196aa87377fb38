#pragma once

#include "model/editing/typing.h"

class Graphics;

/// Several lines of text in a component's body: drawn there, and edited in place. Either way the same lines show.
/// The text is the owner's, and fields are in grid squares from its position.
class TextPane {
public:
    struct Listener {
        std::function<void(const std::string& text)> changed;
        std::function<void()> ended = {};
    };

    explicit TextPane(CInst& owner, Colouring colouring = {});

    void Draw(Graphics& graphics, float zoom, PointF at, const RectF& field, const std::string& text);
    void ScrollToTop() { m_firstLine = 0; }

    /// `caret` is the pixel that was clicked.
    void Open(const RectF& field, const std::string& text, std::optional<Point> caret, Listener listener);
    Typing& Editor() { return m_typing; }

private:
    CInst& m_owner;
    Colouring m_colouring;
    ColouredText m_drawn; ///< kept, since colouring reads the whole text
    int m_firstLine = 0;
    Typing m_typing{m_owner};
};
