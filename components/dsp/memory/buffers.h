#pragma once

/// Components that make one mem.

#include "components/dsp/memory/mem_owner.h"

/// Zeros, to record into. What it holds is saved with the schematic.
class CInstMemCreate final : public MemOwner {
public:
    using MemOwner::MemOwner;
    bool RecordHolds(int in) const override { return in != kStereo; }

    /// The record doesn't say whether it is stereo, and a file has no links yet when it is read.
    void Refresh() override { L2R_Trigger(NewTriggerId(), kStereo); }
    void L2R_Trigger(int id, int in) override;
    void SaveExtra(ArchiveWriter& archive) override { SaveMem(archive, Counted::InBytes, GetMem()); }
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    enum Input { kSize, kCreate, kDelete, kStereo };

    int ReadChannels(int id) { return In(kStereo).GetBoolean(id) ? CMem::kStereo : CMem::kMono; }
};

/// A copy of an array. An empty one leaves the last mem as it is.
class ArrayToMem : public MemOwner {
public:
    using MemOwner::MemOwner;

    void Refresh() override { L2R_Trigger(NewTriggerId(), 0); }

protected:
    template <class Number>
    void Offer(int id, const std::vector<Number>* array)
    {
        if (array && !array->empty())
            Offer(id, {reinterpret_cast<const uint8_t*>(array->data()), array->size() * sizeof(Number)});
    }

private:
    void Offer(int id, ByteSpan bytes);
};

/// Floats, whether its input takes floats or integers.
struct CInstFloatArrayToMem final : ArrayToMem {
    using ArrayToMem::ArrayToMem;
    void L2R_Trigger(int id, int in) override;
};

struct CInstIntArrayToMem final : ArrayToMem {
    using ArrayToMem::ArrayToMem;
    void L2R_Trigger(int id, int in) override { Offer(id, In(0).GetIntArray(id)); }
};
