#pragma once

/// From one mem to an array of them, and back.

#include "components/dsp/memory/mem.h"
#include "model/inst.h"

/// Makes an array of waves of one length from a mem, and drops them when that mem goes.
class MemSplitter : public CInst {
public:
    using CInst::CInst;

    void Refresh() override { L2R_Trigger(NewTriggerId(), kSource); }
    void L2R_Trigger(int id, int in) override;
    const MemArray* R2L_GetMemArray(int id, int out) override;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

protected:
    enum Input { kSource, kWaveSize };

    /// What is cut into the waves, each of so many floats; null for nothing.
    virtual std::unique_ptr<CMem> Prepare(int id, const CMem& source, int waveSize) = 0;
    int CountWaves() const { return m_waves.Count(); }

private:
    MemList Split(int id);

    MemList m_waves;
    MemHold m_source{[this](size_t) { std::exchange(m_waves, {}); }};
};

/// The waves share the source's bytes.
class CInstMemToMemArray final : public MemSplitter {
public:
    using MemSplitter::MemSplitter;

private:
    std::unique_ptr<CMem> Prepare(int id, const CMem& source, int waveSize) override;
};

/// Copies of all the source's waves, level after level, each level duller than the last.
class CInstMemToMipmap final : public MemSplitter {
public:
    using MemSplitter::MemSplitter;

    void OnInputLinksChanged(int in) override;
    /// The number of levels.
    int R2L_GetInt(int id, int out) override { return out == kLevels && CountWaves() > 0 ? m_levels : 0; }

private:
    enum Input { kHighestCutoff = kWaveSize + 1, kLevelsPerOctave, kFilterCount, kBySpectrum };
    enum Output { kMipmaps, kLevels };

    std::unique_ptr<CMem> Prepare(int id, const CMem& source, int waveSize) override;

    int m_levels = 0;
};

/// Looks the mem up whenever it is asked.
class CInstMemArrayGetAt final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
    CMem* R2L_GetMem(int id, int out) override;
};

/// Keeps the mem that it found when the array last changed, or when it was last told to look.
class CInstMemGetAt final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    CMem* R2L_GetMem(int id, int out) override { return m_found.Get(); }

private:
    WeakRef<CMem> m_found;
};
