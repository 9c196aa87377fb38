#include "engine/devices/audio/asio_selector.h"

#include "engine/devices/audio/synth_audio.h"
#include "model/messages/mouse_message.h"
#include "platform/drawing/graphics.h"
#include "platform/files/archive.h"

namespace {

/// As many as a link's record can tell apart.
constexpr int kMostConnectors = 256;

// In grid squares.
constexpr int kButtonRows = 2;
constexpr float kButtonSize = 1.6f;
constexpr float kButtonFromRight = 2.1f;

struct ButtonColours {
    Colour disc, glyph;
};
constexpr ButtonColours kEnabledButton{{0xFF808080}, kWhite};
constexpr ButtonColours kDisabledButton{{0xFF737373}, {0xFFC0C0C0}};

/// A spanner on a disc: two open jaws and the handle between them.
void DrawButton(Graphics& graphics, const RectF& square, const ButtonColours& colours)
{
    constexpr float kJawSweep = 240;
    const float unit = square.width / kButtonSize;
    const Pen pen{colours.glyph, 0.1f * unit};
    const PointF axis = Direction(-45) * unit;
    const auto jaw = [&](PointF centre) { return RectF{centre.x, centre.y}.Inflated(0.22f * unit); };

    graphics.FillEllipse(colours.disc, square);
    graphics.DrawArc(pen, jaw(square.Centre() + axis * 0.45f), 15, kJawSweep);
    graphics.DrawArc(pen, jaw(square.Centre() - axis * 0.45f), 185, kJawSweep);
    graphics.DrawLine(pen, square.Centre() - axis * 0.23f, square.Centre() + axis * 0.23f);
}

} // namespace

template <class Side>
AsioSelector<Side>::AsioSelector(const Placement& placement) : AudioSelector(placement, DeviceKind::Driver)
{
    AsioSelector::FillOptions();
}

// The driver

template <class Side>
void AsioSelector<Side>::FillOptions()
{
    SetOptions(AsioGetDriverNames());
}

template <class Side>
void AsioSelector<Side>::JoinDriver()
{
    if (HasDevice())
        Audio().StartAsio(GetSelection());
    else if (Audio().IsAsioSelected())
        Audio().StartAsio(Audio().GetAsioDeviceIndex());
}

template <class Side>
void AsioSelector<Side>::SelectDevice(int driver)
{
    Select(driver);
    RedrawList();
}

template <class Side>
void AsioSelector<Side>::StopDevice()
{
    Audio().StopAsio(SynthAudio::Selection::Clear);
}

template <class Side>
void AsioSelector<Side>::Refresh()
{
    AudioSelector::Refresh();
    RefreshChannels();
}

// The channels

template <class Side>
const std::vector<std::unique_ptr<Side>>& AsioSelector<Side>::Channels() const
{
    if constexpr (kIsInput)
        return Outputs();
    else
        return Inputs();
}

template <class Side>
void AsioSelector<Side>::AppendChannel()
{
    auto channel = std::make_unique<Side>(*this, Pin{ConnectorType::Mono});
    channel->SetPinOffset({kIsInput ? static_cast<int>(GetBodyWidth()) : 0, RowCentre(Channels().size())});
    if constexpr (kIsInput)
        AddOutput(std::move(channel));
    else
        AddInput(std::move(channel));
}

template <class Side>
Side* AsioSelector<Side>::GetChannel(int index)
{
    while (index < kMaxAsioChannels && index >= std::ssize(Channels()))
        AppendChannel();
    return index >= 0 && index < std::ssize(Channels()) ? Channels()[index].get() : nullptr;
}

template <class Side>
void AsioSelector<Side>::FitChannels(int count)
{
    while (std::ssize(Channels()) < count)
        AppendChannel();
    while (std::ssize(Channels()) > count && !Channels().back()->IsLinked()) { // no link is lost to another driver
        if constexpr (kIsInput)
            Drop(TakeOutput(OutputCount() - 1));
        else
            Drop(TakeInput(InputCount() - 1));
    }
}

template <class Side>
void AsioSelector<Side>::RefreshChannels()
{
    if (!IsLive() || !AsioRunsFor(Audio()))
        return;
    const int count = AsioGetChannelCount(kDirection);
    FitChannels(count);
    for (const auto& channel : Channels()) {
        const bool exists = channel->GetIndex() < count;
        channel->SetType(exists ? ConnectorType::Mono : ConnectorType::Template);
        channel->SetName(exists ? AsioGetChannelName(kDirection, channel->GetIndex()) : "*not applicable");
    }
}

template <class Side>
void AsioSelector<Side>::SaveExtra(ArchiveWriter& archive)
{
    AudioSelector::SaveExtra(archive);
    archive.WriteI32(Channels().size());
}

template <class Side>
void AsioSelector<Side>::LoadExtra(ArchiveReader& archive, int version)
{
    AudioSelector::LoadExtra(archive, version);
    const int count = std::max(archive.ReadI32(), 0);
    if (count > kMostConnectors)
        throw ArchiveError("An ASIO component has more channels than a schematic file can name.");
    FitChannels(count);
}

// The body

template <class Side>
int AsioSelector<Side>::GetListRows() const
{
    return std::max(RowCentre(Channels().size()), AudioSelector::GetListRows() + kButtonRows);
}

template <class Side>
RectF AsioSelector<Side>::GetButtonRect() const
{
    return {GetBodyWidth() - kButtonFromRight, static_cast<float>(GetListRows() - kButtonRows), kButtonSize,
            kButtonSize};
}

template <class Side>
void AsioSelector<Side>::Draw(Graphics& graphics, float zoom)
{
    AudioSelector::Draw(graphics, zoom);
    const RectF button = GetButtonRect().Moved(ToPointF(GetPos()));
    DrawButton(graphics, button.Scaled(zoom), HasDevice() ? kEnabledButton : kDisabledButton);
}

template <class Side>
bool AsioSelector<Side>::IsClickArea(PointF at)
{
    return HitsButton(at) || AudioSelector::IsClickArea(at);
}

template <class Side>
void AsioSelector<Side>::OnSchematicClick(CMouseMsg& message)
{
    if (message.code != MouseCode::LeftDown || !HitsButton(message.point - ToPointF(GetPos())))
        return AudioSelector::OnSchematicClick(message);
    AsioShowControlPanel();
    OnControlPanelClosed();
}

template class AsioSelector<CInstInput>;
template class AsioSelector<CInstOutput>;
