#include "code/events/event_text.h"

#include "code/events/event_grammar.h"
#include "platform/midi/midi_status.h"

#include <utility>

using namespace grammar;

namespace {

ConnectorType DeclaredType(std::string_view keyword)
{
    if (keyword.starts_with("poly"))
        return ConnectorType::Poly;
    return keyword.starts_with("mono") ? ConnectorType::Mono : ConnectorType::Float;
}

} // namespace

std::string CCodeEventHandler::GetText() const
{
    return "\r\n***** " + objectName + "." + eventName + " *****\r\n" + codeText;
}

EventText SplitEventCode(std::string_view text)
{
    using Rule = RuleWithoutComments;
    using enum EventStatement::Action;

    EventText split;
    std::vector<EventStatement> statements;
    std::string_view object, event, target, word;

    const auto addGlobal = WithText([&](std::string_view declaration) { split.globalText += declaration; });
    const auto addHandler = WithText([&](std::string_view body) {
        split.handlers.push_back(
            {std::string(object), std::string(event), std::string(body), std::exchange(statements, {})});
    });
    const auto addAssignment = Do([&] { statements.push_back({Assign, std::string(target), ToFloat(word)}); });
    const auto addTrigger = Do([&] { statements.push_back({Trigger, std::string(target)}); });
    const auto addSleep = Do([&] { statements.push_back({Sleep}); });
    const auto addMidi = Do([&] {
        statements.push_back({Midi, std::string(target), 0, word == "noteon" ? midi::kNoteOn : midi::kNoteOff});
    });
    const EventExpression expression;

    // clang-format off
    const Rule name        = LettersAndDigits();
    const Rule declaration = (EventInputKeyword() | EventOutputKeyword()) >> name >> ';';

    const Rule assignment  = name[Into(target)] >> '=' >> Real()[Into(word)] >> ';';
    const Rule computed    = Identifier() >> '=' >> expression.Start() >> ';';
    const Rule trigger     = name[Into(target)] >> '.' >> "trigger" >> '(' >> ')' >> ';';
    const Rule midi        = name[Into(target)] >> '.' >> "midievent"
                          >> '(' >> (str_p("noteon") | "noteoff")[Into(word)] >> ')' >> ';';
    const Rule sleep       = str_p("sleep") >> '(' >> ')' >> ';';
    const Rule body        = *(assignment[addAssignment] | computed | trigger[addTrigger] | midi[addMidi] | sleep[addSleep]);

    const Rule midiHead    = str_p("midievent")[Into(event)] >> MidiHandlerParameters();
    const Rule triggerHead = str_p("trigger")[Into(event)] >> '(' >> ')';
    const Rule handler     = name[Into(object)] >> '.' >> (midiHead | triggerHead) >> '{' >> body[addHandler] >> '}';
    // clang-format on

    Read(text, Rule(*declaration[addGlobal] >> *handler));
    return split;
}

EventGlobals ParseEventGlobals(std::string_view globalText)
{
    EventGlobals globals;
    Names declared;
    std::string_view keyword, name;

    const auto addTo = [&](std::vector<EventConnector>& connectors) {
        return Do([&] {
            connectors.push_back({std::string(name), DeclaredType(keyword)});
            declared.Add(name);
        });
    };
    const Rule newName = (Identifier() - declared)[Into(name)];
    const Rule input = EventInputKeyword()[Into(keyword)] >> newName >> ';';
    const Rule output = EventOutputKeyword()[Into(keyword)] >> newName >> ';';

    Read(globalText, Rule(*(input[addTo(globals.inputs)] | output[addTo(globals.outputs)])));
    return globals;
}

std::string JoinEventCode(const EventText& split)
{
    std::string text = split.globalText;
    for (const CCodeEventHandler& handler : split.handlers) {
        const char* parameters = handler.eventName == "midievent" ? "(status,channel,data1,data2)" : "()";
        text += handler.objectName + "." + handler.eventName + parameters + "{" + handler.codeText + "}";
    }
    return text;
}
