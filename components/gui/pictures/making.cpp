#include "components/gui/pictures/making.h"

#include "model/messages/draw_request.h"
#include "platform/drawing/graphics.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"

void CInstBitmapResize::L2R_Trigger(int, int in)
{
    const Image source = in == kResize ? PullPicture() : Image();
    if (source.IsNull())
        return;
    const float scale = In(kScale).GetFloat(NewTriggerId());
    Hold(source.Resized({TruncateToInt(source.Width() * scale), TruncateToInt(source.Height() * scale)}));
}

void CInstBitmapSH::L2R_Trigger(int, int in)
{
    if (in == kStore)
        Hold(PullPicture());
}

void PictureCanvas::PaintOver(Image picture, float zoom)
{
    constexpr int kView = 1;
    m_held.image = picture; // for a picture that is drawn into itself
    {
        Graphics graphics(picture);
        Out(kView).Draw(NewTriggerId(), {graphics, zoom});
    }
    Hold(picture);
}

void CInstBitmapCreate::L2R_Trigger(int, int in)
{
    if (in != kCreate)
        return;
    const Size size{In(kWidth).GetInt(NewTriggerId()), In(kHeight).GetInt(NewTriggerId())};
    PaintOver(Image(size), In(kStep).GetFloat(NewTriggerId()));
}

void CInstBitmapToView::L2R_Trigger(int, int)
{
    if (const Image source = PullPicture(); !source.IsNull())
        PaintOver(source, In(kStep).IsLinked() ? In(kStep).GetFloat(NewTriggerId()) : GetAppSettings().defaultZoom);
}
