#include "app/handbook.h"

#include "platform/text/text.h"

#include <regex>

extern "C" const char readme_page[], readme_page_end[], code_page[], code_page_end[];

std::string GetHandbook()
{
    const std::string readme(readme_page, readme_page_end), code(code_page, code_page_end);
    // What comes before and after is for people who build the program.
    const size_t start = readme.find("## A first patch"), end = readme.find("## Speed");
    const std::string guide = ReplaceAll(readme.substr(start, end - start), "(docs/code.md)", "(<#Writing code>)");
    // Files of the source are named, and not linked.
    return std::regex_replace(guide + code, std::regex(R"(\[([^\]]*)\]\([^<)]*\))"), "$1");
}
