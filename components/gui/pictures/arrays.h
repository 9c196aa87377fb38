/// Arrays of pictures, which are saved with the schematic.
#pragma once

#include "components/gui/pictures/picture_component.h"

class PictureArray : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    void L2R_Trigger(int id, int in) override;
    bool RecordHolds(int) const override { return PullFormatToStore(kEncoder).has_value(); }
    const BitmapArray* R2L_GetBitmapArray(int id, int out) override { return &m_pictures; }

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

protected:
    enum { kSource, kIndex, kSet, kEncoder, kClear };

private:
    /// Nothing leaves the array as it is.
    virtual std::optional<Image> PullEntry() const = 0;

    BitmapArray m_pictures;
};

/// "Bitmap Array from File"
class CInstBitmapArray : public PictureArray {
public:
    using PictureArray::PictureArray;

private:
    std::optional<Image> PullEntry() const override;
};

/// "Bitmap Array from Bitmap"
class CInstBitmapArray2 : public PictureArray {
public:
    using PictureArray::PictureArray;

private:
    std::optional<Image> PullEntry() const override { return PullPicture(); }
};

class CInstBitmapGetAt : public PictureHolder {
public:
    using PictureHolder::PictureHolder;

    void L2R_Trigger(int id, int in) override;
    void Refresh() override;

private:
    enum { kArray, kIndex, kGet };

    /// False when there is none at the index.
    bool TakeEntry();
};
