/*
 * Writes a picture either as an attachment to the archive or as an encoded file, whose bytes are
 * kept for the next save.
 */
#include "model/bitmaps/stored_image.h"

#include "model/file/record_context.h"
#include "platform/files/archive.h"

void StoredImage::Save(ArchiveWriter& archive, ImageFormat format)
{
    if (TryToAttach(archive, {std::make_shared<const Image>(image), image.GetMemory()}, 0))
        return;
    // The kept bytes serve again only if the picture's edition and the wanted format both match; a
    // switch from PNG to JPEG encodes anew.
    if (m_editionInFile != image.GetEdition() || RecogniseImageFormat(m_file) != format) {
        m_file = image.Encode(format);
        m_editionInFile = image.GetEdition();
    }
    archive.WriteI32(m_file.size());
    archive.WriteBytes(m_file);
}

void StoredImage::Load(ArchiveReader& archive)
{
    if (const auto attached = TryToReadAttached<Image>(archive)) {
        image = *attached;
        return;
    }
    const ByteSpan file = archive.ReadBytes(archive.ReadCount(1));
    image = Image::Decode(file);
    // Bytes that don't decode are dropped, so a later save doesn't write them back.
    m_file = image.IsNull() ? Bytes() : Bytes(file.begin(), file.end());
    m_editionInFile = image.GetEdition();
}

void StoredImage::SaveIfWanted(ArchiveWriter& archive, std::optional<ImageFormat> format)
{
    // Undo keeps the picture even without a format, and then falls back to PNG.
    const bool isWanted = (format || IsFor(RecordContext::Purpose::Undo, archive)) && !image.IsNull();
    archive.WriteBool(isWanted);
    if (isWanted)
        Save(archive, format.value_or(ImageFormat::Png));
}

void StoredImage::LoadIfThere(ArchiveReader& archive)
{
    if (archive.ReadBool())
        Load(archive);
    else
        image = {};
}
