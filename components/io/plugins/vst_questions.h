/// Components that ask a hosted plug-in about itself. Their first input is linked to any of its outputs.
#pragma once

#include "model/inst.h"

struct VstParameterInfo {
    float value = 0;
    std::string name, label, display;
};

class CInstVstCanDo final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    void Refresh() override;
    bool R2L_GetBoolean(int id, int out) override { return m_answer; }

private:
    enum Input { kPlugin, kAbility };
    static constexpr int kAnswer = 1;

    bool Ask() const { return In(kPlugin).GetVstCanDo(NewTriggerId(), In(kAbility).GetString(NewTriggerId())); }

    bool m_answer = false;
};

class CInstVstParameter final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    void L2R_SetVstParameter(int id, int parameter, float value, int in) override;
    float R2L_GetFloat(int id, int out) override { return m_info.value; }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

private:
    enum Input { kPlugin, kIndex };
    enum Output { kValue, kName, kDisplay, kLabel };

    VstParameterInfo m_info;
};

class CInstVstParameterChange final : public CInst {
public:
    using CInst::CInst;

    void L2R_SetVstParameter(int id, int parameter, float value, int in) override;
    int R2L_GetInt(int id, int out) override { return m_lastChanged; }

private:
    int m_lastChanged = 0;
};
