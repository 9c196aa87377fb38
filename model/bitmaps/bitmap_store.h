#pragma once

#include "model/bitmaps/bitmap.h"
#include "model/synth_service.h"

#include <vector>

class CSynth;

/// A schematic's pictures, in which equal ones are one. The components own them: one goes with the last SharedBitmap,
/// and there is nothing to release.
class CBitmapStore : public SynthService {
public:
    explicit CBitmapStore(CSynth&) {}

    /// The stored picture that has the same pixels, or else this one.
    SharedBitmap AddShared(SharedBitmap bitmap);

private:
    std::vector<std::weak_ptr<CVLBitmap>> m_entries;
};
