// A trigger reaches one component after another. Where it forks, those behind the first branch ask for values of which
// the others are yet to hear. So everything behind a fork is told beforehand that a trigger may come. A component that
// is asked before it has come first asks its own sources whether it will, and only then takes in what it tells.
//
// Only values are taken in early. What a trigger makes a component do is done when it arrives, in the order of the
// links, and is an event of its own. So nothing changes by being asked.

#include "model/inst.h"
#include "model/synth.h"
#include "model/wiring/journey.h"
#include "platform/scope.h"

namespace {

/// A component with more inputs than bits takes the last for all that follow.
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
        output(index).PromiseTrigger();
    for (int index = 0; index < count(); ++index)
        output(index).SendTrigger(nextId());
}

void CInst::TriggerOutputs(int id, std::initializer_list<int> outputs) const
{
    SendTriggers(outputs, [id] { return id; });
}

void CInst::AnnounceOutputs(std::initializer_list<int> outputs) const
{
    SendTriggers(outputs, [this] { return NewTriggerId(); });
}

void CInst::ForetellFork(int id, CInstOutput&)
{
    size_t ways = 0;
    for (const auto& output : m_outputs)
        ways += output->Links().size();
    if (ways > 1)
        for (const auto& output : m_outputs)
            output->Foretell(id);
}

void CInst::L2R_Foretell(int id, int in)
{
    if (IsSending(*this))
        return;
    if (const uint64_t cause = Journey::current.GetCauseNumber(); m_due.cause != cause)
        m_due = {.cause = cause};
    m_due.id = id;
    if (!ActsOn(in))
        m_due.inputs |= BitOf(in);
    for (const auto& output : m_outputs)
        output->Foretell(id);
}

bool CInst::ActsOn(int in) const
{
    const bool isAerial = in >= InputCount();
    return (!isAerial && In(in).GetType() == ConnectorType::Trigger) || WhatItKeeps() == Keeps::Deeds;
}

void CInst::TakeTrigger(int id, int in)
{
    if (m_synth.IsLoading() && HasFromRecord(in))
        return;
    const bool isForetold = m_due.cause == Journey::current.GetCauseNumber() && !IsSending(*this);
    if (!isForetold && m_deedId == -1) // most triggers, and a chain of them needs the stack
        return L2R_Trigger(id, in);
    const ScopedValue deed(m_deedId, isForetold && ActsOn(in) ? NewTriggerId() : -1);
    if (!isForetold)
        return L2R_Trigger(id, in);
    const bool wasTakenIn = (m_due.takenIn & BitOf(in)) != 0;
    m_due.inputs &= ~BitOf(in);
    m_due.takenIn &= ~BitOf(in);
    L2R_Trigger(id, in);
    for (int out = 0; out < OutputCount() && wasTakenIn; ++out)
        if (Out(out).OwesTrigger())
            Out(out).SendTrigger(id);
}

void CInst::TakeInWhatIsDue()
{
    // A component that was asked for news while it was asking for them itself. Those in between have no answer yet.
    static const CInst* undecided = nullptr;
    if (m_isCatchingUp) {
        undecided = this;
        return;
    }
    const ScopedValue catchingUp(m_isCatchingUp, true);
    uint32_t stillDue = 0;
    for (int in = 0; in < InputCount() && Journey::current.IsCausedBy(m_due.cause); ++in) {
        if ((m_due.inputs & BitOf(in)) == 0)
            continue;
        if (In(in).GetNews(m_due.id)) {
            m_due.takenIn |= BitOf(in);
            L2R_Trigger(m_due.id, in);
        } else if (undecided && undecided != this) {
            stillDue |= BitOf(in);
        }
    }
    m_due.inputs = stillDue;
    if (undecided == this)
        undecided = nullptr;
}
