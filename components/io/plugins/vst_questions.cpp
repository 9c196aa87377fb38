#include "components/io/plugins/vst_questions.h"

void CInstVstCanDo::L2R_Trigger(int id, int)
{
    if (const bool answer = Ask(); std::exchange(m_answer, answer) != answer)
        Out(kAnswer).SendTrigger(id);
}

void CInstVstCanDo::Refresh()
{
    m_answer = Ask();
    Out(kAnswer).SendTrigger(NewTriggerId());
}

void CInstVstParameter::L2R_Trigger(int id, int in)
{
    if (in != kIndex)
        return;
    if (const VstParameterInfo* info = In(kPlugin).GetVstInfo(NewTriggerId(), In(kIndex).GetInt(NewTriggerId())))
        m_info = *info;
    for (const Output out : {kValue, kName, kDisplay, kLabel})
        Out(out).SendTrigger(id);
}

void CInstVstParameter::L2R_SetVstParameter(int id, int parameter, float value, int)
{
    if (parameter != In(kIndex).GetInt(NewTriggerId()))
        return;
    m_info.value = value;
    Out(kValue).SendTrigger(id);
}

std::string CInstVstParameter::R2L_GetString(int, CInstReference*, int out)
{
    return out == kName ? m_info.name : out == kDisplay ? m_info.display : m_info.label;
}

void CInstVstParameterChange::L2R_SetVstParameter(int id, int parameter, float, int)
{
    if (std::exchange(m_lastChanged, parameter) != parameter)
        Out(0).SendTrigger(id);
}
