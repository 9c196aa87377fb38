#include "model/bitmaps/stored_image.h"

#include "model/file/record_context.h"
#include "platform/files/archive.h"

void StoredImage::Save(ArchiveWriter& archive, ImageFormat format)
{
    if (!m_file || m_editionInFile != image.GetEdition() || RecogniseImageFormat(*m_file) != format) {
        m_file = std::make_shared<const Bytes>(image.Encode(format));
        m_editionInFile = image.GetEdition();
    }
    if (TryToAttach(archive, {m_file, *m_file}))
        return;
    archive.WriteI32(m_file->size());
    archive.WriteBytes(*m_file);
}

void StoredImage::Load(ArchiveReader& archive)
{
    std::shared_ptr<const Bytes> file = TryToReadAttached<Bytes>(archive);
    if (!file) {
        const ByteSpan bytes = archive.ReadBytes(archive.ReadCount(1));
        file = std::make_shared<const Bytes>(bytes.begin(), bytes.end());
    }
    image = Image::Decode(*file);
    m_file = image.IsNull() ? nullptr : std::move(file);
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
