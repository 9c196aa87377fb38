#pragma once

#include <string>

/// The user's settings, kept in the user's configuration folder as Kelbry/Velomander.conf.
struct CAppSettings {
    bool advancedMode = true;
    bool animateModules = true;
    bool autoCloseProperties = true;
    bool compileAsYouType = false;
    float defaultZoom = 8.0f;
    bool displayExactFloats = false;
    bool fileCompression = true;
    float linkCurvature = 0.5f;
    bool linksOnTop = false;
    bool memoryOverSpeed = false;
    int moduleAnimationSpeed = 3;
    int navigatorUpdates = 2;
    int pcKeyboardMidiChannel = 1;

    std::string pluginsFolder = "/usr/lib/vst"; ///< of those that are hosted
    std::string vendorName = "Velomander";
    std::string pluginExportFolder, programExportFolder; ///< empty until the user has chosen one

    /// A value that is missing or makes no sense keeps its default.
    static CAppSettings Load();
    void Save() const;
};

/// Loaded at first use.
CAppSettings& GetAppSettings();

/// A Float as the user wants to read it: see displayExactFloats.
std::string FloatToText(float value);

/// Where the program's data lies: its own folder, unless the user's or the machine's settings name an "Install Folder".
/// When that one is missing, the user is told and the answer is empty.
std::string GetInstallFolder();
