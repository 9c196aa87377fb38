// A trigger reaches one component after another. Where it forks, those behind the first branch ask for values of which
// the others are yet to hear. So everything behind a fork is told beforehand that a trigger may come. A component that
// is asked before it has come first asks its own sources whether it will, and only then takes in what it tells.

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
    if (!IsSending(*this)) {
        if (const uint64_t cause = Journey::current.GetCauseNumber(); m_due.cause != cause)
            m_due = {.cause = cause};
        m_due.id = id;
        m_due.inputs |= BitOf(in);
    }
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
    if (m_synth.IsLoading() && WhatItKeeps() >= Keeps::Values)
        return; // its record has given it that
    if (m_due.cause != Journey::current.GetCauseNumber() || IsSending(*this))
        return L2R_Trigger(id, in);
    if (ActsOn(in))
        m_due.inputs |= BitOf(in); // it may come once more
    else
        m_due.inputs &= ~BitOf(in);
    L2R_Trigger(id, in);
    for (int out = 0; out < OutputCount(); ++out)
        if (Out(out).OwesTrigger())
            Out(out).SendTrigger(id);
}

void CInst::TakeInWhatIsDue()
{
    const uint32_t inputs = std::exchange(m_due.inputs, 0);
    if (!Journey::current.IsCausedBy(m_due.cause))
        return;
    for (int in = 0; in < InputCount(); ++in) {
        if ((inputs & BitOf(in)) == 0)
            continue;
        if (ActsOn(in)) {
            m_due.firstNews = NewTriggerId();
        } else if (In(in).GetNews(m_due.id)) {
            const ScopedValue catchingUp(m_isCatchingUp, true);
            L2R_Trigger(m_due.id, in);
        }
    }
}

int CInst::IdAfterMiss(int id) const
{
    return Journey::current.IsCausedBy(m_due.cause) && !IsSending(*this) ? m_due.firstNews : id;
}
