#pragma once

#include "components/dsp/memory/mem.h"
#include "model/inst.h"

/// Slots that are filled with waves one at a time, all mono or all stereo, and saved with the schematic.
///
/// Its outputs are the array, the waves' sample rates if it keeps those, their lengths, and the number of channels.
class WaveArray : public CInst {
public:
    using CInst::CInst;
    bool RecordHolds(int) const override { return true; }

    void Refresh() override { Out(kWaves).SendTrigger(NewTriggerId()); }
    void L2R_Trigger(int id, int in) override;

    const MemArray* R2L_GetMemArray(int id, int out) override { return &m_waves.Array(); }
    const IntArray* R2L_GetIntArray(int id, int out) override;
    int R2L_GetInt(int id, int out) override { return out == ChannelsOutput() ? m_channels : 0; }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

protected:
    enum Input { kCount, kResize, kDelete, kIndex, kSource, kFill, kMono };

    struct Filling {
        std::unique_ptr<CMem> wave; ///< null leaves the slot as it is
        int sampleRate = 0;
    };

    /// What the source input gives, in so many channels.
    virtual Filling ReadSource(int id, int channels) = 0;

private:
    enum Output { kWaves, kRates };

    bool KeepsRates() const { return LengthsOutput() > kRates; }
    int LengthsOutput() const { return OutputCount() - 2; }
    int ChannelsOutput() const { return OutputCount() - 1; }
    int CountFrames(const CMem* wave) const;

    void Resize(int id);
    void Put(int id, size_t slot, Filling filling);
    void SetChannels(int id, int channels);
    void TriggerArrays(int arrayId, int id);

    MemList m_waves;
    IntArray m_rates, m_lengths;
    int m_channels = CMem::kStereo;
};

/// Takes copies of mems.
class CInstMemArraySetAt final : public WaveArray {
public:
    using WaveArray::WaveArray;

private:
    Filling ReadSource(int id, int channels) override;
};
