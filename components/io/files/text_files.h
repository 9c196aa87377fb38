/// Components that read and write text files, and list folders. A schematic learns of a failure by the trigger that
/// doesn't come.
#pragma once

#include "model/inst.h"

class CInstTextLoad : public CInst {
public:
    using CInst::CInst;

private:
    enum { kPath, kLoad };
    enum { kText, kDone };

    void L2R_Trigger(int id, int in) override;
    std::string R2L_GetString(int id, CInstReference*, int out) override { return m_text; }

    std::string m_text;
};

class CInstTextSave : public CInst {
public:
    using CInst::CInst;

private:
    enum { kText, kPath, kSave };

    void L2R_Trigger(int id, int in) override;
    /// Undo can't bring a file back, so it doesn't write one either.
    bool CanRelink(int in) const override { return false; }
};

class CInstFindFiles : public CInst {
public:
    using CInst::CInst;

private:
    enum { kPattern, kFind };

    void L2R_Trigger(int id, int in) override;
    const StringArray* R2L_GetStringArray(int id, int out) override { return &m_names; }
    int R2L_GetInt(int id, int out) override { return m_names.size(); }

    StringArray m_names;
};
