#pragma once

#include "model/inst.h"
#include "platform/drawing/colour_matrix.h"

/// Reads 25 numbers with commas between them. A text that breaks off changes the entries up to there.
class CInstColourMatrix : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    void Refresh() override { L2R_Trigger(NewTriggerId(), kParse); }
    /// A fresh copy each time, which those on the way may change.
    ColourMatrix* R2L_GetColourMatrix(int id, int out) override { return &(m_copy = m_matrix); }
    bool R2L_GetBoolean(int id, int out) override { return m_success; }

private:
    enum { kText, kParse };
    enum { kSuccess = 1 };

    ColourMatrix m_matrix, m_copy;
    bool m_success = false;
};

class CInstColourMatrixSet : public CInst {
public:
    using CInst::CInst;

    ColourMatrix* R2L_GetColourMatrix(int id, int out) override;

private:
    enum { kMatrix, kRow, kColumn, kValue };
};
