/// Components for looking into a schematic.
#pragma once

#include "components/data/holder.h"

/// Writes down the triggers that come down a View link, and the wishes to be repainted that come up.
class CInstMsgLog : public CInstHolder<std::string> {
    using CInstHolder::CInstHolder;
    enum Input { kViewIn, kClear };
    enum Output { kViewOut, kLog };

    void L2R_Trigger(int id, int in) override;
    void R2L_Invalidate(int id, int out) override;
};

/// With the type "Compile" it writes a line whenever the streams are compiled.
class CInstDebug : public CInst {
    using CInst::CInst;
    enum Input { kClear, kType };
    enum Output { kText, kTypeName };
    enum Type { kNone, kCompile };
    struct Listeners;

    void L2R_Trigger(int id, int in) override;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void Register() override;
    void Unregister() override;

    int m_type = kNone;
    std::string m_text;
};

/// "Log Data". Nothing ever writes to it.
class CInstLog : public CInst {
    using CInst::CInst;
    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(NewTriggerId()); }
};

/// No output has a debug text, so what it samples is always empty.
class CInstDebugString : public CInst {
    using CInst::CInst;
    enum { kWatched, kSample };

    void L2R_Trigger(int id, int in) override
    {
        if (in == kSample)
            Out(0).SendTrigger(NewTriggerId());
    }
};

/// Names a fault, and provokes none.
class CInstCrash : public CInstHolder<std::string> {
    using CInstHolder::CInstHolder;
    enum { kType, kCrash };

    void L2R_Trigger(int id, int in) override;
};

/// The bytes of a code component's machine code.
class CInstCodeToString : public CInst {
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
};
