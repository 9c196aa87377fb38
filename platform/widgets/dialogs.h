/// Modal dialogs. The event loop turns while one is open, so timers tick and anything may be deleted before it returns.
/// Without a display they are cancelled at once. The parent may be null.
#pragma once

#include "platform/drawing/colour.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class Window;

struct FileChoice {
    enum Purpose { Open, Save, Folder };

    Purpose purpose = Open;
    std::string title;
    std::string filter; ///< "Sounds|*.wav;*.aif|All files|*.*||"
    std::string folder;
    std::string name;
    std::string extension; ///< for a name that is typed without one of the filter's
};

/// The full path. Saving asks before a file is replaced.
std::optional<std::string> ChooseFile(Window* parent, const FileChoice& choice);

/// The answer is opaque.
std::optional<Colour> ChooseColour(Window* parent, Colour start);

struct Question {
    enum Icon { None, Information, Query, Warning, Stop };

    std::string text;
    std::vector<std::string> answers = {"OK"}; ///< Enter gives the first, Esc the last.
    Icon icon = Query;
    std::string caption = "Velomander";
};

/// The index of the answer.
int Ask(Window* parent, const Question& question);

/// Shows a window of our own until the user closes it; no other takes input meanwhile.
void RunModal(Window* parent, Window& window);

/// As if the user had cancelled each that is open.
void CancelDialogs();

/// A bar with a Cancel button, for as long as it lives. It shows only once the work has proved to be long.
class ProgressDialog {
public:
    ProgressDialog(Window* parent, const std::string& text);
    ~ProgressDialog();

    void SetText(const std::string& text);
    /// Turns the event loop while the bar shows. False once the user has cancelled.
    bool Step(int done, int total);

private:
    struct Bar;
    std::unique_ptr<Bar> m_bar;
};
