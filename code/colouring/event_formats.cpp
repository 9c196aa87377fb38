/// Colours the event language.

#include "code/colouring/painter.h"
#include "code/events/event_grammar.h"

using namespace grammar;

std::vector<CFormat> FormatEventCode(std::string_view text)
{
    using Rule = RuleWithoutComments;

    Painter painter(text);
    const auto magenta = painter.Brush(CodeColour::Magenta);
    const auto blue = painter.Brush(CodeColour::Blue);
    const auto green = painter.Brush(CodeColour::Green);
    const auto darkOlive = painter.Brush(CodeColour::DarkOlive);

    Names known;
    const EventExpression expression;

    // clang-format off
    const Rule newName     = blue((Identifier() - known)[known.Adder()]);
    const Rule declaration = magenta(EventInputKeyword() | EventOutputKeyword()) >> newName >> ';';

    const Rule target      = blue(LettersAndDigits()[known.Adder()]);
    const Rule assignment  = target >> '=' >> darkOlive(Real()) >> magenta(';');
    const Rule computed    = Identifier() >> magenta('=') >> expression.Start() >> magenta(';');
    const Rule trigger     = target >> '.' >> green("trigger") >> '(' >> ')' >> magenta(';');
    const Rule midi        = target >> '.' >> green("midievent")
                          >> magenta('(') >> blue(str_p("noteon") | "noteoff") >> magenta(')') >> magenta(';');
    const Rule sleep       = green("sleep") >> magenta('(') >> magenta(')') >> magenta(';');
    const Rule body        = '{' >> *(assignment | computed | trigger | midi | sleep) >> '}';

    const Rule handler     = (blue(known) >> '.' >> green("trigger") >> '(' >> ')' >> body)
                           | (blue(known) >> '.' >> green("midievent") >> MidiHandlerParameters() >> body);
    // clang-format on

    Read(text, Rule(*declaration >> *handler));
    return painter.TakeSpans();
}
