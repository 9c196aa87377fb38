#include "model/bitmaps/bitmap_store.h"

#include "platform/files/archive.h"

#include <algorithm>

SharedBitmap CBitmapStore::AddShared(CVLBitmap bitmap)
{
    if (m_loaded.empty()) // during a load, the indexes must hold
        RemoveUnused();
    for (const auto& entry : m_entries)
        if (SharedBitmap stored = entry.lock(); stored && stored->IsSameImage(bitmap))
            return stored;

    auto added = std::make_shared<CVLBitmap>(std::move(bitmap));
    m_entries.push_back(added);
    return added;
}

int CBitmapStore::IndexOf(const SharedBitmap& bitmap)
{
    if (!bitmap)
        return -1;
    const size_t index = std::ranges::find(m_entries, bitmap, &std::weak_ptr<CVLBitmap>::lock) - m_entries.begin();
    if (index == m_entries.size())
        m_entries.push_back(bitmap);
    return index;
}

SharedBitmap CBitmapStore::GetAt(int index) const
{
    return index >= 0 && index < std::ssize(m_entries) ? m_entries[index].lock() : nullptr;
}

void CBitmapStore::SaveBin(ArchiveWriter& archive) const
{
    archive.WriteI32(m_entries.size());
    for (const auto& entry : m_entries) {
        const SharedBitmap bitmap = entry.lock();
        const Bytes png = bitmap ? bitmap->GetImage().EncodePng() : Bytes();
        archive.WriteI32(png.size());
        archive.WriteBytes(png);
    }
}

void CBitmapStore::LoadBin(ArchiveReader& archive)
{
    // An entry without an image keeps its place, or every later index would name the wrong picture.
    m_loaded.resize(archive.ReadCount(sizeof(int32_t)));
    for (SharedBitmap& bitmap : m_loaded)
        if (const ByteSpan png = archive.ReadBytes(archive.ReadCount(1)); !png.empty())
            bitmap = std::make_shared<CVLBitmap>(Image::Decode(png));
    m_entries.assign(m_loaded.begin(), m_loaded.end());
}

void CBitmapStore::RemoveUnused()
{
    m_loaded.clear();
    std::erase_if(m_entries, [](const auto& entry) { return entry.expired(); });
}
