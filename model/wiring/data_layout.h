#pragma once

#include "platform/weak_ref.h"

#include <utility>
#include <vector>

class CInstOutput;

/// Takes the values of controls into the data that running code reads.
class ControlSink : public Watchable {
public:
    /// Into all four lanes, without waiting for the audio thread.
    virtual void SetFloatAtOffset(int offset, float value) = 0;

protected:
    ~ControlSink() = default;
};

/// The plan of a data block, as one allocation pass draws it up.
class DataLayout {
public:
    /// Four lanes of 32 bits.
    static constexpr int kSlot = 16;

    explicit DataLayout(int firstFree) : m_size(firstFree) {}

    /// Answers the offset.
    int Allocate(int bytes) { return std::exchange(m_size, m_size + bytes); }
    int Size() const { return m_size; }

    /// A slot for a Float, Int or Boolean output. It has no code: it writes its value there whenever it changes.
    int AllocateControl(CInstOutput& output) { return m_controls.emplace_back(&output, Allocate(kSlot)).second; }

    /// Has every control of this plan write to the sink: now, and at each trigger for as long as both live.
    /// Call it before the schematic changes again.
    void FeedControlsTo(ControlSink& sink) const;

private:
    int m_size;
    std::vector<std::pair<CInstOutput*, int>> m_controls;
};
