// Module files, as the editor and as a plug-in load them.

#include "reader.h"
#include "schematics.h"

#include "components/factory.h"
#include "engine/devices/devices.h"
#include "model/file/module_file.h"
#include "platform/files/settings.h"
#include "platform/files/zip.h"

namespace {

/// Plain ones, since no change gets past the checksum of a zip; and one zip.
std::vector<Bytes> MakeSeeds()
{
    GetAppSettings().fileCompression = false;
    std::vector<Bytes> seeds;
    ForEachSeedSchematic([&](CInstCustom& root) {
        for (const bool exported : {false, true})
            seeds.push_back(SaveModuleFile(root, {.exported = exported}));
    });
    seeds.push_back(ZipOneEntry("schematic.vlm", seeds.front()));
    return seeds;
}

bool Read(ByteSpan file)
{
    try {
        const auto role = ReadModuleHeader(file).exported ? CSynth::Role::Player : CSynth::Role::Editor;
        const LoadedModule module = LoadModuleFile(file, GetComponentFactory(), {.role = role});
        if (module.synth->IsPlayer()) {
            AddPluginChannels(*module.synth);
            module.synth->Compile();
        }
        return true;
    } catch (const ArchiveError&) {
        return false;
    }
}

Bytes Grown(ByteSpan file, std::mt19937& random)
{
    const LoadedModule module = LoadModuleFile(file, GetComponentFactory());
    Grow(module.synth->Root(), random);
    GetAppSettings().fileCompression = false;
    return SaveModuleFile(module.synth->Root(), module.header);
}

} // namespace

const Reader kModuleReader{"module", MakeSeeds, Read, Grown};
