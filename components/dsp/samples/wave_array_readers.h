#pragma once

/// For each lane, one sample of one wave of an array. Both indexes are rounded and held within what there is; a lane
/// whose slot is empty keeps its output.

#include "components/dsp/memory/mem.h"
#include "engine/streams/stream_component.h"

/// The code finds the waves through two tables, with an entry for each. As for a MemStream, the mono and the stereo
/// code each have cells of their own.
class WaveArrayReader : public CInstDynBase2 {
public:
    void Refresh() override;
    void OnInputLinksChanged(int in) override { L2R_Trigger(NewTriggerId(), in); }
    void L2R_Trigger(int id, int in) override;

protected:
    struct Tables {
        explicit Tables(size_t count = 0) : waves(count), lastIndexes(count) {}

        LowArray<LowPtr<uint8_t>> waves;
        LowArray<float> lastIndexes;
        std::vector<std::shared_ptr<const void>> uses;
    };

    /// It reads so many floats for a frame at first, and never more.
    WaveArrayReader(const Placement& placement, int channels);
    void Publish(Tables tables);

private:
    enum Input { kWaves, kWaveIndex, kSampleIndex };

    struct Cells {
        std::array<float, kLaneCount> lastWave;
        LowPtr<LowPtr<uint8_t>> waves;
        LowPtr<float> lastIndexes;
    };

    void Attach();
    int ChannelsToRead() const;
    Tables MakeTables() const;
    void Drop(size_t slot);
    void WriteCode();
    const Low<Cells>& CurrentCells() const { return m_cells[m_channels - 1]; }

    int m_channels;
    std::array<Low<Cells>, CMem::kStereo> m_cells;
    Tables m_tables;
    MemHold m_waves{[this](size_t slot) { Drop(slot); }};
};

/// Until it is given an array, it has a ramp and half a sine.
class CInstMemArrayToStream final : public WaveArrayReader {
public:
    explicit CInstMemArrayToStream(const Placement& placement);

private:
    static constexpr int kBuiltInLength = 256;

    LowArray<float> m_builtIn{2 * kBuiltInLength};
};

/// Mono or stereo, as the array's last wave is. A lane whose wave index lies outside the array is silent.
struct CInstMemArrayToStream2 : WaveArrayReader {
    explicit CInstMemArrayToStream2(const Placement& placement) : WaveArrayReader(placement, CMem::kStereo) {}
};
