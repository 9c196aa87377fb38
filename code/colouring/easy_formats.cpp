/// Colours the DSP code language.

#include "code/colouring/painter.h"
#include "code/dsp/dsp_grammar.h"

using namespace grammar;

std::vector<CFormat> FormatEasyCode(std::string_view text)
{
    Painter painter(text);
    const auto magenta = painter.Brush(CodeColour::Magenta);
    const auto blue = painter.Brush(CodeColour::Blue);
    const auto green = painter.Brush(CodeColour::Green);
    const auto darkOlive = painter.Brush(CodeColour::DarkOlive);

    const DspWords words;
    Names names;
    int depth = 0;
    Rule sum;
    const auto expression = Nested(sum, depth);

    // clang-format off
    const Rule real      = darkOlive(Real());
    const Rule integer   = darkOlive(Integer());
    const Rule declared  = blue(names);
    const Rule newName   = blue(Identifier()[names.Adder()]);

    const Rule connector = magenta(words.connectorType) >> newName >> magenta(';');
    const Rule value     = magenta('=') >> real;
    const Rule random    = magenta('=') >> green("rand") >> magenta('(') >> real >> magenta(',') >> real >> magenta(')');
    const Rule item      = (newName >> value)
                         | (newName >> magenta('[') >> integer >> magenta(']') >> !(random | value))
                         | newName;
    const Rule variables = green("float") >> item >> *(magenta(',') >> item) >> magenta(';');

    const Rule brackets  = magenta('(') >> expression >> magenta(')');
    const Rule index     = magenta('[') >> expression >> magenta(']');
    const Rule function  = (green(words.unaryFunction - "int") >> brackets)
                         | (green("int") >> '(' >> expression >> ')')
                         | (green(words.binaryFunction)
                            >> magenta('(') >> expression >> magenta(',') >> expression >> magenta(')'));
    const Rule factor    = function | real | (declared >> !index) | brackets;
    const Rule term      = factor >> *(magenta(words.productOperator) >> factor);
    sum                  = term >> *(magenta(ch_p('+') | '-') >> term);

    const Rule statement = declared >> !index >> magenta('=') >> expression >> magenta(';');
    const Rule repeat    = green(str_p("hop") | "loop") >> magenta('(') >> integer >> magenta(')')
                        >> magenta('{') >> *statement >> magenta('}');
    const Rule stage     = green("stage") >> magenta('(') >> darkOlive(range_p('0', '3')) >> magenta(')')
                        >> magenta('{') >> *(statement | repeat) >> magenta('}');
    // clang-format on

    Read(text, Rule(*(variables | connector) >> *(stage | statement | repeat)));
    return painter.TakeSpans();
}
