/*
 * Numbers pictures by their place in a list, and writes that list as PNGs, each behind its length.
 * IndexOf may still add to the list, so the numbers must be asked for before SaveBin writes it.
 */
#include "model/bitmaps/bitmap_library.h"

#include "platform/files/archive.h"

#include <algorithm>

int BitmapLibrary::IndexOf(const SharedBitmap& bitmap)
{
    if (!bitmap)
        return -1;
    // Compares pointers, not pixels: two objects with equal pictures get two numbers.
    const size_t index = std::ranges::find(m_bitmaps, bitmap) - m_bitmaps.begin();
    if (index == m_bitmaps.size())
        m_bitmaps.push_back(bitmap);
    return index;
}

SharedBitmap BitmapLibrary::GetAt(int index) const
{
    return index >= 0 && index < std::ssize(m_bitmaps) ? m_bitmaps[index] : nullptr;
}

void BitmapLibrary::SaveBin(ArchiveWriter& archive) const
{
    archive.WriteI32(m_bitmaps.size());
    for (const SharedBitmap& bitmap : m_bitmaps) {
        // A null entry is written as length 0, which LoadBin takes as no image.
        const Bytes png = bitmap ? bitmap->GetPng() : Bytes();
        archive.WriteI32(png.size());
        archive.WriteBytes(png);
    }
}

void BitmapLibrary::LoadBin(ArchiveReader& archive)
{
    // An entry without an image keeps its place, or every later number would name the wrong picture.
    m_bitmaps.resize(archive.ReadCount(sizeof(int32_t)));
    for (SharedBitmap& bitmap : m_bitmaps)
        if (const ByteSpan png = archive.ReadBytes(archive.ReadCount(1)); !png.empty())
            bitmap = std::make_shared<CVLBitmap>(Image::Decode(png));
}
