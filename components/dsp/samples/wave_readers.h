#pragma once

/// For each lane, one element of a mem. The index is rounded and held within the block; without a block the outputs
/// stay as they are.

#include "components/dsp/samples/mem_stream.h"

/// Reads floats.
class SampleReader : public MemStream {
protected:
    SampleReader(const Placement& placement, int channels) : MemStream(placement, channels) {}

    int CountElements(const CMem& mem) const override { return mem.Floats().size() / GetRowLength(); }
    std::string Text() const override;
};

struct CInstPolyWaveRead final : SampleReader {
    explicit CInstPolyWaveRead(const Placement& placement) : SampleReader(placement, CMem::kStereo) { WriteCode(); }
};

struct CInstPolyWaveReadMono final : SampleReader {
    explicit CInstPolyWaveReadMono(const Placement& placement) : SampleReader(placement, CMem::kMono) { WriteCode(); }
};

/// Follows the mem's channels, and gives a mono wave to both sides.
class CInstPolyWaveRead2 final : public SampleReader {
public:
    explicit CInstPolyWaveRead2(const Placement& placement) : SampleReader(placement, CMem::kMono) { WriteCode(); }

private:
    int RowLengthOf(const CMem& mem) const override { return mem.FrameSize(); }
};

/// Reads only on every 2nd, 4th... 4,096th sample, and gives a mono wave to the left side only.
class CInstPolyWaveReadHop final : public SampleReader {
public:
    explicit CInstPolyWaveReadHop(const Placement& placement) : SampleReader(placement, CMem::kMono) { WriteCode(); }

    void Refresh() override;
    void L2R_Trigger(int id, int in) override;

private:
    enum Input { kMem, kIndex, kHop };

    int RowLengthOf(const CMem& mem) const override { return mem.FrameSize(); }
    std::string Text() const override;
    /// Answers whether the code has changed.
    bool ReadHop(int id);

    int m_hop = 0; ///< the power of two
};

/// Reads bytes or integers. Of a stereo mem, it reaches only the first half.
class RawReader : public MemStream {
protected:
    enum Input { kMem, kIndex };

    RawReader(const Placement& placement, int elementSize, const char* fetch);

private:
    int CountElements(const CMem& mem) const final { return mem.Size() / m_elementSize / mem.FrameSize(); }
    std::string Text() const final;

    int m_elementSize;
    const char* m_fetch;
};

/// From 0 to 255, as a float.
struct CInstPolyWaveReadByte : RawReader {
    explicit CInstPolyWaveReadByte(const Placement& placement);
};

/// A byte's high half on the left, its low half on the right.
struct CInstPolyWaveReadNibbles : RawReader {
    explicit CInstPolyWaveReadNibbles(const Placement& placement);
};

struct CInstPolyWaveReadInt : RawReader {
    explicit CInstPolyWaveReadInt(const Placement& placement);
};
