#pragma once

/// From WAV files of 16 or 24 bits into memory, and back. What was loaded is saved with the schematic, and the path is
/// not. A file that can't be used changes nothing.

#include "components/dsp/memory/mem_owner.h"
#include "components/dsp/memory/wave_array.h"
#include "engine/streams/stream_component.h"

class CInstWaveFileMem final : public MemOwner {
public:
    using MemOwner::MemOwner;
    bool RecordHolds(int) const override { return true; }

    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    enum Input { kPath, kLoad, kDelete };
    enum Output { kWave, kSampleRate, kChannels, kFrames, kStatus };
    enum Status { kEmpty, kLoading, kLoaded, kBadFile, kBadFormat };

    Status Load(int id);
    void Offer(std::unique_ptr<CMem> wave, int sampleRate, int id);
    void SetStatus(Status status);

    int m_sampleRate = 0;
    int m_channels = 0;
    Status m_status = kEmpty;
};

class CInstWaveFileMemArray final : public WaveArray {
public:
    using WaveArray::WaveArray;

private:
    Filling ReadSource(int id, int channels) override;
};

/// Plays 65,536 frames in a loop: the beginning of a file, and then silence.
class CInstWaveFile final : public CInstDynBase2 {
public:
    explicit CInstWaveFile(const Placement& placement);
    bool RecordHolds(int) const override { return true; }

    void L2R_Trigger(int id, int in) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    static constexpr int kFrames = 65'536;

    /// Left and right in turn.
    void SetSamples(std::span<const float> samples);

    LowArray<float> m_left{kFrames}, m_right{kFrames};
    Low<int32_t> m_counter;
    int m_frameCount = 0;
};

/// Writes 16 bits, and holds what is too loud at the largest number. Without a rate, the file has that of the sound.
class CInstWriteWave final : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    /// Undo can't bring a file back, so it doesn't write one either.
    bool CanRelink(int in) const override { return false; }

private:
    enum Input { kWave, kSave, kPath, kSampleRate, kMono };
};
