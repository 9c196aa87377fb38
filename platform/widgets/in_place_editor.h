#pragma once

#include "platform/drawing/geometry.h"
#include "platform/weak_ref.h"
#include "platform/widgets/coloured_text.h"
#include "platform/widgets/text_look.h"
#include "platform/window/input.h"

#include <memory>
#include <optional>

class Window;

/// How the user has ended an edit. Tab asks for the next box, Shift+Tab for the one before. After a save the editor is
/// still there, for another edit.
enum class EditEnd { Elsewhere, Entered, Cancelled, Next, Previous, Saved };

/// What is edited, where, and what is called with the result. Either call may destroy the editor.
struct TextEdit {
    Window& window;
    Rect area;
    TextLook look;
    std::string text;
    std::function<void(const std::string& text)> changed = {}; ///< by the user; the lines of a page end in CR LF
    std::function<void(EditEnd)> ended = {};                   ///< when the editor has left the screen, and at saves
    std::function<void(const KeyEvent&)> unused = {};          ///< a key that does nothing to the text
};

/// What only an editor of several lines has.
struct TextPage {
    Colouring colouring;
    int firstLine = 0;
    std::optional<Point> caret; ///< a point of the window
    std::function<void(int firstLine)> scrolled = {};
};

/// A widget that lies over a part of a window's picture while its text is edited. No key reaches the window meanwhile.
///
/// It ends with Esc, Tab, Enter in a single line, the loss of the keyboard, a press outside it, the opening of another,
/// and a shortcut that isn't its own, which then goes to the window. So does Ctrl+S, but after it typing goes on. Esc
/// cancels a single line; what was typed into several is worth more than that. One that is destroyed before that says
/// nothing.
class InPlaceEditor {
public:
    class Session;

    explicit InPlaceEditor(Session& session);
    ~InPlaceEditor();

    void End();
    /// No notice follows.
    void SetText(const std::string& text);

private:
    WeakRef<Session> m_session; ///< The window may go first, and take it along.
};

/// One line, all of it selected.
std::unique_ptr<InPlaceEditor> OpenEditBox(TextEdit edit);
std::unique_ptr<InPlaceEditor> OpenTextEditor(TextEdit edit, TextPage page);

/// Ends the one that is open, if any: before anything moves or replaces what lies under it.
void EndInPlaceEdit();
