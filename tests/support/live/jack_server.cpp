#include "support/live/jack_server.h"

#include "platform/audio/jack_client.h"
#include "platform/threads/clock.h"
#include "support/fixtures.h"

#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <system_error>
#include <thread>
#include <unistd.h>

namespace {

constexpr const char* kServerVariable = "JACK_DEFAULT_SERVER";
constexpr int kSecondsToStop = 15;

// Tests take turns. Clients of the same name get in each other's way even on different servers, and of a machine's
// eight places for servers, that of one that was killed is freed only by another of the same name.
// A turn lasts as long as the process, whose clients may outlive their server.
void WaitForTurn(const std::string& name)
{
    static const int lock = open(("/dev/shm/" + name + ".lock").c_str(), O_CREAT | O_RDWR | O_NOFOLLOW, 0600);
    if (lock < 0 || flock(lock, LOCK_EX) != 0)
        throw std::system_error(errno, std::generic_category(), name);
}

pid_t Launch(const std::string& name, const std::string& rate, const std::string& period, const std::string& cardPorts)
{
    const pid_t child = fork();
    if (child < 0)
        throw std::system_error(errno, std::generic_category(), "fork");
    if (child > 0)
        return child;
    prctl(PR_SET_PDEATHSIG, SIGTERM); // a test that crashes leaves no server behind
    const int nowhere = open("/dev/null", O_WRONLY);
    dup2(nowhere, STDOUT_FILENO);
    dup2(nowhere, STDERR_FILENO);
    execlp("jackd", "jackd", "--name", name.c_str(), "--no-realtime", "--sync", "--timeout", "10000", "-d", "dummy",
           "--rate", rate.c_str(), "--period", period.c_str(), "--capture", cardPorts.c_str(), "--playback",
           cardPorts.c_str(), nullptr);
    _exit(EXIT_FAILURE);
}

} // namespace

JackServer::JackServer(int sampleRate, int period, int cardPorts)
{
    const std::string name = "velomander-test-" + std::to_string(getuid());
    WaitForTurn(name);
    setenv(kServerVariable, name.c_str(), /*overwrite=*/true);

    // A client that comes while the server is making its database of port properties can be the end of it.
    const std::string socket = "/dev/shm/jack_" + name + "_" + std::to_string(getuid()) + "_0";
    unlink(socket.c_str());
    m_process = Launch(name, std::to_string(sampleRate), std::to_string(period), std::to_string(cardPorts));
    if (!WaitUntil([&] { return access(socket.c_str(), F_OK) == 0 && JackServerLink::Find(); })) {
        Stop();
        throw std::runtime_error("jackd did not start");
    }
}

JackServer::~JackServer()
{
    Stop();
}

void JackServer::Stop()
{
    kill(m_process, SIGTERM);
    const auto start = Clock::now();
    while (waitpid(m_process, nullptr, WNOHANG) == 0) { // no event may be handled meanwhile
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        if (SecondsSince(start) > kSecondsToStop)
            kill(m_process, SIGKILL);
    }
    unsetenv(kServerVariable);
}
