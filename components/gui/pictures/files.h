/// Pictures from and to files. A file that can't be read leaves the old picture where it is.
#pragma once

#include "components/gui/pictures/picture_component.h"
#include "model/bitmaps/bitmap.h"

/// "Bitmap": its picture is saved with the schematic, in the library.
class CInstBitmapFile : public PictureHolder {
public:
    using PictureHolder::PictureHolder;
    bool RecordHolds(int) const override { return true; }

    void L2R_Trigger(int id, int in) override;
    CVLBitmap* R2L_GetVLBitmap(int id, int out) override { return Shared().get(); }
    int R2L_GetInt(int id, int out) override { return out == kWidth ? m_held.image.Width() : m_held.image.Height(); }

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    enum { kPath, kLoad };
    enum { kWidth = 1 };

    /// The schematic's entry for what it holds now. Set Pixel changes only what it holds, and so no other's picture.
    const SharedBitmap& Shared();
    void Take(SharedBitmap bitmap);

    SharedBitmap m_shared;
    int64_t m_sharedEdition = 0;
};

class CInstBitmapLoad : public PictureHolder {
public:
    using PictureHolder::PictureHolder;

    void L2R_Trigger(int id, int in) override;

private:
    enum { kPath, kLoad, kClear };
};

class CInstBitmapSave : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    bool CanRelink(int in) const override { return in != kSave; }
    void L2R_Trigger(int id, int in) override;

private:
    enum { kPath = 1, kSave, kEncoder };
};
