#pragma once

#include "model/bitmaps/bitmap.h"
#include "model/synth_service.h"
#include "platform/scope.h"

#include <vector>

class ArchiveReader;
class ArchiveWriter;
class CSynth;

/// A schematic's library of pictures, in which equal ones are one. A component's record names its picture by the index
/// here, and a file holds the library once.
///
/// The components own the pictures: one goes with the last SharedBitmap, and there is nothing to release.
class CBitmapStore : public SynthService {
    using Entries = std::vector<std::weak_ptr<CVLBitmap>>;

public:
    explicit CBitmapStore(CSynth&) {}

    /// The stored picture that has the same pixels, or else this one.
    SharedBitmap AddShared(CVLBitmap bitmap);

    /// For records. No picture has the index -1, and one that isn't listed yet is listed now.
    int IndexOf(const SharedBitmap& bitmap);
    SharedBitmap GetAt(int index) const;

    /// While this is held the library starts out empty, and so comes to list just what the records written meanwhile
    /// name, in their order.
    auto HideUnused()
    {
        struct Hidden {
            ScopedValue<Entries> entries;
            ScopedValue<bool> isBeingSaved;
        };
        return Hidden{{m_entries, {}}, {m_isBeingSaved, true}};
    }
    /// Only then do the indexes mean something to whoever reads the records later.
    bool IsBeingSaved() const { return m_isBeingSaved; }

    void SaveBin(ArchiveWriter& archive) const;
    void LoadBin(ArchiveReader& archive);
    /// Ends a load: the pictures that no record has asked for go.
    void RemoveUnused();

private:
    Entries m_entries;
    bool m_isBeingSaved = false;
    std::vector<SharedBitmap> m_loaded; ///< keeps them until the records have been read
};
