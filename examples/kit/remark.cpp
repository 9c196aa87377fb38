#include "remark.h"

#include "platform/text/lines.h"
#include "platform/text/text.h"

#include <cstring>

void Remark(const Recipe& module, const char* text, Point at, int width)
{
    constexpr float kLetterWidth = 1.17f, kLineHeight = 2;
    constexpr int kFrame = 5;
    width = std::min<int>(width, std::strlen(text) * kLetterWidth + kFrame + 1);

    // A text box breaks no lines by itself.
    std::string lines;
    int count = 0;
    for (const std::string& paragraph : SplitLines(text)) {
        std::string line;
        for (std::string_view rest = paragraph; !rest.empty();) {
            const std::string_view word = rest.substr(0, std::min(rest.find(' '), rest.size() - 1) + 1);
            if ((line.size() + word.size()) * kLetterWidth > width - kFrame + 1)
                lines += std::exchange(line, {}) + "\r\n", ++count;
            line += word;
            rest.remove_prefix(word.size());
        }
        lines += line + "\r\n", ++count;
    }
    const auto box = module.Add(Kind::TextBox, at).Holding(std::string(TrimRight(lines)));
    box.Sized({width, int(count * kLineHeight + 3)});
    if (module->GetParent())
        box >> module.Add(Kind::TooltipHelp, at + Point{width + 3, 0});
}
