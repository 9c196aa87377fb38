#pragma once

/// Components that look into a mem on the user-interface thread, and keep nothing of it.

#include "model/inst.h"

#include <array>

/// Its address and its size, for assembler texts.
class CInstMemToInt final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override { return m_values[out]; }

private:
    std::array<int, 2> m_values{};
};

class CInstMemReadByte final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
    int R2L_GetInt(int id, int out) override;

private:
    enum Input { kMem, kIndex };
};

class CInstMemWriteByte final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;

private:
    enum Input { kMem, kIndex, kByte, kWrite };
};

/// The outline of a wave: the lowest and the highest sample of each side, in groups of so many frames.
class CInstMemStereoToFloatArray final : public CInst {
public:
    using CInst::CInst;

    void OnInputLinksChanged(int in) override { L2R_Trigger(NewTriggerId(), in); }
    void L2R_Trigger(int id, int in) override;
    const FloatArray* R2L_GetFloatArray(int id, int out) override { return out < kCount ? &m_outlines[out] : nullptr; }
    int R2L_GetInt(int id, int out) override { return out == kCount ? m_outlines[kLeftMin].size() : 0; }

private:
    enum Input { kMem, kStep };
    enum Output { kLeftMin, kLeftMax, kRightMin, kRightMax, kCount };

    void Outline(const CMem& mem, size_t step);

    std::array<FloatArray, kCount> m_outlines;
};
