// A trigger reaches one component after another. Where it forks, components behind the first branch ask others for
// values that a later branch is still to change. Those would answer with old ones.
//
// So everything behind a fork is told beforehand that a trigger may come. A component that is asked for a value before
// it has come asks its own sources for news: whether they will send one. If so, it takes in the new value at once, and
// sends its own trigger when the other has come.
//
// Only values are taken in early. What a trigger makes a component do is done when it arrives, in the order of the
// links, and is an event of its own. So nothing changes by being asked.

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
    if (IsSending(*this) || (m_synth.IsLoading() && HasFromRecord(in)))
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
    m_due.inputs &= ~BitOf(in);
    AnnounceChange(*this);
    const bool isForetold = m_due.cause == Journey::current.GetCauseNumber() && !IsSending(*this);
    if (!isForetold && m_deedId == -1) // most triggers, and a chain of them needs the stack
        return L2R_Trigger(id, in);
    const ScopedValue deed(m_deedId, isForetold && ActsOn(in) ? NewTriggerId() : -1);
    const uint32_t takenIn = isForetold ? m_due.takenIn & BitOf(in) : 0;
    m_due.takenIn &= ~takenIn;
    L2R_Trigger(id, in);
    for (int out = 0; out < OutputCount() && takenIn != 0; ++out)
        if (Out(out).OwesTrigger())
            Out(out).SendTrigger(id);
}

void CInst::TakeInWhatIsDue()
{
    // The sources answer the same until there is other news, so they are asked once, whatever loops lead back here.
    if (!m_due.question.Enter(CInstOutput::GetNewsNumber()))
        return;
    const ScopedValue catchingUp(m_isCatchingUp, true);
    for (int in = 0; in < InputCount() && Journey::current.IsCausedBy(m_due.cause); ++in) {
        if ((m_due.inputs & BitOf(in)) != 0 && In(in).GetNews(m_due.id)) {
            m_due.inputs &= ~BitOf(in);
            m_due.takenIn |= BitOf(in);
            AnnounceChange(*this);
            L2R_Trigger(m_due.id, in);
        }
    }
}
