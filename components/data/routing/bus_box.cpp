#include "components/data/routing/bus_box.h"

#include "catalogue/palette.h"
#include "catalogue/shape.h"
#include "catalogue/symbol.h"
#include "model/synth.h"
#include "model/wiring/wire.h"
#include "platform/drawing/labels.h"
#include "platform/files/archive.h"
#include "platform/text/text.h"

#include <numeric>

namespace {

constexpr int kVersionWithWidth = 91;
constexpr float kWidest = 255;
/// Up to here there is no room for the word "Bus".
constexpr float kWidestWithShortTitle = 8;

} // namespace

CInstBusBox::CInstBusBox(const Placement& placement, Side side) : CInstGrowing(placement), m_branches(*this, side)
{
    QueueAfterLoad();
}

// The names

void CInstBusBox::ParseChannelNames()
{
    m_parsed = true;
    m_names = SplitString(Trim(In(kNames).GetString(NewTriggerId())), ",");
    m_names.resize(std::min<size_t>(m_names.size(), kMostBranches));
    m_channelsByName.clear();
    for (int channel = 0; channel < std::ssize(m_names); ++channel)
        m_channelsByName[m_names[channel]].push_back(channel);
    m_branches.GrowTo(m_names.size());
}

const StringArray& CInstBusBox::Names()
{
    if (!m_parsed)
        ParseChannelNames();
    return m_names;
}

std::vector<int> CInstBusBox::ChannelsNamed(BusName name)
{
    Names();
    const auto found = m_channelsByName.find(name);
    return found != m_channelsByName.end() ? found->second : std::vector<int>();
}

std::vector<int> CInstBusBox::ChannelsNamedOrAll(BusName name)
{
    if (!name.empty())
        return ChannelsNamed(name);
    std::vector<int> all(ChannelCount());
    std::iota(all.begin(), all.end(), 0);
    return all;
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
    ParseChannelNames();
    FollowLinks(-1);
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
        m_branches.SetType(branch, wire.TypeFor(m_branches[branch].GetType()));
    }
}

void CInstBusBox::Compile()
{
    if (!GetSynth().IsLoading())
        GetSynth().Compile();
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
