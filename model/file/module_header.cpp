#include "model/file/module_header.h"

#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/text/text.h"

#include <algorithm>

namespace {

constexpr uint32_t kSignature = 0x484D4C56; // "VLMH"
constexpr const char* kNoModuleFile = "This is not a Velomander module file.";
constexpr uint8_t kFullScreen = 1 << 0;
constexpr uint8_t kExported = 1 << 1;

/// This also keeps a plain file from beginning with the two letters of a zip.
int PanelSide(int pixels)
{
    constexpr int kLargest = 16'384;
    return std::clamp(pixels, 0, kLargest);
}

} // namespace

void ModuleHeader::Save(ArchiveWriter& archive) const
{
    archive.WriteI32(PanelSide(panelSize.width));
    archive.WriteI32(PanelSide(panelSize.height));
    archive.WriteU32(kSignature);
    archive.WriteU16(version);
    archive.WriteU8((fullScreen ? kFullScreen : 0) | (exported ? kExported : 0));
    archive.WriteI32(components);
    archive.WriteText(title);
    archive.WriteU16(programs);
    archive.WriteU16(parameters);
}

ModuleHeader ModuleHeader::Load(ArchiveReader& archive)
{
    constexpr size_t kUpToSignature = 12;
    if (archive.BytesLeft() < kUpToSignature) // it may be any short text
        throw ArchiveError(kNoModuleFile);
    ModuleHeader header;
    header.panelSize = {PanelSide(archive.ReadI32()), PanelSide(archive.ReadI32())};
    if (archive.ReadU32() != kSignature)
        throw ArchiveError(kNoModuleFile);
    header.version = archive.ReadU16();
    if (header.version < 1 || header.version > GetSchematicVersion())
        throw ArchiveError(Format("The file is of version %d, and this program reads versions 1 to %d.", header.version,
                                  GetSchematicVersion()));

    const uint8_t flags = archive.ReadU8();
    header.fullScreen = flags & kFullScreen;
    header.exported = flags & kExported;
    header.components = std::max(archive.ReadI32(), 1);
    header.title = archive.ReadText();
    header.programs = archive.ReadU16();
    header.parameters = archive.ReadU16();
    return header;
}
