#include "app/exe_app.h"

#include "app/editor_frame.h"
#include "app/module_block.h"
#include "app/player/player_frame.h"
#include "app/plugin/plugin_server.h"
#include "app/preview.h"
#include "asm/tables/shared_tables.h"
#include "components/factory.h"
#include "engine/devices/machine_hardware.h"
#include "engine/offline/offline_hardware.h"
#include "platform/audio/client_name.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/mapped_file.h"
#include "platform/files/recent_files.h"
#include "platform/files/settings.h"
#include "platform/messages.h"
#include "platform/quit_requests.h"
#include "platform/text/encoding.h"
#include "platform/threads/ui_thread.h"

#include <cstdio>

using namespace std::chrono_literals;

namespace {

/// Time for the window to appear, so that there is something to look at while the module loads.
constexpr auto kLoadDelay = 200ms;

bool HasSoundCard(Hardware& hardware)
{
    hardware.Look();
    return hardware.IsThere(DeviceKind::Driver, 0) || hardware.IsThere(DeviceKind::Pcm, 0);
}

} // namespace

int CEXEApp::Run()
{
    try {
        if (m_commandLine.Has("plugin")) {
            PluginServer::Serve(m_commandLine.GetFile());
            return EXIT_SUCCESS;
        }
        CEXEDoc::Source source = InitInstance();
        if (!Application::HasDisplay()) {
            LeavePreviewForLackOf("display", source);
            return EXIT_SUCCESS;
        }
        const QuitRequests requests;
        MachineHardware machine;
        if (m_commandLine.Has("demo") && !HasSoundCard(machine))
            LeavePreviewForLackOf("sound card", source);
        const HardwareScope hardware(machine);
        m_isPlayer ? RunPlayer(std::move(source)) : RunEditor(source);
        return EXIT_SUCCESS;
    } catch (const ArchiveError& failure) { // it speaks of "the file"
        const std::string& path = m_commandLine.GetFile();
        ReportFailure((path.empty() ? GetProgramFile() : path) + ": " + failure.what());
    } catch (const std::exception& failure) {
        ReportFailure(failure.what());
    }
    return EXIT_FAILURE;
}

/// Finds the module file, and with it what the program is to be.
CEXEDoc::Source CEXEApp::InitInstance()
{
    const std::string& path = m_commandLine.GetFile();
    std::optional<Bytes> appended = ReadModuleBlock(MappedFile(GetProgramFile()).Content(), kApplicationEntry);
    if (appended && !path.empty())
        throw std::runtime_error("This program plays the module that is appended to it, and no other file.");

    m_isPlayer = appended || m_commandLine.Has("play");
    SetWavetableFolder(m_isPlayer ? GetPluginFolder : GetInstallFolder);
    return {path.empty() ? std::move(appended) : ReadFile(path), path};
}

void CEXEApp::LeavePreviewForLackOf(const char* what, const CEXEDoc::Source& source) const
{
    if (!m_isPlayer) {
        OfflineHardware silent({});
        const HardwareScope hardware(silent);
        EditorFrame frame(OpenInEditor(source));
        frame.StartDocument();
        const std::string picture = LeavePicture(frame.GetWindow(), source);
        std::printf("There is no %s; a picture of the editor is in %s\n", what, ToUtf8(picture).c_str());
    }
    if (source.file) {
        const Preview preview = LeavePreview(source);
        std::printf("There is no %s; a picture of the panel is in %s\n", what, ToUtf8(preview.picture).c_str());
        if (!preview.recording.empty())
            std::printf("Ten seconds of its sound are in %s\n", ToUtf8(preview.recording).c_str());
    }
    std::fflush(stdout);
}

std::unique_ptr<EditorDocument> CEXEApp::OpenInEditor(const CEXEDoc::Source& source) const
{
    if (!source.file)
        return std::make_unique<EditorDocument>();
    using enum EditorDocument::Opening;
    return EditorDocument::Open(source.path, *source.file, m_commandLine.Has("demo") ? Copy : Itself);
}

void CEXEApp::RunEditor(const CEXEDoc::Source& source)
{
    EditorFrame frame(OpenInEditor(source));
    if (source.file && !m_commandLine.Has("demo"))
        AddRecentFile(source.path);
    frame.GetWindow().Show();
    PostToUiThread([&] { // both may ask, and a signal then ends only the event loops that run already
        if (!frame.OfferRecovery())
            frame.StartDocument();
    });
    Application::Run();
}

void CEXEApp::RunPlayer(CEXEDoc::Source source)
{
    // These end in the opposite order: the window lets go of its keys, the sound stops, and then the devices close.
    CEXEDoc document(std::move(source));
    SetClientName(document.GetTitle());
    CMainFrame frame(document, {.showsLogo = !m_commandLine.Has("nologo")});

    std::exception_ptr failure; // which must not pass through the event loop
    Timer loadTimer([&] {
        try {
            frame.Load();
        } catch (const std::exception&) {
            failure = std::current_exception();
            Application::Quit();
        }
    });
    loadTimer.StartOnce(kLoadDelay);
    Application::Run();
    if (failure)
        std::rethrow_exception(failure);
}

void CEXEApp::ReportFailure(const std::string& reason)
{
    std::fprintf(stderr, "%s\n", ToUtf8(reason).c_str());
    // A user who clicked on an icon sees no terminal. A plug-in's host is waiting, and will say it.
    if (Application::HasDisplay() && !m_commandLine.Has("plugin")) {
        ShowMessage(reason);
        Application::Run();
    }
}
