/// System-exclusive messages as hexadecimal texts, such as "F07E7F0601F7".
#pragma once

#include "model/inst.h"

class CInstStringToSysex : public CInst {
public:
    using CInst::CInst;

private:
    enum { kText, kSend };

    void L2R_Trigger(int id, int in) override;
};

class CInstSysexToString : public CInst {
public:
    using CInst::CInst;

private:
    enum { kText, kArrived };

    void L2R_Midi(int id, const MidiMessage& message, int in) override;
    std::string R2L_GetString(int id, CInstReference*, int out) override { return m_text; }

    std::string m_text;
};
