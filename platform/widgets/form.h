#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

class Window;

/// A modal dialog with one row for each question, like those of dialogs.h. Each row shows the variable that it is
/// given, and writes the user's answer there.
struct Form {
    struct Text {
        std::string& text;
        int longest = 255;
    };
    /// With a button to browse for it.
    struct Folder {
        std::string& path;
    };
    struct Tick {
        bool& isOn;
    };
    struct Choice {
        int& index;
        std::vector<std::string> names;
    };
    /// Its lines are asked for again whenever a Folder changes. A double click accepts the form.
    struct List {
        std::string& line;
        std::function<std::vector<std::string>()> getLines;
    };
    struct Row {
        std::string label;
        std::variant<Text, Folder, Tick, Choice, List> field;
    };

    std::string title;
    std::vector<Row> rows;
    std::string accept = "OK";
    std::vector<std::string> remarks = {}; ///< below the rows; empty ones are left out

    /// False when it was cancelled; the variables may have changed all the same.
    bool Run(Window* parent) const;
};
