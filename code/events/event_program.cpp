#include "code/events/event_program.h"

#include "platform/scope.h"

namespace {

constexpr std::chrono::seconds kSleep{1};

/// How often a handler may, through links, set off its own component again before it has finished.
constexpr int kDeepestNesting = 100;
/// A handler that sets itself off twice after its sleep would double every second.
constexpr size_t kMostSleepers = 1000;

} // namespace

void EventProgram::SetText(std::string_view text)
{
    m_sleepers.clear();
    m_text = SplitEventCode(text);
    m_outputs.EndNotesWithoutKey();
}

std::string EventProgram::GetHandlersText() const
{
    std::string listing = m_text.globalText;
    for (const CCodeEventHandler& handler : m_text.handlers)
        listing += handler.GetText();
    return listing;
}

void EventProgram::FireTrigger(std::string_view input)
{
    RunEventCode(FindEventHandler(input, "trigger"), m_lastWasNoteOn);
}

void EventProgram::FireMidiEvent(std::string_view input, bool isNoteOn)
{
    m_lastWasNoteOn = isNoteOn;
    RunEventCode(FindEventHandler(input, "midievent"), isNoteOn);
}

float EventProgram::GetEventVar(std::string_view name) const
{
    const auto found = m_variables.find(name);
    return found == m_variables.end() ? 0 : found->second;
}

/// A copy, because what a handler sends may lead to a new text.
EventProgram::Statements EventProgram::FindEventHandler(std::string_view input, std::string_view event) const
{
    for (const CCodeEventHandler& handler : m_text.handlers)
        if (handler.objectName == input && handler.eventName == event)
            return handler.statements;
    return {};
}

void EventProgram::RunEventCode(const Statements& statements, bool mayPlay)
{
    // Nothing new starts until the whole nest has ended: with two sends a handler, it would double at every level.
    if (m_depth == 0)
        m_isUnwinding = false;
    if (m_depth == kDeepestNesting)
        m_isUnwinding = true;
    if (m_isUnwinding)
        return;

    const ScopedValue deeper(m_depth, m_depth + 1);
    for (auto statement = statements.begin(); statement != statements.end(); ++statement) {
        if (statement->action == EventStatement::Action::Sleep) {
            RunAfterSleep({statement + 1, statements.end()}, mayPlay);
            break;
        }
        Perform(*statement, mayPlay);
    }
    if (std::ranges::none_of(m_sleepers, &Sleeper::mayPlay))
        m_outputs.EndNotesWithoutKey();
}

void EventProgram::Perform(const EventStatement& statement, bool mayPlay)
{
    using enum EventStatement::Action;
    if (statement.action == Assign)
        m_variables[statement.target] = statement.value;
    else if (statement.action == Trigger)
        m_outputs.SendTriggerToOutput(statement.target);
    else if (mayPlay)
        m_outputs.SendMidiToOutput(statement.target, statement.status);
}

/// Only the handler sleeps; the rest of the program goes on.
void EventProgram::RunAfterSleep(Statements rest, bool mayPlay)
{
    if (m_sleepers.size() == kMostSleepers)
        return;
    const auto sleeper = m_sleepers.insert(m_sleepers.end(), {mayPlay});
    sleeper->timer = std::make_unique<Timer>([this, sleeper, rest = std::move(rest)] { Wake(sleeper, rest); });
    sleeper->timer->StartOnce(kSleep);
}

/// Takes the statements by value: they go with the timer.
void EventProgram::Wake(Sleepers::iterator sleeper, Statements rest)
{
    const bool mayPlay = sleeper->mayPlay;
    m_sleepers.erase(sleeper);
    RunEventCode(rest, mayPlay);
}
