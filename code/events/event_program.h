#pragma once

#include "code/events/event_text.h"
#include "platform/threads/timer.h"

#include <list>
#include <map>

/// Where the statements of event code send to.
class EventOutputs {
public:
    virtual void SendTriggerToOutput(std::string_view name) = 0;
    virtual void SendMidiToOutput(std::string_view name, uint8_t status) = 0;
    /// No handler will end the notes that have begun. A key that is still down may keep them.
    virtual void EndNotesWithoutKey() = 0;

protected:
    ~EventOutputs() = default;
};

/// Runs event code: its handlers, its variables and the handlers that are asleep.
class EventProgram {
public:
    explicit EventProgram(EventOutputs& outputs) : m_outputs(outputs) {}
    EventProgram(const EventProgram&) = delete;

    /// Variables keep their values; handlers of the old text that are asleep don't wake.
    void SetText(std::string_view text);
    const EventGlobals& Globals() const { return m_text.globals; }
    std::string GetHandlersText() const;
    /// A text that does the same, and holds nothing else.
    std::string GetBareText() const { return JoinEventCode(m_text); }

    void FireTrigger(std::string_view input);
    /// Of a MIDI message, the language can only tell whether it is a note-on.
    void FireMidiEvent(std::string_view input, bool isNoteOn);

    /// 0 for a variable that was never assigned.
    float GetEventVar(std::string_view name) const;

private:
    using Statements = std::vector<EventStatement>;
    struct Sleeper {
        bool mayPlay;
        std::unique_ptr<Timer> timer;
    };
    using Sleepers = std::list<Sleeper>;

    Statements FindEventHandler(std::string_view input, std::string_view event) const;
    /// It may play if the last MIDI message was a note-on when it began, whatever comes while it sleeps.
    void RunEventCode(const Statements& statements, bool mayPlay);
    void Perform(const EventStatement& statement, bool mayPlay);
    void RunAfterSleep(Statements rest, bool mayPlay);
    void Wake(Sleepers::iterator sleeper, Statements rest);

    EventOutputs& m_outputs;
    EventText m_text;
    std::map<std::string, float, std::less<>> m_variables;
    bool m_lastWasNoteOn = false;
    Sleepers m_sleepers;
    int m_depth = 0;
    bool m_isUnwinding = false;
};
