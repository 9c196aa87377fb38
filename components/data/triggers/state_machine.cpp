#include "components/data/triggers/state_machine.h"

#include <boost/spirit/include/classic_assign_actor.hpp>
#include <boost/spirit/include/classic_core.hpp>

CInstStateMachine::CInstStateMachine(const Placement& placement) : CInstHolder(placement)
{
    ParseMap("s0; 1->2; s2; 1->0;");
    m_mapCorrect = false; // until one comes
}

void CInstStateMachine::L2R_Trigger(int id, int in)
{
    switch (in) {
    case kControl: return Step(id);
    case kMap: ParseMap(In(kMap).GetString(id)); return Out(kMapCorrect).SendTrigger(NewTriggerId());
    case kInit:
        m_current = 0;
        if (!m_states.empty())
            m_value = m_states.front().number;
        return Out(kState).SendTrigger(id);
    }
}

void CInstStateMachine::OnInputLinksChanged(int in)
{
    if (in == kMap && !In(kMap).IsLinked())
        Refresh();
}

void CInstStateMachine::SaveExtra(ArchiveWriter& archive)
{
    if (!IsFor(RecordContext::Purpose::Undo, archive))
        return;
    archive.WriteText(m_map);
    archive.WriteBool(m_mapCorrect);
    archive.WriteI32(m_current);
    archive.WriteI32(m_value);
}

void CInstStateMachine::LoadExtra(ArchiveReader& archive, int)
{
    if (!IsFor(RecordContext::Purpose::Undo, archive))
        return;
    ParseMap(archive.ReadText());
    m_mapCorrect = archive.ReadBool();
    m_current = archive.ReadI32();
    m_value = archive.ReadI32();
}

void CInstStateMachine::Step(int id)
{
    const int event = In(kControl).GetInt(id);
    if (m_states.empty())
        return;
    const std::vector<CSMachTransition>& transitions = m_states[m_current].transitions;
    const auto taken = std::ranges::find(transitions, event, &CSMachTransition::event);
    if (taken == transitions.end())
        return;
    SetCurrentState(m_value = taken->target);
    Out(kState).SendTrigger(id);
}

/// Of several with one number, the last.
void CInstStateMachine::SetCurrentState(int number)
{
    for (int position = 0; position < std::ssize(m_states); ++position)
        if (m_states[position].number == number)
            m_current = position;
}

void CInstStateMachine::ParseMap(std::string text)
{
    using namespace boost::spirit::classic;

    m_map = std::move(text);
    m_states.clear();
    m_current = 0;
    int number = 0, event = 0;
    const auto addState = [&](char) { m_states.push_back({number}); };
    const auto addTransition = [&](char) {
        if (!m_states.empty())
            m_states.back().transitions.push_back({event, number});
    };

    const auto state = 's' >> int_p[assign_a(number)] >> ch_p(';')[addState];
    const auto transition = int_p[assign_a(event)] >> "->" >> int_p[assign_a(number)] >> ch_p(';')[addTransition];
    m_mapCorrect = parse(m_map.data(), m_map.data() + m_map.size(), *(state | transition) >> end_p, space_p).hit;
}
