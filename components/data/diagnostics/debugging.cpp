#include "components/data/diagnostics/debugging.h"

#include "asm/units/code.h"
#include "model/roster.h"
#include "model/synth.h"
#include "platform/text/text.h"

// Message Log

void CInstMsgLog::L2R_Trigger(int id, int in)
{
    if (in == kClear) {
        m_value.clear();
        return TriggerOutputs(id, {kLog});
    }
    m_value += Format("L2R_Trigger(%d,%d)\r\n", id, in);
    TriggerOutputs(id, {kViewOut, kLog});
}

void CInstMsgLog::R2L_Invalidate(int id, int out)
{
    if (out != kViewOut)
        return;
    m_value += Format("R2L_Invalidate(%d,%d)\r\n", id, out);
    TriggerOutputs(id, {kLog});
}

// Debug

struct CInstDebug::Listeners : SynthService, Roster<CInstDebug> {
    explicit Listeners(CSynth&) {}

    void OnCompile() override
    {
        ++compiles;
        ForEach([this](CInstDebug& debug) {
            if (debug.m_type != kCompile)
                return;
            debug.m_text += Format("Compile %d\r\n", compiles);
            debug.Out(kText).SendTrigger(debug.NewTriggerId());
        });
    }

    int compiles = 0;
};

void CInstDebug::Register()
{
    GetSynth().Service<Listeners>().Add(*this);
}

void CInstDebug::Unregister()
{
    GetSynth().Service<Listeners>().Remove(*this);
}

void CInstDebug::L2R_Trigger(int, int in)
{
    if (in == kClear) {
        m_text.clear();
        Out(kText).SendTrigger(NewTriggerId());
    } else if (const int type = In(kType).GetInt(NewTriggerId()); type == kNone || type == kCompile) {
        m_type = type;
    }
    Out(kTypeName).SendTrigger(NewTriggerId());
}

std::string CInstDebug::R2L_GetString(int, CInstReference*, int out)
{
    return out == kText ? m_text : m_type == kCompile ? "Compile" : "None";
}

// The others

void CInstCrash::L2R_Trigger(int, int in)
{
    static constexpr const char* kFaults[] = {"Illegal Write", "Illegal Read", "Illegal read in C run time",
                                              "Illegal code read - jump to address zero", "Divide by zero"};
    if (in != kType)
        return;
    if (const int fault = In(kType).GetInt(NewTriggerId()) - 1; HasIndex(kFaults, fault))
        m_value = kFaults[fault];
    Out(0).SendTrigger(NewTriggerId());
}

std::string CInstCodeToString::R2L_GetString(int id, CInstReference*, int)
{
    const CCode* code = In(0).GetCode(id);
    return code ? code->DumpText() : "";
}
