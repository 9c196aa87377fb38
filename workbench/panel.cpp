#include "command.h"

#include "app/player/exe_doc.h"
#include "app/player/exe_view.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

/// The value of an option such as "--drag 10,20,10,70"; no points when the option isn't there.
std::vector<Point> TakePoints(Arguments& arguments, const std::string& name, size_t count)
{
    const std::optional<std::string> text = arguments.Option(name);
    if (!text)
        return {};
    const std::vector<std::string> words = SplitString(*text, ",");
    if (words.size() != 2 * count || !std::ranges::all_of(words, [](auto& word) { return ParseInt(word).has_value(); }))
        throw UsageError(Format("%s needs %zu whole numbers, not %s", name.c_str(), 2 * count, text->c_str()));

    std::vector<Point> points;
    for (size_t index = 0; index < words.size(); index += 2)
        points.push_back({LeadingInt(words[index]), LeadingInt(words[index + 1])});
    return points;
}

/// Presses the left button on the first point, and lets go of it on the last.
void Stroke(WindowContent& window, std::span<const Point> points)
{
    if (points.empty())
        return;
    window.OnMouse({MouseAction::Move, points.front()});
    window.OnMouse({MouseAction::LeftDown, points.front()});
    for (const Point point : points.subspan(1))
        window.OnMouse({MouseAction::Move, point});
    window.OnMouse({MouseAction::LeftUp, points.back()});
}

void Run(Arguments& arguments)
{
    const double zoom = arguments.NumberOption("--zoom").value_or(kNaturalZoom);
    const std::vector<Point> click = TakePoints(arguments, "--click", 1);
    const std::vector<Point> drag = TakePoints(arguments, "--drag", 2);
    const std::string target = arguments.RequiredOption("-o");
    const std::string path = arguments.Operand();
    arguments.End();
    if (zoom < 1)
        throw UsageError("--zoom is in pixels a grid square, and at least 1");

    CEXEDoc document({ReadFile(path), path});
    CEXEView view(document);
    view.SetZoom(zoom);
    view.Load();

    view.GetWindow().GetPicture(); // as in the window, the mouse changes only what the panel asks to have redrawn
    Stroke(view, click);
    Stroke(view, drag);
    WriteFile(target, view.GetWindow().GetPicture().EncodePng());
}

const Command command("panel", "FILE.vlm [--zoom Z] [--click X,Y] [--drag X,Y,X2,Y2] -o OUT.png",
                      "draws a file's front panel, after a click and a drag in the picture's pixels; 8 is 100 %", Run);

} // namespace
