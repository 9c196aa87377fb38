// A trigger reaches one component after another. Where it forks, components behind the first branch ask others for
// values that a later branch is still to change. Those would answer with old ones: say a box leads to an Add, and to a
// second box that leads there too. The Add hears of a new number first, and asks the second box, which hasn't.
//
// So a trigger that forks is announced beforehand to everything behind the fork. It may never come, as a gate may be
// closed. A component that is asked for a value therefore asks its own sources whether the trigger is pending, and so
// will come. If so, it reads its input at once, and delays its own trigger until the other has come.
//
// Only values are read early. An action, which is what a trigger makes a component do, waits for the trigger, and is an
// event of its own. So nothing changes by being asked. Where a button advances two Counters, an Add behind them first
// answers 1 + 0, and then, as another event, 1 + 1.
//
// Two things still depend on whether a component was asked, where one source reaches two of its inputs:
// - Inputs are read early in their own order, and triggers come in that of the links. So a Float Array Section may pass
//   on fewer of them.
// - A setting is read early though an action comes first. A Counter Advanced, where a box leads to its Step and then to
//   its Max, steps as far as the new Max if it was asked, and else as far as the old one.

#include "model/inst.h"
#include "model/synth.h"
#include "model/wiring/change_watch.h"
#include "model/wiring/journey.h"
#include "platform/scope.h"

namespace {

/// All inputs from the 32nd on share the last bit.
uint32_t BitOf(int in)
{
    return 1u << std::min(in, 31);
}

/// What reaches it then has come round a loop.
bool IsSending(const CInst& inst)
{
    return std::ranges::any_of(inst.Outputs(), [](const auto& output) { return output->IsSending(); });
}

} // namespace

int CInst::NewTriggerId() const
{
    return m_synth.NewTriggerId();
}

template <class NextId>
void CInst::SendTriggers(std::initializer_list<int> outputs, NextId nextId) const
{
    const Journey::Cause cause;
    const bool isAll = outputs.size() == 0;
    const auto count = [&] { return isAll ? OutputCount() : int(outputs.size()); }; // an event may change it
    const auto output = [&](int index) -> CInstOutput& { return Out(isAll ? index : outputs.begin()[index]); };
    for (int index = 1; index < count(); ++index)
        output(index).DelayTrigger();
    for (int index = 0; index < count(); ++index)
        output(index).SendTrigger(nextId());
}

void CInst::TriggerOutputs(int id, std::initializer_list<int> outputs) const
{
    SendTriggers(outputs, [id] { return id; });
}

void CInst::TriggerOutputsSeparately(std::initializer_list<int> outputs) const
{
    SendTriggers(outputs, [this] { return NewTriggerId(); });
}

void CInst::AnnounceAtFork(int id, CInstOutput&)
{
    size_t ways = 0;
    for (const auto& output : m_outputs)
        ways += output->Links().size();
    if (ways > 1)
        for (const auto& output : m_outputs)
            output->AnnounceTrigger(id);
}

void CInst::L2R_AnnounceTrigger(int id, int in)
{
    if (IsSending(*this) || (m_synth.IsLoading() && RecordHolds(in)))
        return;
    if (const uint64_t cause = Journey::current.GetCauseNumber(); m_announced.cause != cause)
        m_announced = {.cause = cause};
    m_announced.id = id;
    if (!ActsOn(in))
        m_announced.inputs |= BitOf(in);
    for (const auto& output : m_outputs)
        output->AnnounceTrigger(id);
}

bool CInst::ActsOn(int in) const
{
    const bool isAerial = in >= InputCount();
    return !isAerial && In(in).GetType() == ConnectorType::Trigger;
}

void CInst::TakeTrigger(int id, int in)
{
    if (m_synth.IsLoading() && RecordHolds(in))
        return;
    m_announced.inputs &= ~BitOf(in);
    TellChangeWatch(*this);
    const bool wasAnnounced = m_announced.cause == Journey::current.GetCauseNumber() && !IsSending(*this);
    if (!wasAnnounced && m_actionId == -1) // most triggers, and a chain of them needs the stack
        return L2R_Trigger(id, in);
    const ScopedValue action(m_actionId, wasAnnounced && ActsOn(in) ? NewTriggerId() : -1);
    const ScopedValue atHand(m_inputAtHand, wasAnnounced ? BitOf(in) : 0);
    m_announced.readEarly &= ~m_inputAtHand;
    L2R_Trigger(id, in);
    for (int out = 0; out < OutputCount(); ++out)
        if (Out(out).IsDelayedBy(m_inputAtHand))
            Out(out).SendTrigger(id);
}

bool CInst::HasReadEarly() const
{
    return m_announced.readEarly != 0 && Journey::current.IsCausedBy(m_announced.cause);
}

void CInst::ReadPendingInputs()
{
    // The sources answer the same until another trigger is pending, so they are asked once, whatever loops lead here.
    if (!m_announced.question.Enter(CInstOutput::GetPendingNumber()))
        return;
    const ScopedValue catchingUp(m_isCatchingUp, true);
    for (int in = 0; in < InputCount() && Journey::current.IsCausedBy(m_announced.cause); ++in) {
        if ((m_announced.inputs & BitOf(in)) != 0 && In(in).HasPendingTrigger(m_announced.id)) {
            m_announced.inputs &= ~BitOf(in);
            m_announced.readEarly |= BitOf(in);
            CInstOutput::RenewPendingNumber();
            TellChangeWatch(*this);
            const ScopedValue atHand(m_inputAtHand, BitOf(in));
            L2R_Trigger(m_announced.id, in);
        }
    }
}
