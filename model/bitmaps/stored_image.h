#pragma once

#include "platform/drawing/image.h"

class ArchiveReader;
class ArchiveWriter;

/// A picture that lies in its component's own record. It is encoded once for each change, so that saving is quick and
/// a JPEG doesn't get worse with every save.
class StoredImage {
public:
    Image image;

    /// A length and so many bytes; 0 for a null image.
    void Save(ArchiveWriter& archive, ImageFormat format);
    void Load(ArchiveReader& archive);
    /// The same behind a flag, which is all there is without a picture or without a format. Undo needs no format.
    void SaveIfWanted(ArchiveWriter& archive, std::optional<ImageFormat> format);
    void LoadIfThere(ArchiveReader& archive);

private:
    Bytes m_file;
    int64_t m_editionInFile = 0;
};

/// What travels on Bitmap Array connectors. An entry may hold a null image.
struct BitmapArray : std::vector<StoredImage> {};
