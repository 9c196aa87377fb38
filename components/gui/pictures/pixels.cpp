#include "components/gui/pictures/pixels.h"

void CInstGetPixel::L2R_Trigger(int id, int in)
{
    const Image picture = in == kGet ? ::PullPicture(In(kPicture), id) : Image();
    if (picture.IsNull())
        return;
    const Point at{In(kX).GetInt(id), In(kY).GetInt(id)};
    const bool isInside = at.x >= 0 && at.y >= 0 && at.x < picture.Width() && at.y < picture.Height();
    m_colour = isInside ? picture.Pixel(at.x, at.y) : kBlack;
    TriggerOutputs(id);
}

void CInstSetPixel::L2R_Trigger(int id, int in)
{
    if (in != kSet)
        return;
    const Point at{In(kX).GetInt(id), In(kY).GetInt(id)};
    const std::optional<Colour> colour = In(kColour).GetColor(id);
    // What a source offers is its own and no constant; components that share the pixels keep the old ones.
    if (auto* picture = const_cast<Image*>(In(kPicture).GetBitmap(id)); picture && colour)
        picture->SetPixel(at.x, at.y, *colour);
}

void CInstBitmapToARGB::Refresh()
{
    const std::vector<Colour> pixels = PullPicture().Pixels();
    if (pixels.empty())
        return;
    for (int out = 0; const auto channelOf : {&Colour::Alpha, &Colour::Red, &Colour::Green, &Colour::Blue}) {
        m_channels[out].resize(pixels.size());
        std::ranges::transform(pixels, m_channels[out++].begin(), channelOf);
    }
    const int id = NewTriggerId();
    for (int out = 0; out < std::ssize(m_channels); ++out)
        Out(out).SendTrigger(id);
}

const IntArray* CInstBitmapToARGB::R2L_GetIntArray(int, int out)
{
    return out < std::ssize(m_channels) ? &m_channels[out] : nullptr; // a file may link its Trigger to anything
}

void CInstARGBtoBitmap::L2R_Trigger(int id, int)
{
    if (!m_trigger.Enter(id))
        return;
    m_held.image = Compose();
    TriggerOutputs(id);
}

Image CInstARGBtoBitmap::Compose() const
{
    const Size size{In(kWidth).GetInt(NewTriggerId()), In(kHeight).GetInt(NewTriggerId())};
    const size_t count = int64_t{size.width} * size.height; // a negative one is too large

    std::vector<Colour> pixels;
    for (const int in : {kAlpha, kRed, kGreen, kBlue}) {
        const IntArray* channel = In(in).GetIntArray(NewTriggerId());
        if (!channel || channel->size() < count)
            return {};
        pixels.resize(count);
        for (size_t i = 0; i < count; ++i)
            pixels[i].argb = pixels[i].argb << 8 | std::clamp((*channel)[i], 0, 255);
    }
    return {size, pixels};
}
