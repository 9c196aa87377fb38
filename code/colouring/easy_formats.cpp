/// Colours the DSP code language.

#include "code/colouring/painter.h"

using namespace grammar;

std::vector<CFormat> FormatEasyCode(std::string_view text)
{
    Painter painter(text);
    const auto magenta = painter.Brush(CodeColour::Magenta);
    const auto blue = painter.Brush(CodeColour::Blue);
    const auto green = painter.Brush(CodeColour::Green);
    const auto darkOlive = painter.Brush(CodeColour::DarkOlive);

    Names names;
    int depth = 0;
    Rule sum;
    const auto expression = Nested(sum, depth);

    // clang-format off
    const Rule real      = darkOlive(Real());
    const Rule integer   = darkOlive(Integer());
    const Rule declared  = blue(names);
    const Rule newName   = blue(Identifier()[names.Adder()]);

    const Rule type      = str_p("streamin")  | "polyin"  | "monoin"  | "polyboolin"  | "streamboolin"
                         | "streamout"        | "polyout" | "monoout" | "polyboolout" | "streamboolout";
    const Rule connector = magenta(type) >> newName >> magenta(';');
    const Rule value     = magenta('=') >> real;
    const Rule random    = magenta('=') >> green("rand") >> magenta('(') >> real >> magenta(',') >> real >> magenta(')');
    const Rule item      = (newName >> value)
                         | (newName >> magenta('[') >> integer >> magenta(']') >> !(random | value))
                         | newName;
    const Rule variables = green("float") >> item >> *(magenta(',') >> item) >> magenta(';');

    const Rule brackets  = magenta('(') >> expression >> magenta(')');
    const Rule index     = magenta('[') >> expression >> magenta(']');
    const Rule function  = (green(str_p("log10") | "rndint" | "sin1" | "cos1" | "tan1") >> brackets)
                         | (green("int") >> '(' >> expression >> ')')
                         | (green(str_p("max") | "min")
                            >> magenta('(') >> expression >> magenta(',') >> expression >> magenta(')'));
    const Rule factor    = function | real | (declared >> index) | declared | brackets;
    const Rule term      = factor >> *((magenta(ch_p('%') | '*' | '/' | '&' | '|' | '<') >> factor)
                                     | (magenta("<=") >> factor)
                                     | (magenta('>') >> factor)
                                     | (magenta(str_p(">=") | "==" | "!=") >> factor));
    sum                  = term >> *(magenta(ch_p('+') | '-') >> term);

    const Rule assigned  = magenta('=') >> expression >> magenta(';');
    const Rule statement = (declared >> assigned) | (declared >> index >> assigned);
    const Rule repeat    = green(str_p("hop") | "loop") >> magenta('(') >> integer >> magenta(')')
                        >> magenta('{') >> *statement >> magenta('}');
    const Rule stage     = green("stage") >> magenta('(') >> darkOlive(range_p('0', '3')) >> magenta(')')
                        >> magenta('{') >> *(statement | repeat) >> magenta('}');
    // clang-format on

    Read(text, Rule(*(variables | connector) >> *(stage | statement | repeat)));
    return painter.TakeSpans();
}
