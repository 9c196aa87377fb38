// A module's record. Its fields came one by one, so reading it goes by the version of the data.

#include "catalogue/kinds.h"
#include "model/file/record_context.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/panel/module_gui.h"
#include "platform/files/archive.h"

namespace {

// The first versions that have:
constexpr int kVersionWithSyncId = 3;
constexpr int kVersionWithFlags = 67;
constexpr int kVersionWithAfterLoad = 101;

/// In this one a module recorded the version of its own links, where it now has its zoom and scroll position.
constexpr int kFirstVersion = 1;

uint8_t ToByte(const ModuleFlags& flags)
{
    return flags.propertiesPinned | flags.leftOutOfExports << 1 | flags.syncSuspended << 2 | flags.locked << 3;
}

ModuleFlags FromByte(uint8_t byte)
{
    return {(byte & 1) != 0, (byte & 2) != 0, (byte & 4) != 0, (byte & 8) != 0};
}

int ReadSide(ArchiveReader& archive)
{
    return std::clamp(archive.ReadI32(), 1, PanelLayout::kLargestSide);
}

} // namespace

void CInstCustom::SaveBin(ArchiveWriter& archive)
{
    CountRecord(archive, true);
    archive.WriteU16(static_cast<uint16_t>(m_flags.locked ? Kind::LockedModule : Kind::Module));
    archive.WriteFloat(m_zoom);
    archive.WriteFloat(m_viewOrigin.x);
    archive.WriteFloat(m_viewOrigin.y);
    archive.WriteText(GetLabel());
    archive.WriteU8(GetPos().x);
    archive.WriteU8(GetPos().y);
    m_contents.SaveBin(archive);
    CInstCustom::SaveExtra(archive);
}

void CInstCustom::SaveExtra(ArchiveWriter& archive)
{
    // A plain box that has lost connectors is still as tall. A load makes it fit, and an undo brings its height back.
    const bool isExact = m_panels.Current() || IsFor(RecordContext::Purpose::Undo, archive);
    archive.WriteI32(m_size.width);
    archive.WriteI32(isExact ? m_size.height : std::max(kPlainBox.height, HeightForConnectors()));
    archive.WriteBool(m_syncId != 0);
    if (m_syncId != 0)
        archive.WriteU16(m_syncId);
    m_panels.SaveGuis(archive);
    archive.WriteU8(ToByte(m_flags));
    m_panels.SaveShift(archive);
    // Earlier versions refresh a module after loading only where its record asks for that.
    archive.WriteBool(std::ranges::any_of(m_allIns, &CInstAllIn::IsFixedStream) ||
                      m_panels.Shows(PanelKind::Properties));
}

void CInstCustom::LoadBin(ArchiveReader& archive, int version)
{
    CountRecord(archive, true);
    if (version == kFirstVersion) {
        m_recordedVersion = archive.ReadU16();
    } else {
        SetZoom(archive.ReadFloat());
        SetViewOrigin({archive.ReadFloat(), archive.ReadFloat()});
    }
    SetLabel(archive.ReadText());
    SetPos({archive.ReadU8(), archive.ReadU8()});
    m_contents.LoadBin(archive, version);
    CInstCustom::LoadExtra(archive, version);

    RecalcSize();
    const auto findType = [](CInstPort* port) {
        if (port->GetType() == ConnectorType::Template)
            port->SettleType();
    };
    std::ranges::for_each(m_allIns, findType);
    std::ranges::for_each(m_allOuts, findType);
    SetWidth(GetRect(1).GetSize());
}

void CInstCustom::LoadExtra(ArchiveReader& archive, int version)
{
    m_size = {ReadSide(archive), ReadSide(archive)};
    if (CInstModStart* gui = m_panels.Current(); gui && version < PanelLayout::kVersionWithBox)
        gui->SetBox(std::exchange(m_size, {kPlainBox.width, std::max(kPlainBox.height, HeightForConnectors())}));
    m_syncId = version >= kVersionWithSyncId && (archive.ReadU8() & 1) ? archive.ReadU16() : 0;
    m_panels.LoadGuis(archive, version);
    if (version >= kVersionWithFlags)
        m_flags = FromByte(archive.ReadU8());
    m_panels.LoadShift(archive, version);
    if (version >= kVersionWithAfterLoad)
        archive.ReadBool();
}
