#include "app/export/export_dialogs.h"

#include "app/export/export.h"
#include "model/module/module.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/messages.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"
#include "platform/widgets/dialogs.h"
#include "platform/widgets/form.h"

namespace {

using Export = std::function<void(const std::string& path, const CSerializeProgress::Report& report)>;

/// A name is free text, and must not lead out of the folder.
std::string ToFileName(const std::string& name)
{
    return ReplaceAll(ReplaceAll(Trim(name), "/", "-"), "\\", "-");
}

/// Tells the user when it throws.
bool Succeeds(const std::function<void()>& work)
{
    try {
        work();
        return true;
    } catch (const std::runtime_error& failure) {
        ShowMessage(failure.what());
        return false;
    }
}

void RunExport(Window& parent, const std::string& folder, const std::string& name, const char* extension,
               const char* activity, const Export& write)
{
    if (ToFileName(name).empty())
        return ShowMessage("An export needs a name.");
    const std::string path = JoinPath(folder, ToFileName(name) + extension);
    if (FileExists(path) && Ask(&parent, {path + " exists already.", {"Replace", "Cancel"}}) != 0)
        return;

    bool cancelled = false;
    try {
        ProgressDialog progress(&parent, activity);
        CreateFolders(folder);
        write(path, [&](int done, int total) { return !(cancelled = !progress.Step(done, total)); });
    } catch (const std::runtime_error& failure) {
        if (!cancelled)
            ShowMessage(failure.what());
        return;
    }
    GetAppSettings().Save();
    Ask(&parent, {"Created " + path, {"OK"}, Question::Information});
}

} // namespace

void ExportAsProgram(Window& parent, CInstCustom& module, ModuleHeader header)
{
    CAppSettings& settings = GetAppSettings();
    std::string folder = settings.programExportFolder.empty() ? GetHomeFolder() : settings.programExportFolder;
    const Form form{"Export as a program",
                    {{"Name", Form::Text{header.title}},
                     {"Target Folder", Form::Folder{folder}},
                     {"Start in full screen", Form::Tick{header.fullScreen}}},
                    "Export"};
    if (!form.Run(&parent))
        return;
    settings.programExportFolder = folder;
    RunExport(parent, folder, header.title, "", "Creating standalone application...",
              [&](const std::string& path, const auto& report) { ExportExe(module, header, path, report); });
}

void ExportAsPlugin(Window& parent, CInstCustom& module, ModuleHeader header)
{
    if (!Succeeds([&] { CheckPluginPins(module, false); }))
        return;
    PluginOptions options = ProposePluginOptions(module, header.title);
    const PluginOptions proposed = options;
    PluginIdentity& identity = options.identity;
    int type = identity.isInstrument;
    std::string version = std::to_string(identity.version);
    const Form form{"Export as a plug-in",
                    {{"Type", Form::Choice{type, {"Effect", "Instrument"}}},
                     {"Plugin Name", Form::Text{identity.name}},
                     {"Vendor Name", Form::Text{identity.vendor}},
                     {"Version Number", Form::Text{version}},
                     {"Four Character ID (optional)", Form::Text{identity.id, PluginIdentity::kIdLength}},
                     {"Target Folder", Form::Folder{options.folder}}},
                    "Export",
                    {identity.isInstrument ? WhyNoInstrument(module) : "", WhyNoSettings(module)}};
    if (!form.Run(&parent))
        return;
    identity.isInstrument = type;
    identity.version = LeadingInt(version);
    header.title = identity.name;

    // What the user has typed is proposed next time; what a module says is only its own.
    CAppSettings& settings = GetAppSettings();
    if (identity.vendor != proposed.identity.vendor)
        settings.vendorName = identity.vendor;
    if (options.folder != proposed.folder)
        settings.pluginExportFolder = options.folder;
    RunExport(parent, options.folder, identity.name, ".so", "Creating VST plugin...",
              [&](const std::string& path, const auto& report) { ExportVst(module, header, options, path, report); });
}
