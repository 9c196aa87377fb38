/*
 * Keeps only weak references, sweeps out the expired ones on each call, then looks for the same
 * object or image.
 */
#include "model/bitmaps/bitmap_store.h"

SharedBitmap CBitmapStore::AddShared(SharedBitmap bitmap)
{
    std::erase_if(m_entries, [](const auto& entry) { return entry.expired(); });
    for (const auto& entry : m_entries)
        if (SharedBitmap stored = entry.lock(); stored == bitmap || stored->IsSameImage(*bitmap))
            return stored;
    m_entries.push_back(bitmap);
    return bitmap;
}
