/// Pictures that are made of others, or painted by a View.
#pragma once

#include "components/gui/pictures/picture_component.h"

class CInstBitmapResize : public PictureHolder {
public:
    using PictureHolder::PictureHolder;

    void L2R_Trigger(int id, int in) override;

private:
    enum { kScale = 1, kResize };
};

/// "Bitmap Sample & Hold"
class CInstBitmapSH : public PictureHolder {
public:
    using PictureHolder::PictureHolder;

    void L2R_Trigger(int id, int in) override;
    bool RecordHolds(int) const override { return PullFormatToStore(kEncoder).has_value(); }
    void SaveExtra(ArchiveWriter& archive) override { m_held.SaveIfWanted(archive, PullFormatToStore(kEncoder)); }
    void LoadExtra(ArchiveReader& archive, int version) override { m_held.LoadIfThere(archive); }

private:
    enum { kStore = 1, kEncoder };
};

/// Has the drawing components behind its View output paint its picture.
class PictureCanvas : public PictureHolder {
public:
    using PictureHolder::PictureHolder;

protected:
    void PaintOver(Image picture, float zoom);
};

class CInstBitmapCreate : public PictureCanvas {
public:
    using PictureCanvas::PictureCanvas;

    void L2R_Trigger(int id, int in) override;

private:
    enum { kWidth, kHeight, kStep, kCreate };
};

/// "Draw to Bitmap"
class CInstBitmapToView : public PictureCanvas {
public:
    using PictureCanvas::PictureCanvas;

    void L2R_Trigger(int id, int in) override;

private:
    enum { kStep = 1 };
};
