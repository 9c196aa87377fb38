/// Pictures as numbers: their size, single pixels, and their four channels.
#pragma once

#include "components/gui/pictures/picture_component.h"

#include <array>

class CInstBitmapSize : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    void L2R_Trigger(int id, int in) override { TriggerOutputs(id); }
    int R2L_GetInt(int id, int out) override { return out == kWidth ? PullPicture().Width() : PullPicture().Height(); }

private:
    enum { kWidth, kHeight };
};

class CInstGetPixel : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    void L2R_Trigger(int id, int in) override;
    std::optional<Colour> R2L_GetColor(int id, int out) override { return m_colour; }

private:
    enum { kX = 1, kY, kGet };

    Colour m_colour = kBlack;
};

/// Changes the picture that its source holds, and doesn't tell.
class CInstSetPixel : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    void L2R_Trigger(int id, int in) override;

private:
    enum { kX = 1, kY, kColour, kSet };
};

/// Alpha, red, green and blue, each from 0 to 255 and row by row.
class CInstBitmapToARGB : public PictureComponent {
public:
    using PictureComponent::PictureComponent;

    void L2R_Trigger(int id, int in) override { Refresh(); }
    void Refresh() override;
    const IntArray* R2L_GetIntArray(int id, int out) override;

private:
    std::array<IntArray, 4> m_channels;
};

/// The way back. It has a picture while all four arrays hold a value for every pixel.
class CInstARGBtoBitmap : public PictureHolder {
public:
    using PictureHolder::PictureHolder;

    void L2R_Trigger(int id, int in) override;
    void OnInputLinksChanged(int in) override { Refresh(); }
    void Refresh() override { L2R_Trigger(NewTriggerId(), 0); }

private:
    enum { kWidth, kHeight, kAlpha, kRed, kGreen, kBlue };

    Image Compose() const;

    OncePerId m_trigger;
};
