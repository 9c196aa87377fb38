#include "app/export/plugin_identity.h"

#include "platform/files/archive.h"

int32_t PluginIdentity::PackedId() const
{
    uint32_t packed = 0;
    for (size_t place = 0; place < kIdLength; ++place)
        packed = packed << 8 | static_cast<uint8_t>(place < id.size() ? id[place] : ' ');
    return packed;
}

Bytes PluginIdentity::Save() const
{
    ArchiveWriter archive;
    for (const std::string& text : {name, vendor, id})
        archive.WriteText(text);
    archive.WriteI32(version);
    archive.WriteBool(isInstrument);
    return archive.Written();
}

PluginIdentity PluginIdentity::Load(ByteSpan record)
{
    ArchiveReader archive(record);
    return {archive.ReadText(), archive.ReadText(), archive.ReadText(), archive.ReadI32(), archive.ReadBool()};
}
