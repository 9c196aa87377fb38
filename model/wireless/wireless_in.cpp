#include "model/wireless/wireless_in.h"

#include "model/panel/gui_object.h"
#include "model/synth.h"
#include "model/wireless/wireless_out.h"
#include "platform/files/archive.h"

namespace {

constexpr int kVersionWithOrderIndex = 58;

} // namespace

std::vector<CInstWirelessOut*> CInstWirelessIn::Sources() const
{
    std::vector<CInstWirelessOut*> sources;
    for (const CLink* link : m_aerial.Links())
        sources.push_back(&static_cast<CInstWirelessOut&>(link->Start().GetOwner()));
    return sources;
}

// The views that it feeds

InstList CInstWirelessIn::GuisDownstream() const
{
    InstList guis;
    Out(0).GetGuiInsts(NewTriggerId(), guis);
    return guis;
}

bool CInstWirelessIn::HasGuiInstDownstream(const CInst& gui) const
{
    return std::ranges::count(GuisDownstream(), &gui) > 0;
}

std::vector<RectF> CInstWirelessIn::CollectGuiRects() const
{
    std::vector<RectF> rects;
    for (const CInst* inst : GuisDownstream())
        if (const auto* gui = dynamic_cast<const CInstGuiObject*>(inst))
            rects.push_back(gui->GetGuiArea());
    return rects;
}

RectF CInstWirelessIn::GetDownstreamGuiBounds() const
{
    std::optional<RectF> bounds;
    for (const RectF& rect : CollectGuiRects())
        bounds = bounds ? bounds->United(rect) : rect;
    return bounds.value_or(RectF{});
}

// Life

void CInstWirelessIn::Unregister()
{
    for (CInstWirelessOut* source : Sources())
        source->RemoveIn(*this);
}

void CInstWirelessIn::Register()
{
    for (const auto& peer : m_peers)
        if (auto* source = static_cast<CInstWirelessOut*>(peer.Get()))
            if (source->IsLive() && source->Matches(*this))
                source->InsertIn(*this, m_orderIndex);
}

void CInstWirelessIn::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteU8(static_cast<uint8_t>(GetType()));
    SaveOrigin(archive);
    archive.WriteI16(m_orderIndex);
}

void CInstWirelessIn::LoadExtra(ArchiveReader& archive, int version)
{
    LoadType(archive.ReadU8(), archive, version);
    if (version >= kVersionWithOrderIndex)
        m_orderIndex = archive.ReadI16();
}

void CInstWirelessIn::OnOutputLinksChanged(int)
{
    if (Out(0).IsLinked())
        NameAfter(Out(0).Links().front()->End().GetOwner());
}

bool CInstWirelessIn::R2L_GetBoolean(int id, int)
{
    return IsConnected() && m_aerial.Links().front()->Start().GetOwner().In(0).GetBoolean(id);
}
