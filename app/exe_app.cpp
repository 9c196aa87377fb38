#include "app/exe_app.h"

#include "app/main_frame.h"
#include "app/module_block.h"
#include "app/preview.h"
#include "engine/devices/machine_hardware.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/messages.h"
#include "platform/text/encoding.h"
#include "platform/threads/quit_signals.h"

#include <cstdio>

using namespace std::chrono_literals;

namespace {

/// Time for the window to appear, so that there is something to look at while the module loads.
constexpr auto kLoadDelay = 200ms;

bool HasSoundCard(Hardware& hardware)
{
    return !hardware.DriverNames().empty() || !hardware.PcmDeviceNames().empty();
}

void LeavePreviewForLackOf(const char* what, CEXEDoc::Source source)
{
    const Preview preview = LeavePreview(std::move(source));
    std::printf("There is no %s; a picture of the panel is in %s\n", what, ToUtf8(preview.picture).c_str());
    if (!preview.recording.empty())
        std::printf("Ten seconds of its sound are in %s\n", ToUtf8(preview.recording).c_str());
    std::fflush(stdout);
}

} // namespace

int CEXEApp::Run()
{
    try {
        CEXEDoc::Source source = InitInstance();
        if (Application::HasDisplay())
            RunWindow(std::move(source));
        else
            LeavePreviewForLackOf("display", std::move(source));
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
CEXEDoc::Source CEXEApp::InitInstance() const
{
    const std::string& path = m_commandLine.GetFile();
    std::optional<Bytes> appended = ReadModuleBlock(ReadFile(GetProgramFile()), kApplicationEntry);
    if (appended && !path.empty())
        throw std::runtime_error("This program plays the module that is appended to it, and no other file.");

    SetApplicationMode(appended || m_commandLine.Has("play"));
    return {path.empty() ? std::move(appended) : ReadFile(path), path};
}

void CEXEApp::RunWindow(CEXEDoc::Source source)
{
    const QuitOnSignals signals;
    MachineHardware machine;
    if (m_commandLine.Has("demo") && !HasSoundCard(machine))
        LeavePreviewForLackOf("sound card", source);

    // These end in the opposite order: the window lets go of its keys, the sound stops, the devices close.
    const HardwareScope hardware(machine);
    CEXEDoc document(std::move(source));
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
    if (Application::HasDisplay()) { // whoever clicked on an icon sees no terminal
        ShowMessage(reason);
        Application::Run();
    }
}
