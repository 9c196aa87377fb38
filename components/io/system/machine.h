/// Components that give the computer's identity and its time.
#pragma once

#include "model/inst.h"
#include "platform/system/machine.h"

/// Shows the text that it found at its last trigger.
class MachineText : public CInst {
public:
    using CInst::CInst;

protected:
    std::string m_text;

private:
    std::string R2L_GetString(int id, CInstReference*, int out) override { return m_text; }
};

struct CInstHDSerial : MachineText {
    using MachineText::MachineText;
    void L2R_Trigger(int id, int in) override;
};

struct CInstMAC : MachineText {
    using MachineText::MachineText;
    void L2R_Trigger(int id, int in) override;
};

/// "Time": the moment of its last trigger, which is saved with it.
class CInstSystemTime : public CInst {
public:
    using CInst::CInst;
    bool KeepsWhenUnlinked() const override { return true; }

private:
    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override { return m_time.at(out); }
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    LocalTime m_time = GetLocalTime();
    OncePerId m_trigger;
};
