#include "components/data/routing/bus_box.h"

#include "catalogue/palette.h"
#include "catalogue/shape.h"
#include "catalogue/symbol.h"
#include "model/synth.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"
#include "platform/drawing/labels.h"
#include "platform/files/archive.h"
#include "platform/text/encoding.h"
#include "platform/text/text.h"

namespace {

constexpr int kVersionWithWidth = 91;
constexpr float kWidest = 255;
/// Up to here there is no room for the word "Bus".
constexpr float kWidestWithShortTitle = 8;

} // namespace

CInstBusBox::CInstBusBox(const Placement& placement, Side side, FirstChannel first)
    : CInstGrowing(placement), m_first(first), m_branches(*this, side)
{
}

// The names

void CInstBusBox::ParseChannelNames()
{
    m_parsed = true;
    m_names = SplitString(ToUtf8(Trim(In(kNames).GetString(NewTriggerId()))), ",");
    m_names.resize(std::min<size_t>(m_names.size(), kMostBranches));
    m_branches.GrowTo(m_names.size());
}

const StringArray& CInstBusBox::Names()
{
    if (!m_parsed)
        ParseChannelNames();
    return m_names;
}

// The branches

CInstInput* CInstBusBox::GetInput(int index)
{
    if (m_branches.AreInputs())
        m_branches.GrowTo(index);
    return CInst::GetInput(index);
}

CInstOutput* CInstBusBox::GetOutput(int index)
{
    if (!m_branches.AreInputs())
        m_branches.GrowTo(index + 1);
    return CInst::GetOutput(index);
}

void CInstBusBox::Refresh()
{
    const StringArray before = m_names;
    ParseChannelNames();
    FollowLinks(-1);
    if (m_names != before)
        GetSynth().Redraw(); // the links of its channels may have another colour now
}

void CInstBusBox::FollowLinks(int changed)
{
    m_branches.GrowTo(changed + 1);
    m_branches.Resize(ChannelCount());
    for (int branch = 0; branch < m_branches.Count(); ++branch) {
        const bool isChannel = branch < ChannelCount();
        m_branches[branch].SetName(isChannel ? m_names[branch] : "*not applicable");
    }
    SettleType();
}

void CInstBusBox::SettleType()
{
    for (int branch = 0; branch < m_branches.Count(); ++branch) {
        Wire wire;
        if (branch < ChannelCount())
            m_branches.AreInputs() ? wire.AddSourcesOf(In(branch + 1)) : wire.AddConsumersOf(Out(branch));
        SetType(branch, wire.TypeFor(m_branches[branch].GetType()));
    }
}

void CInstBusBox::SetType(int channel, ConnectorType type)
{
    m_branches.SetType(channel, type);
    Aerial(channel).SetType(IsCompiled(type) ? type : ConnectorType::Template); // a Template converts no values
}

// The ways through

CInstInput* CInstBusBox::InputBehind(int out)
{
    return HasChannel(out - m_first.out) ? &FedSide(out - m_first.out) : nullptr;
}

CInstOutput* CInstBusBox::OutputBehind(int in)
{
    return HasChannel(in - m_first.in) ? &FeedingSide(in - m_first.in) : nullptr;
}

void CInstBusBox::L2R_AnnounceTrigger(int id, int in)
{
    in < m_first.in ? CInst::L2R_AnnounceTrigger(id, in) : CInstRelay::L2R_AnnounceTrigger(id, in);
}

void CInstBusBox::R2L_GetSources(Wire& wire, int out)
{
    if (out < m_first.out)
        return CInst::R2L_GetSources(wire, out);
    wire.relays.push_back(this);
    wire.comesByName = true;
    if (CInstInput* behind = InputBehind(out); behind && wire.goesAllTheWay)
        wire.AddSourcesOf(*behind);
}

void CInstBusBox::L2R_GetConsumers(Wire& wire, int in)
{
    if (in < m_first.in)
        return CInst::L2R_GetConsumers(wire, in);
    wire.relays.push_back(this);
    if (CInstOutput* behind = OutputBehind(in); behind && wire.goesAllTheWay)
        wire.AddConsumersOf(*behind);
}

void CInstBusBox::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        for (int channel = 0; channel < m_branches.Count(); ++channel)
            FeedingSide(channel).ReLinkAll(id);
}

void CInstBusBox::R2L_SetInOutType(int id, ConnectorType type, int out)
{
    if (out < m_first.out && !IsOpenStream(type)) // meant for a stream that is linked to the same input as the bus
        return;
    ForEachChannel(out, [&](int channel) {
        if (!m_typeRequests[channel].Enter(id))
            return;
        SetType(channel, AdaptStream(m_branches[channel].GetType(), type));
        FedSide(channel).SetInOutType(id, type);
    });
}

// The record and the body

void CInstBusBox::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteU8(m_branches.Count());
    archive.WriteFloat(GetBodySize().width);
}

void CInstBusBox::LoadExtra(ArchiveReader& archive, int version)
{
    if (m_parsed) // undo may have taken the names away
        ParseChannelNames();
    m_branches.Resize(std::max<int>(archive.ReadU8(), m_names.size()));
    if (version >= kVersionWithWidth)
        SetBodyWidth(std::min(std::max(kUsualWidth, archive.ReadFloat()), kWidest)); // in this order for a NaN
}

void CInstBusBox::SetWidth(Size size)
{
    SetBodyWidth(std::clamp(size.width - 2.0f, kUsualWidth, kWidest));
}

void CInstBusBox::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    const float width = GetBodySize().width;
    DrawPinShadows(graphics, zoom, at);
    DrawGrownBox(graphics, zoom, at, GetBodySize());
    for (int branch = 0; branch < m_branches.Count(); ++branch)
        DrawTag(graphics, zoom, at, branch);
    DrawConnectors(graphics, zoom, at);

    const RectF band{at.x, at.y, width, 1.5f};
    const std::string title = (width > kWidestWithShortTitle ? "Bus " : "") + std::string(GetSymbol().GetName());
    FillRoundRect(graphics, kWhite, band.Scaled(zoom), zoom);
    graphics.DrawStringAt(title, {.size = 1.1f * zoom}, kBlack, PointF{band.Centre().x, at.y + 0.125f} * zoom,
                          {Alignment::Centre});
    DrawLabel(graphics, zoom, at);
}

void CInstBusBox::DrawTag(Graphics& graphics, float zoom, PointF at, int branch) const
{
    const float width = GetBodySize().width, top = m_branches[branch].GetPinOffset().y - 0.8f;
    const RectF tag =
        (m_branches.AreInputs() ? RectF{0.7f, top, width - 1.7f, 1.6f} : RectF{1.2f, top, width - 1.9f, 1.6f});
    const RectF pixels = tag.Moved(at).Scaled(zoom);
    graphics.FillPath(palette::kGrey, TabPath(pixels, m_branches.AreInputs() ? RoundEnd::Right : RoundEnd::Left));

    const Font font{.size = 0.8f * zoom * kPixelsPerPoint};
    const std::string name = branch < std::ssize(m_names) ? m_names[branch] : "*n/a";
    graphics.DrawStringAt(Shortened(name, font, pixels.width - 0.65f * zoom), font, kWhite,
                          pixels.TopLeft() + PointF{0.4f, 0.06f} * zoom);
}
