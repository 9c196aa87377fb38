#pragma once

#include "model/bitmaps/stored_image.h"
#include "model/inst.h"

/// The picture at a Bitmap input, in whichever way it is offered; null for none. It shares its pixels with the
/// source's.
Image PullPicture(CInstInput& input, int id);

/// The base of the components that do something with pictures when they are told to.
class PictureComponent : public CInst {
public:
    using CInst::CInst;

protected:
    static constexpr int kPicture = 0;

    Image PullPicture() const { return ::PullPicture(In(kPicture), NewTriggerId()); }
    /// PNG unless the input names another.
    ImageFormat PullFormat(int in) const;
    /// For a record: nothing when the input says "none".
    std::optional<ImageFormat> PullFormatToStore(int in) const;

    /// Null when there is no such file, or it can't be read; the user is told of the latter.
    static Image ReadPicture(const std::string& path);

    /// Triggers all its outputs but a View, each with an id of its own.
    void TriggerValues() const;
};

/// One that offers a picture of its own.
class PictureHolder : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    const Image* R2L_GetBitmap(int id, int out) override { return m_held.image.IsNull() ? nullptr : &m_held.image; }

protected:
    void Hold(const Image& picture)
    {
        m_held.image = picture;
        TriggerValues();
    }

    StoredImage m_held;
};
