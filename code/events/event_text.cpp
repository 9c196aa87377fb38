#include "code/events/event_text.h"

#include "asm/reading/lexical.h"
#include "platform/midi/midi_status.h"
#include "platform/scope.h"
#include "platform/text/numbers.h"

#include <algorithm>
#include <map>
#include <set>

using lexical::LengthOf;

namespace {

using enum CodeColour;
using enum EventStatement::Action;

constexpr std::string_view kInputTypes[] = {"polyin", "monoin", "floatin"};
constexpr std::string_view kOutputTypes[] = {"polyout", "monoout", "floatout"};
constexpr std::string_view kSigns[] = {"+", "-", "*", "/"};
constexpr std::string_view kMidiParameters[] = {"(", "status", ",", "channel", ",", "data1", ",", "data2", ")"};

ConnectorType DeclaredType(std::string_view keyword)
{
    if (keyword.starts_with("poly"))
        return ConnectorType::Poly;
    return keyword.starts_with("mono") ? ConnectorType::Mono : ConnectorType::Float;
}

bool IsAmong(const std::vector<EventConnector>& connectors, std::string_view name)
{
    return std::ranges::count(connectors, name, &EventConnector::name) > 0;
}

class EventReader : TokenReader {
public:
    explicit EventReader(std::string_view text) : TokenReader(text, Comments::NotAllowed) {}

    EventText Read() &&
    {
        try {
            while (ReadDeclaration()) {
            }
            while (!IsAtEnd())
                ReadHandler();
        } catch (const Misfit&) {
        }
        for (auto* side : {&m_program.globals.inputs, &m_program.globals.outputs})
            for (auto& [name, type] : *side)
                if (type == ConnectorType::Float && m_servesMidi[name])
                    type = ConnectorType::Midi;
        static_cast<TextRemarks&>(m_program) = TakeRemarks();
        return std::move(m_program);
    }

private:
    /// Letters and digits, with blanks between them. There may be none.
    std::string_view PeekName() const
    {
        return Rest().substr(0, LengthOf(*(*lexical::WhiteSpace() >> lexical::LetterOrDigit()), Rest()));
    }

    std::string_view TakeName() { return TakeFirst(PeekName().size(), Blue); }
    void ExpectBlack(std::string_view symbol) { Expect(symbol, Colour()); }

    bool IsInput(std::string_view name) const { return IsAmong(m_program.globals.inputs, name); }
    bool IsOutput(std::string_view name) const { return IsAmong(m_program.globals.outputs, name); }

    void NoteUse(std::string_view name, bool isMidi)
    {
        bool& servesMidi = m_servesMidi.emplace(name, isMidi).first->second;
        if (std::exchange(servesMidi, servesMidi && isMidi) != isMidi)
            Doubt(PlaceOf(name), InQuotes(name) + " serves MIDI and other events, and can't be linked to MIDI; declare "
                                                  "one for each");
    }

    /// Where a line ends without its semicolon, the next one becomes part of the name.
    void RejectIfBroken(std::string_view name)
    {
        if (const size_t lineEnd = name.find_first_of("\r\n"); lineEnd != name.npos)
            Reject(Position() + lineEnd, "\";\" is missing at the end of this line");
    }

    // Declarations

    /// False where the handlers begin.
    bool ReadDeclaration()
    {
        const auto input = FindNext(kInputTypes), output = FindNext(kOutputTypes);
        if ((!input && !output) || SeesBehind(PeekName(), "."))
            return false;
        const int start = Position();
        const std::string_view keyword = input ? *input : *output;
        Take(keyword);
        m_isDeclaring = m_isDeclaring && CanDeclare(PeekName());
        const std::string_view name = TakeName();
        if (Sees("_"))
            Fail("a name in event code has only letters and digits");
        if (Sees(","))
            Fail("each input and output has a declaration of its own");
        ExpectBlack(";");
        m_program.globalText += Since(start);
        if (m_isDeclaring)
            (input ? m_program.globals.inputs : m_program.globals.outputs)
                .push_back({std::string(name), DeclaredType(keyword)});
        return true;
    }

    /// Once a name can't be declared, no other is. The handlers count all the same.
    bool CanDeclare(std::string_view name)
    {
        RejectIfBroken(name);
        const bool isTaken = IsInput(name) || IsOutput(name);
        if (isTaken)
            Reject(Position(), InQuotes(name) + " is declared already");
        if (!SeesLetter())
            Reject(Position(), "a name has to begin with a letter, and not with " + Quote());
        return !isTaken && SeesLetter();
    }

    // Handlers

    void ReadHandler()
    {
        const std::string_view name = PeekName();
        if (!SeesBehind(name, "."))
            FailForNoHandler();
        RejectIfBroken(name);
        if (!IsInput(name) && !IsOutput(name) && !m_targets.contains(name))
            Reject(Position(), "there is no input " + InQuotes(name));
        else if (!IsInput(name))
            Doubt(Position(), InQuotes(name) + " is no input, so nothing ever happens there");
        TakeName();
        Take(".", Colour());
        const std::string_view event = ReadEvent();
        NoteUse(name, event == "midievent");
        ExpectBlack("{");

        if (!m_handled.emplace(name, event).second)
            Doubt(PlaceOf(name), InQuotes(name) + " has this handler already, and only the first one runs");
        m_program.handlers.push_back({std::string(name), std::string(event)});
        const int start = Position();
        while (!Take("}", Colour())) {
            if (IsAtEnd())
                FailAt(PlaceOf(name), "this handler is never closed by a \"}\"");
            ReadStatement();
            m_program.handlers.back().codeText = Since(start);
        }
    }

    [[noreturn]] void FailForNoHandler()
    {
        if (FindNext(kInputTypes) || FindNext(kOutputTypes))
            Fail("everything is declared at the top, before the first handler");
        if (Sees("stream") || Sees("float") || Sees("midi"))
            Fail("event code declares its inputs with \"floatin\" and its outputs with \"floatout\", also for MIDI");
        if (Sees("}"))
            Fail("this \"}\" closes nothing");
        Fail("only a handler can stand here, as in go.trigger() { ... }");
    }

    std::string_view ReadEvent()
    {
        if (Take("trigger", Green)) {
            ExpectBlack("(");
            ExpectBlack(")");
            return "trigger";
        }
        if (!Take("midievent", Green))
            Fail(Quote() + " is no event; there are trigger() and midievent(status, channel, data1, data2)");
        for (const std::string_view word : kMidiParameters)
            if (!Take(word, Colour()))
                Fail("this event is always written midievent(status, channel, data1, data2)");
        return "midievent";
    }

    // Statements

    void Then(EventStatement statement) { m_program.handlers.back().statements.push_back(std::move(statement)); }

    void ReadStatement()
    {
        const auto blanks = *lexical::WhiteSpace();
        const std::string_view name = PeekName(), behind = Rest().substr(name.size());
        if (LengthOf(blanks >> '=' >> blanks >> lexical::Real() >> blanks >> ';', behind) > 0)
            ReadAssignment();
        else if (SeesBehind(name, "."))
            ReadSending();
        else if (PeekWord() == "sleep" && SeesBehindWord("("))
            ReadSleep();
        else
            ReadComputation();
    }

    std::string_view TakeTarget()
    {
        const std::string_view name = TakeName();
        m_targets.emplace(name);
        if (!IsOutput(name))
            Doubt(PlaceOf(name), "there is no output " + InQuotes(name));
        return name;
    }

    void ReadAssignment()
    {
        const std::string_view target = TakeTarget();
        NoteUse(target, false);
        Take("=", Colour());
        const float value = LeadingReal(TakeReal());
        Take(";");
        Then({Assign, std::string(target), value});
    }

    void ReadSending()
    {
        const std::string_view target = TakeTarget();
        Take(".", Colour());
        NoteUse(target, Sees("midievent"));
        if (Take("trigger", Green)) {
            ExpectBlack("(");
            ExpectBlack(")");
            Expect(";");
            return Then({Trigger, std::string(target)});
        }
        if (!Take("midievent", Green))
            Fail(Quote() + " can't be sent; there are trigger() and midievent(noteon)");
        Expect("(");
        const bool isNoteOn = Take("noteon", Blue);
        if (!isNoteOn && !Take("noteoff", Blue))
            Fail("noteon or noteoff can be sent, and not " + Quote());
        Expect(")");
        Expect(";");
        Then({Midi, std::string(target), 0, isNoteOn ? midi::kNoteOn : midi::kNoteOff});
    }

    void ReadSleep()
    {
        TakeWord(Green);
        Take("(");
        if (!Take(")"))
            Fail("sleep() always waits for one second, and takes no value");
        Expect(";");
        Then({Sleep});
    }

    /// Arithmetic on integers, which the language accepts and doesn't carry out.
    void ReadComputation()
    {
        const auto spacedName = lexical::Letter() >> *(*lexical::WhiteSpace() >> lexical::NameCharacter());
        const std::string_view name = Rest().substr(0, LengthOf(spacedName, Rest()));
        if (name.empty() || !SeesBehind(name, "="))
            Fail(Quote() + " begins no statement; there are x = 1.5; x.trigger(); x.midievent(noteon); and sleep();");
        Doubt(Position(), name.find('_') == name.npos ? "sums aren't worked out; only a number counts, as in x = 1.5;"
                                                      : "a name has only letters and digits, so this does nothing");
        TakeFirst(name.size(), Blue);
        Take("=");
        ReadSum();
        Expect(";");
    }

    void ReadSum()
    {
        constexpr int kDeepestNesting = 200;
        const ScopedValue deeper(m_depth, m_depth + 1);
        if (m_depth > kDeepestNesting)
            Fail("brackets are nested too deeply");
        ReadFactor();
        while (const auto sign = FindNext(kSigns)) {
            Take(*sign, Colour());
            ReadFactor();
        }
    }

    void ReadFactor()
    {
        if (!TakeInteger(Colour()).empty())
            return;
        if (!Take("(", Colour()))
            Fail("nothing is worked out here; only a number can be given, as in x = 1.5;");
        ReadSum();
        ExpectBlack(")");
    }

    EventText m_program;
    bool m_isDeclaring = true;
    std::set<std::string, std::less<>> m_targets;
    std::map<std::string, bool, std::less<>> m_servesMidi; ///< and nothing else
    std::set<std::pair<std::string_view, std::string_view>> m_handled;
    int m_depth = 0;
};

} // namespace

EventText SplitEventCode(std::string_view text)
{
    return EventReader(text).Read();
}

std::string CCodeEventHandler::GetText() const
{
    return "\r\n***** " + objectName + "." + eventName + " *****\r\n" + codeText;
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
