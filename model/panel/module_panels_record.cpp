// What a module's record says of its panels.

#include "model/file/record_context.h"
#include "model/module/module.h"
#include "model/panel/auto_wiring.h"
#include "model/synth.h"
#include "platform/files/archive.h"

namespace {

// The first versions that have:
constexpr int kVersionWithArea = 12;
constexpr int kVersionWithChoice = 54;
constexpr int kVersionWithFrontWiring = 57;
constexpr int kVersionWithPropertiesWiring = 67;
constexpr int kVersionWithShift = 69;

/// What the box shows.
enum Choice : uint8_t { kPlainBox, kProperties, kFrontPanel, kPropertiesOverFrontPanel };

} // namespace

void ModulePanels::SaveGuis(ArchiveWriter& archive) const
{
    if (Shows(PanelKind::Properties))
        archive.WriteU8(m_frontPanel ? kPropertiesOverFrontPanel : kProperties);
    else
        archive.WriteU8(m_current ? kFrontPanel : kPlainBox);

    for (const PanelKind kind : {PanelKind::Front, PanelKind::Properties}) {
        AutoWiring* wiring = GetWiring(kind);
        archive.WriteBool(wiring);
        if (wiring)
            wiring->SaveBin(archive);
    }
}

void ModulePanels::LoadGuis(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithArea && version < PanelLayout::kVersionWithArea)
        LoadOldArea(archive);
    if (version < kVersionWithChoice)
        return;

    const uint8_t choice = archive.ReadU8();
    if (version >= kVersionWithFrontWiring)
        LoadWiring(PanelKind::Front, archive, version);
    if (version >= kVersionWithPropertiesWiring)
        LoadWiring(PanelKind::Properties, archive, version);

    m_current = m_frontPanel = choice == kPlainBox || choice == kProperties ? nullptr : GetGui(PanelKind::Front);
    CInstModStart* properties = GetGui(PanelKind::Properties); // undo may just have taken it away
    if (properties && (choice == kProperties || choice == kPropertiesOverFrontPanel))
        m_current = properties;
}

void ModulePanels::LoadOldArea(ArchiveReader& archive)
{
    const uint8_t flags = archive.ReadU8();
    std::optional<RectF> area;
    if ((flags & PanelLayout::kAllAnchored) != PanelLayout::kAllAnchored)
        area = PanelLayout::ReadArea(archive);
    else if (flags & PanelLayout::kWithoutBorder)
        area = ToRectF(m_module.GetBody());
    if (area && m_current)
        m_current->SetArea(*area, CInstGuiObject::Anchors::Recompute);
}

void ModulePanels::LoadWiring(PanelKind kind, ArchiveReader& archive, int version)
{
    if (!archive.ReadBool()) {
        if (GetWiring(kind))
            ToggleWiring(kind);
        return;
    }
    EnableWiring(kind);
    if (AutoWiring* wiring = GetWiring(kind))
        wiring->LoadBin(archive, version);
    else // the module has a GUI of its own, but the record must be read all the same
        AutoWiring(m_module, kind).LoadBin(archive, version);
}

void ModulePanels::SaveShift(ArchiveWriter& archive) const
{
    if (!Shows(PanelKind::Properties) || IsFor(RecordContext::Purpose::Undo, archive))
        return;
    archive.WriteU8(m_shift.x);
    archive.WriteU8(m_shift.y);
}

void ModulePanels::LoadShift(ArchiveReader& archive, int version)
{
    if (!Shows(PanelKind::Properties))
        ReturnHome(); // undo may just have closed them
    else if (version >= kVersionWithShift && !IsFor(RecordContext::Purpose::Undo, archive))
        m_shift = {archive.ReadU8(), archive.ReadU8()};
}
