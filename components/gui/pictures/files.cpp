#include "components/gui/pictures/files.h"

#include "components/named_files.h"
#include "model/bitmaps/bitmap_store.h"
#include "model/file/record_context.h"
#include "model/synth.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"

namespace {

constexpr int kVersionWithLibrary = 79;

} // namespace

// Bitmap

const SharedBitmap& CInstBitmapFile::Shared()
{
    const Image& image = m_held.image;
    if (std::exchange(m_sharedEdition, image.GetEdition()) != image.GetEdition())
        Take(image.IsNull() ? nullptr : std::make_shared<CVLBitmap>(image));
    return m_shared;
}

void CInstBitmapFile::Take(SharedBitmap bitmap)
{
    m_shared = bitmap ? GetSynth().Service<CBitmapStore>().AddShared(std::move(bitmap)) : nullptr;
    m_held.image = m_shared ? m_shared->GetImage() : Image();
    m_sharedEdition = m_held.image.GetEdition();
}

void CInstBitmapFile::L2R_Trigger(int, int in)
{
    if (in != kLoad)
        return;
    const std::string path = PullPath(In(kPath));
    if (!FileExists(path))
        return Take(nullptr);
    if (const Image picture = ReadPicture(path); !picture.IsNull()) {
        Take(std::make_shared<CVLBitmap>(picture));
        TriggerValues();
    }
}

/// A record that goes without a library, as in a built-in module, holds the picture itself.
void CInstBitmapFile::SaveExtra(ArchiveWriter& archive)
{
    RecordContext* context = archive.Context();
    archive.WriteBool(context != nullptr);
    if (context)
        archive.WriteI32(context->pictures.IndexOf(Shared()));
    else
        m_held.Save(archive, ImageFormat::Png);
}

void CInstBitmapFile::LoadExtra(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithLibrary && archive.ReadBool()) {
        const int index = archive.ReadI32();
        return Take(archive.Context() ? archive.Context()->pictures.GetAt(index) : nullptr);
    }
    m_held.Load(archive);
}

// Bitmap Load

void CInstBitmapLoad::L2R_Trigger(int, int in)
{
    if (in == kClear) {
        m_held.image = {};
    } else if (in == kLoad) {
        const Image picture = ReadPicture(PullPath(In(kPath)));
        Hold(picture.IsNull() ? m_held.image : picture);
    }
}

// Bitmap Save

void CInstBitmapSave::L2R_Trigger(int, int in)
{
    const Image picture = in == kSave ? PullPicture() : Image();
    if (picture.IsNull())
        return;
    try {
        const std::string path = PullPath(In(kPath));
        const Bytes file = picture.Encode(PullFormat(kEncoder));
        if (file.empty())
            throw FileError("The picture could not be encoded for " + NativePath(path) + ".");
        if (!path.empty())
            WriteFile(path, file);
    } catch (const FileError& failure) {
        ShowMessage(failure.what());
    }
    TriggerValues();
}
