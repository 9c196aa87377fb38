#include "launch.h"

#include "plugin/channel.h"

#include <csignal>
#include <dlfcn.h>
#include <fcntl.h>
#include <mutex>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/sendfile.h>

namespace {

const volatile channel::ProgramPlace kPlace;

/// Found as the library is loaded: a host may change its working folder afterwards.
const std::string kLibraryPath = [] {
    Dl_info library{};
    dladdr(&kLibraryPath, &library);
    const std::unique_ptr<char, decltype(&std::free)> path(realpath(library.dli_fname, nullptr), std::free);
    return path ? path.get() : std::string();
}();

/// Hosts that bring their own libraries point at them, and the program must find the system's. The window that a host
/// gives to a plug-in is measured in pixels, so a panel must not be scaled.
std::vector<char*> Environment()
{
    static char unscaled[] = "QT_FONT_DPI=96";
    constexpr std::string_view kLeftOut[] = {
        "LD_LIBRARY_PATH=", "QT_PLUGIN_PATH=", "QT_FONT_DPI=", "QT_SCALE_FACTOR=", "QT_SCREEN_SCALE_FACTORS="};
    std::vector<char*> kept{unscaled};
    for (char** entry = environ; *entry; ++entry) {
        const auto begins = [text = std::string_view(*entry)](std::string_view name) { return text.starts_with(name); };
        if (std::ranges::none_of(kLeftOut, begins))
            kept.push_back(*entry);
    }
    kept.push_back(nullptr);
    return kept;
}

/// A thread's signals and urgency would be inherited.
struct OrdinaryProcess : posix_spawnattr_t {
    OrdinaryProcess()
    {
        sigset_t none, all;
        sigemptyset(&none);
        sigfillset(&all);
        posix_spawnattr_init(this);
        posix_spawnattr_setsigmask(this, &none);
        posix_spawnattr_setsigdefault(this, &all);
        posix_spawnattr_setschedpolicy(this, SCHED_OTHER);
        posix_spawnattr_setflags(this, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSCHEDULER);
    }
    ~OrdinaryProcess() { posix_spawnattr_destroy(this); }
};

/// The new process has these behind its three standard streams, and no others.
struct HandedFiles : posix_spawn_file_actions_t {
    explicit HandedFiles(std::initializer_list<int> files)
    {
        const int end = channel::kSocket + files.size();
        posix_spawn_file_actions_init(this);
        for (int target = channel::kSocket; const int file : files) {
            copies.emplace_back(fcntl(file, F_DUPFD_CLOEXEC, end)); // out of the way of the targets
            posix_spawn_file_actions_adddup2(this, copies.back().Get(), target++);
        }
        posix_spawn_file_actions_addclosefrom_np(this, end);
    }
    ~HandedFiles() { posix_spawn_file_actions_destroy(this); }

    std::vector<Descriptor> copies;
};

} // namespace

std::shared_ptr<const Descriptor> UnpackProgram()
{
    static std::mutex mutex;
    static std::weak_ptr<const Descriptor> unpacked;
    const std::scoped_lock lock(mutex);
    if (auto program = unpacked.lock())
        return program;

    const Descriptor library(open(kLibraryPath.c_str(), O_RDONLY | O_CLOEXEC));
    auto program = std::make_shared<const Descriptor>(memfd_create("velomander", MFD_CLOEXEC));
    const off_t end = kPlace.offset + kPlace.size;
    for (off_t position = kPlace.offset; position < end;) {
        if (sendfile(program->Get(), library.Get(), &position, end - position) <= 0)
            return nullptr;
    }
    unpacked = program;
    return program;
}

pid_t Launch(const Descriptor& program, std::array<int, 3> channel)
{
    const HandedFiles files({channel[0], channel[1], channel[2], program.Get()});
    const OrdinaryProcess attributes;
    const std::string file = "/proc/self/fd/" + std::to_string(channel::kBell + 1);
    const char* words[] = {"velomander", channel::kSwitch, kLibraryPath.c_str(), nullptr};
    pid_t process;
    const int failure =
        posix_spawn(&process, file.c_str(), &files, &attributes, const_cast<char**>(words), Environment().data());
    return failure ? 0 : process;
}
