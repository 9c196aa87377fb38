#include "components/gui/edits/property_record.h"

#include "platform/files/archive.h"

namespace {

// The first versions that have:
constexpr int kVersionWithOpenFlag = 53;
constexpr int kVersionWithLayout = 54;
constexpr int kVersionWithAreas = 55;
constexpr int kVersionWithWirelessOrder = 58;
constexpr int kVersionWithCounts = 61;

/// Before the counts were stored, a row was always a label and a control.
int ReadCount(ArchiveReader& archive, int version, size_t bytesEach)
{
    return version >= kVersionWithCounts ? archive.ReadCount(bytesEach) : 2;
}

PropertyRecord::Layout ReadLayout(ArchiveReader& archive, int version)
{
    PropertyRecord::Layout layout;
    layout.objects.resize(ReadCount(archive, version, sizeof(PropertyRecord::ObjectLayout)));
    for (auto& object : layout.objects) {
        object = {archive.ReadFloat(), archive.ReadFloat(), archive.ReadI32(), archive.ReadI32()};
        if (version >= kVersionWithAreas) {
            object.areaWidth = archive.ReadFloat();
            object.areaHeight = archive.ReadFloat();
        }
    }
    if (version >= kVersionWithWirelessOrder) {
        layout.wirelessOrder.resize(ReadCount(archive, version, sizeof(int16_t)));
        for (int16_t& position : layout.wirelessOrder)
            position = archive.ReadI16();
    }
    return layout;
}

} // namespace

void PropertyRecord::Save(ArchiveWriter& archive) const
{
    archive.WriteBool(open);
    archive.WriteBool(layout.has_value());
    if (!layout)
        return;
    archive.WriteI32(layout->objects.size());
    for (const ObjectLayout& object : layout->objects) {
        archive.WriteFloat(object.x);
        archive.WriteFloat(object.y);
        archive.WriteI32(object.panelWidth);
        archive.WriteI32(object.panelHeight);
        archive.WriteFloat(object.areaWidth);
        archive.WriteFloat(object.areaHeight);
    }
    archive.WriteI32(layout->wirelessOrder.size());
    for (const int16_t position : layout->wirelessOrder)
        archive.WriteI16(position);
}

void PropertyRecord::Load(ArchiveReader& archive, int version)
{
    open = version >= kVersionWithOpenFlag && archive.ReadBool();
    if (version >= kVersionWithLayout && archive.ReadBool())
        layout = ReadLayout(archive, version);
    else if (version == kVersionWithOpenFlag && open)
        layout = Layout{};
}
