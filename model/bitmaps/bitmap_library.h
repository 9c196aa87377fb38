#pragma once

#include "model/bitmaps/bitmap.h"

#include <vector>

class ArchiveReader;
class ArchiveWriter;

/// The pictures that a file's records name by number. The file holds each once, ahead of the records.
class BitmapLibrary {
public:
    /// No picture has the number -1, and one that isn't listed yet is listed now.
    int IndexOf(const SharedBitmap& bitmap);
    /// Null where there is none.
    SharedBitmap GetAt(int index) const;
    void Clear() { m_bitmaps.clear(); }

    void SaveBin(ArchiveWriter& archive) const;
    void LoadBin(ArchiveReader& archive);

    bool operator==(const BitmapLibrary&) const = default;

private:
    std::vector<SharedBitmap> m_bitmaps;
};
