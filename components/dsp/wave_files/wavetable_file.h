#pragma once

#include "components/dsp/memory/mem_owner.h"

/// Waves of one length, from a file that begins with "vawt". They are saved with the schematic. A file that can't be
/// used changes nothing.
class CInstWavetableFileMem final : public MemOwner {
public:
    using MemOwner::MemOwner;
    bool RecordHolds(int) const override { return true; }

    void Refresh() override {}
    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    enum Input { kPath, kLoad };
    enum Output { kTable, kWaveSize, kWaveCount };

    int m_waveSize = 0;
    int m_waveCount = 0;
};
