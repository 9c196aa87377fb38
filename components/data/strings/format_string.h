#pragma once

#include "model/inst.h"

/// Writes a number into a text, by printf's rules. A format may have one conversion, of a number; with any other the
/// result is empty.
class CInstFormatString : public CInst {
public:
    using CInst::CInst;

private:
    enum { kValue, kFormat };

    void L2R_Trigger(int id, int in) override;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    std::string Compute(int id);

    std::string m_text;
};
