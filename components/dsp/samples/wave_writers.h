#pragma once

/// For each sample, lane 0 of the inputs goes into a mem at the index in lane 0. The outputs are those inputs.

#include "components/dsp/samples/mem_stream.h"

/// Says whether the voices may read waves ahead of it.
class MemWriter : public MemStream, public Recorder {
protected:
    explicit MemWriter(const Placement& placement) : MemStream(placement) {}

private:
    void AllocateExtra(DataLayout& layout) final
    {
        MemStream::AllocateExtra(layout);
        layout.AddRecorder(*this);
    }
    bool RecordsAlone() const noexcept final { return !IsUsedByVoices(); }
};

/// Writes a float for each of its outputs. An index below 0 counts as 0, and at one beyond the block nothing is
/// written.
class SampleWriter : public MemWriter {
public:
    explicit SampleWriter(const Placement& placement) : MemWriter(placement) { WriteCode(); }

private:
    int CountElements(const CMem& mem) const final { return mem.Floats().size() / OutputCount(); }
    std::string Text() const final;
};

struct CInstMonoWaveWrite : SampleWriter {
    using SampleWriter::SampleWriter;
};

struct CInstMonoWaveWrite1 : SampleWriter {
    using SampleWriter::SampleWriter;
};

/// Writes an integer's lowest byte. The index is held within the block.
class CInstMonoWaveWriteByte final : public MemWriter {
public:
    explicit CInstMonoWaveWriteByte(const Placement& placement) : MemWriter(placement) { WriteCode(); }

private:
    int CountElements(const CMem& mem) const override { return mem.Size(); }
    std::string Text() const override;
};
