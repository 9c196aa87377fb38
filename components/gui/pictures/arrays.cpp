#include "components/gui/pictures/arrays.h"

#include "components/named_files.h"
#include "platform/files/archive.h"

namespace {

constexpr size_t kMostPictures = 1 << 16;

} // namespace

void PictureArray::L2R_Trigger(int, int in)
{
    if (in == kClear)
        m_pictures.clear();
    if (in != kSet)
        return;

    const size_t index = In(kIndex).GetInt(NewTriggerId()); // a negative one is too large
    if (const std::optional<Image> entry = PullEntry(); entry && index < kMostPictures) {
        m_pictures.resize(std::max(m_pictures.size(), index + 1));
        m_pictures[index].image = *entry;
    }
    TriggerValues();
}

void PictureArray::SaveExtra(ArchiveWriter& archive)
{
    const std::optional<ImageFormat> format = PullFormatToStore(kEncoder);
    archive.WriteI32(m_pictures.size());
    for (StoredImage& picture : m_pictures)
        picture.SaveIfWanted(archive, format);
}

/// An empty entry keeps its place, or the pictures behind it would answer to other indexes.
void PictureArray::LoadExtra(ArchiveReader& archive, int)
{
    const size_t count = archive.ReadCount(1);
    if (count > kMostPictures)
        throw ArchiveError("A bitmap array has too many entries.");
    m_pictures.resize(count);
    for (StoredImage& picture : m_pictures)
        picture.LoadIfThere(archive);
}

std::optional<Image> CInstBitmapArray::PullEntry() const
{
    const Image picture = ReadPicture(PullPath(In(kSource)));
    return picture.IsNull() ? std::nullopt : std::optional(picture);
}

// Bitmap Get At

bool CInstBitmapGetAt::TakeEntry()
{
    const size_t index = In(kIndex).GetInt(NewTriggerId());
    const BitmapArray* pictures = In(kArray).GetBitmapArray(NewTriggerId());
    if (!pictures || index >= pictures->size() || (*pictures)[index].image.IsNull())
        return false;
    m_held.image = (*pictures)[index].image;
    return true;
}

void CInstBitmapGetAt::L2R_Trigger(int id, int in)
{
    if (in == kGet && TakeEntry())
        TriggerOutputs(id);
}

void CInstBitmapGetAt::Refresh()
{
    if (TakeEntry())
        TriggerValues();
}
