#include "model/bitmaps/stored_image.h"

#include "platform/files/archive.h"

void StoredImage::Save(ArchiveWriter& archive, ImageFormat format)
{
    if (m_editionInFile != image.GetEdition() || RecogniseImageFormat(m_file) != format) {
        m_file = image.Encode(format);
        m_editionInFile = image.GetEdition();
    }
    archive.WriteI32(m_file.size());
    archive.WriteBytes(m_file);
}

void StoredImage::Load(ArchiveReader& archive)
{
    const ByteSpan file = archive.ReadBytes(archive.ReadCount(1));
    image = Image::Decode(file, Image::Alpha::Straight);
    m_file = image.IsNull() ? Bytes() : Bytes(file.begin(), file.end());
    m_editionInFile = image.GetEdition();
}

void StoredImage::SaveIfWanted(ArchiveWriter& archive, std::optional<ImageFormat> format)
{
    const bool isWanted = format && !image.IsNull();
    archive.WriteBool(isWanted);
    if (isWanted)
        Save(archive, *format);
}

void StoredImage::LoadIfThere(ArchiveReader& archive)
{
    *this = {};
    if (archive.ReadBool())
        Load(archive);
}
