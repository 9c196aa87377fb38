#include "platform/files/settings.h"

#include "platform/files/files.h"
#include "platform/files/recent_files.h"
#include "platform/messages.h"
#include "platform/text/numbers.h"
#include "platform/text/qt_text.h"
#include "platform/text/text.h"

#include <QSettings>

#include <cmath>

namespace {

/// All are numbers: where nothing else is said, 1 is on and 0 is off.
template <class Settings, class Visit>
void ForEachSetting(Settings& settings, Visit visit)
{
    visit("Advanced Mode", settings.advancedMode);
    visit("Animate modules", settings.animateModules);
    visit("Auto close properties", settings.autoCloseProperties);
    visit("Compile as you type", settings.compileAsYouType);
    visit("Default Zoom", settings.defaultZoom); // pixels a grid square
    visit("Display exact floats", settings.displayExactFloats);
    visit("File Compression", settings.fileCompression);
    visit("Link Curvature", settings.linkCurvature); // where a link has bends; 0 is straight
    visit("Links on top", settings.linksOnTop);
    visit("Memory over speed", settings.memoryOverSpeed);
    visit("Module animation speed", settings.moduleAnimationSpeed); // 1 is the slowest
    visit("Navigator Updates", settings.navigatorUpdates); // at 0, the pictures at the top follow what is typed
    visit("PC Kekbd MIDI Channel", settings.pcKeyboardMidiChannel); // 1 to 16
}

template <class Settings, class Visit>
void ForEachText(Settings& settings, Visit visit)
{
    visit("Plugins Folder", settings.pluginsFolder);
    visit("Vendor Name", settings.vendorName);
    visit("Plugin Export Folder", settings.pluginExportFolder);
    visit("Program Export Folder", settings.programExportFolder);
}

QSettings OpenStore()
{
    return QSettings("Kelbry", "Velomander");
}

constexpr double kLargestSetting = 1e6;
constexpr char kRecentFiles[] = "Recent Files";
constexpr int kMostRecentFiles = 4;

} // namespace

CAppSettings CAppSettings::Load()
{
    const QSettings store = OpenStore();
    CAppSettings settings;
    ForEachSetting(settings, [&]<class T>(const char* name, T& value) {
        const auto stored = ParseReal(store.value(name).toString().toStdString());
        if (stored && std::abs(*stored) < kLargestSetting)
            value = static_cast<T>(*stored);
    });
    ForEachText(settings, [&](const char* name, std::string& text) {
        text = FromQString(store.value(name, ToQString(text)).toString());
    });
    if (settings.defaultZoom < 1.0f)
        settings.defaultZoom = CAppSettings{}.defaultZoom;
    return settings;
}

void CAppSettings::Save() const
{
    QSettings store = OpenStore();
    ForEachSetting(*this, [&](const char* name, double value) { store.setValue(name, QString::number(value)); });
    ForEachText(*this, [&](const char* name, const std::string& text) { store.setValue(name, ToQString(text)); });
}

std::vector<std::string> GetRecentFiles()
{
    std::vector<std::string> paths;
    for (const QString& path : OpenStore().value(kRecentFiles).toStringList().mid(0, kMostRecentFiles))
        paths.push_back(path.toStdString());
    return paths;
}

void AddRecentFile(const std::string& path)
{
    QSettings store = OpenStore();
    QStringList paths = store.value(kRecentFiles).toStringList();
    paths.prepend(QString::fromStdString(GetFullPath(path)));
    paths.removeDuplicates();
    store.setValue(kRecentFiles, paths.mid(0, kMostRecentFiles));
}

std::string FloatToText(float value)
{
    return Format(GetAppSettings().displayExactFloats ? "%.8g" : "%g", value);
}

CAppSettings& GetAppSettings()
{
    static CAppSettings settings = CAppSettings::Load();
    return settings;
}

std::string GetInstallFolder()
{
    const std::string named = OpenStore().value("Install Folder").toString().toStdString();
    const std::string folder = named.empty() ? GetPluginFolder() : named;
    if (FolderExists(folder))
        return folder;
    ShowMessage("The install folder could not be found. Try re-installing the software");
    return {};
}
