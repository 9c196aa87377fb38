#include "app/export/export.h"

#include "app/module_block.h"
#include "catalogue/kinds.h"
#include "components/io/host/plugin_info.h"
#include "components/io/presets/preset_manager.h"
#include "model/module/module.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/system/programs.h"
#include "platform/text/encoding.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"
#include "plugin/channel.h"

#include <cstring>
#include <filesystem>

namespace {

// The templates, in the install folder.
constexpr char kPlayer[] = "velomander", kStub[] = "velomander-stub.so";

Bytes ReadTemplate(const char* name)
{
    return ReadFile(JoinPath(GetInstallFolder(), name));
}

Bytes SaveForExport(CInstCustom& module, ModuleHeader header, const CSerializeProgress::Report& report)
{
    header.exported = true;
    if (CInstPresetManager* manager = CInstPresetManager::Of(module)) {
        header.programs = manager->GetProgramCount();
        header.parameters = std::min(manager->CountAutomatableParameters(), channel::kMostParameters);
    }
    return SaveModuleFile(module, header, report);
}

/// Made smaller by the executable packer, where one is installed. It gets a copy, and replaces that only once all is
/// packed: if it is killed, the copy is still whole.
Bytes ReadPackedPlayer(const CSerializeProgress::Report& report)
{
    const std::string player = JoinPath(GetInstallFolder(), kPlayer), own = JoinPath(GetInstallFolder(), "upx");
    Bytes program = ReadFile(player);
    std::error_code failure;
    std::string folder = std::filesystem::temp_directory_path(failure) / "velomander-XXXXXX";
    if (!mkdtemp(folder.data()))
        return program;
    const std::string copy = JoinPath(folder, kPlayer);
    if (std::filesystem::copy_file(NativePath(player), copy, failure)) {
        const StringArray words{FileExists(own) ? NativePath(own) : "upx", "-q", copy};
        int step = 0; // how far it is isn't known, but the bar moves, and hears a Cancel
        if (RunProgram(words, [&] { return ++step, !report || report(step, step + 20); }))
            program = ReadFile(copy);
    }
    std::filesystem::remove_all(folder, failure);
    return program;
}

/// Behind the stub, which is told where.
void AppendPlayer(Bytes& stub)
{
    const Bytes player = ReadTemplate(kPlayer);
    const channel::ProgramPlace place{.offset = stub.size(), .size = player.size()};
    const size_t mark = AsText(stub).find(place.mark);
    if (mark == std::string_view::npos || mark + sizeof place > stub.size())
        throw std::runtime_error(Format("%s in the install folder is damaged.", kStub));
    std::memcpy(&stub[mark], &place, sizeof place);
    stub.insert(stub.end(), player.begin(), player.end());
}

void WriteExport(Bytes file, std::span<const BlockEntry> entries, const std::string& path,
                 const CSerializeProgress::Report& report)
{
    AppendModuleBlock(file, entries);
    // A Cancel that came while it was compressed or packed has thrown nothing yet.
    if (report && !report(1, 1))
        throw std::runtime_error("Cancelled.");
    WriteFile(path, file);
    MakeExecutable(path);
}

/// The same for the same name, so that a host knows a plug-in again. The name of a file may come in either encoding.
std::string IdFromName(std::string_view name)
{
    uint32_t hash = 2'166'136'261; // FNV-1a
    for (const uint8_t letter : EncodeText(DecodeText(name)))
        hash = (hash ^ letter) * 16'777'619;
    std::string id;
    for (; id.size() < PluginIdentity::kIdLength; hash /= 26)
        id += (id.empty() ? 'A' : 'a') + hash % 26;
    return id;
}

} // namespace

PluginOptions ProposePluginOptions(const CInstCustom& module, const std::string& title)
{
    const CAppSettings& settings = GetAppSettings();
    const auto isMidi = [](const auto& connector) { return connector->GetType() == ConnectorType::Midi; };
    const bool playsNotes =
        std::ranges::all_of(module.Inputs(), isMidi) && std::ranges::none_of(module.Outputs(), isMidi);
    PluginOptions options{{.name = title, .vendor = settings.vendorName, .isInstrument = playsNotes},
                          settings.pluginExportFolder.empty() ? JoinPath(GetHomeFolder(), ".vst")
                                                              : settings.pluginExportFolder};
    PluginIdentity& identity = options.identity;
    if (const auto* info = static_cast<CInstVSTPluginInfo*>(module.FindInstByKind(Kind::VstPluginInfo))) {
        const auto take = [](std::string& option, std::string given) { option = given.empty() ? option : given; };
        take(identity.name, info->GetPluginName());
        take(identity.vendor, info->GetVendorName());
        take(identity.id, info->GetPluginId().substr(0, PluginIdentity::kIdLength));
        take(options.folder, info->GetTargetFolder());
        identity.version = ParseInt(info->GetVersionNumber()).value_or(identity.version);
        identity.isInstrument = info->IsTypeLinked() ? !info->IsEffect() : identity.isInstrument;
    }
    return options;
}

std::string WhyNoInstrument(const CInstCustom& module)
{
    return module.HasInstrumentPins()
               ? ""
               : Format(
                     "An instrument needs a module with one Midi input and two outputs, each Mono or Stream. This one "
                     "has %d and %d.",
                     module.InputCount(), module.OutputCount());
}

std::string WhyNoSettings(const CInstCustom& module)
{
    const CInstPresetManager* manager = CInstPresetManager::Of(module);
    return manager && !ProgramParameter::Below(manager->Out(0)).empty()
               ? ""
               : "A studio won't see its knobs, and a song won't keep them: that takes a Preset Manager, linked to a "
                 "Wireless Output.";
}

void CheckPluginPins(const CInstCustom& module, bool asInstrument)
{
    if (!module.HasOnlyAudioMidiPins())
        throw std::runtime_error("A plug-in needs a module with at least one input and one output, all of them Mono, "
                                 "Stream or Midi.");
    if (const std::string reason = WhyNoInstrument(module); asInstrument && !reason.empty())
        throw std::runtime_error(reason);
    const auto isAudio = [](const auto& connector) { return connector->GetType() != ConnectorType::Midi; };
    if (std::max(std::ranges::count_if(module.Inputs(), isAudio), std::ranges::count_if(module.Outputs(), isAudio)) >
        channel::kMostChannels)
        throw std::runtime_error(Format("A plug-in has at most %d channels each way.", channel::kMostChannels));
}

void ExportExe(CInstCustom& module, const ModuleHeader& header, const std::string& path,
               const CSerializeProgress::Report& report)
{
    const BlockEntry entry{std::string(kApplicationEntry), SaveForExport(module, header, report)};
    WriteExport(ReadPackedPlayer(report), {&entry, 1}, path, report);
}

void ExportVst(CInstCustom& module, const ModuleHeader& header, const PluginOptions& options, const std::string& path,
               const CSerializeProgress::Report& report)
{
    PluginIdentity identity = options.identity;
    CheckPluginPins(module, identity.isInstrument);
    if (identity.id.empty())
        identity.id = IdFromName(identity.name);

    const BlockEntry entries[] = {{std::string(PluginIdentity::kEntry), identity.Save()},
                                  {std::string(kPluginEntry), SaveForExport(module, header, report)}};
    Bytes file = ReadTemplate(kStub);
    AppendPlayer(file);
    WriteExport(std::move(file), entries, path, report);
}
