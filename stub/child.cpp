#include "child.h"

#include "launch.h"

#include <csignal>
#include <sys/eventfd.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>

using namespace std::chrono_literals;
using channel::Message;

namespace {

constexpr auto kTimeToStart = 120s, kTimeToAnswer = 30s, kTimeToEnd = 5s;
constexpr auto kTimeToAnswerInRealTime = 2ms;

/// For a message that has begun.
void LimitTransfers(int socket)
{
    const timeval limit{kTimeToAnswer.count(), 0};
    for (const int direction : {SO_SNDTIMEO, SO_RCVTIMEO})
        setsockopt(socket, SOL_SOCKET, direction, &limit, sizeof limit);
}

} // namespace

std::unique_ptr<Child> Child::Start()
{
    std::unique_ptr<Child> child(new Child);
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return nullptr;
    Descriptor farEnd(ends[1]);
    child->m_socket = Descriptor(ends[0]);
    LimitTransfers(ends[0]);
    child->m_bell = Descriptor(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC));

    const Descriptor memory(memfd_create("velomander-channel", MFD_CLOEXEC));
    if (ftruncate(memory.Get(), sizeof(channel::Shared)) == 0)
        child->m_shared.reset(channel::Map(memory.Get()));
    child->m_program = UnpackProgram();
    if (!child->m_shared || !child->m_program)
        return nullptr;

    child->m_process = Launch(*child->m_program, {farEnd.Get(), memory.Get(), child->m_bell.Get()});
    farEnd = Descriptor(); // or the socket would never close
    return child->m_process > 0 && child->AwaitAnswer(Clock::now() + kTimeToStart) ? std::move(child) : nullptr;
}

Child::~Child()
{
    if (m_process <= 0)
        return;
    shutdown(m_socket.Get(), SHUT_RDWR);
    const Clock::time_point deadline = Clock::now() + kTimeToEnd;
    while (waitpid(m_process, nullptr, WNOHANG) == 0) {
        if (Clock::now() > deadline)
            kill(m_process, SIGKILL);
        std::this_thread::sleep_for(1ms);
    }
}

std::optional<Message> Child::Ask(const Message& request)
{
    const bool isRealTime = Scheduling::OfThisThread().IsRealTime();
    const std::chrono::nanoseconds patience = isRealTime ? kTimeToAnswerInRealTime : kTimeToAnswer;
    const std::unique_lock lock(m_asking, patience);
    if (!lock || (m_isSilent && !AwaitAnswer(Clock::now())))
        return std::nullopt;
    if (!channel::Send(m_socket.Get(), request)) {
        shutdown(m_socket.Get(), SHUT_RDWR); // there is no going on behind half a message
        return std::nullopt;
    }
    ++m_answersOwed;
    std::optional<Message> answer = AwaitAnswer(Clock::now() + patience);
    m_isSilent = !answer && !isRealTime;
    return answer;
}

/// Those before it are to requests that were given up.
std::optional<Message> Child::AwaitAnswer(Clock::time_point deadline)
{
    while (channel::WaitForMessage(m_socket.Get(), deadline)) {
        std::optional<Message> answer = channel::Receive(m_socket.Get());
        if (!answer || --m_answersOwed == 0)
            return answer;
    }
    return std::nullopt;
}

void Child::Post(channel::Change change)
{
    const auto push = [&] {
        const std::scoped_lock lock(m_posting);
        if (change.parameter != channel::Change::kProgram) {
            std::atomic<channel::Parameter::Setting>& setting = m_shared->parameters[change.parameter].setting;
            change.number = setting.load().changes + 1;
            setting = {change.value, change.number};
        }
        return m_shared->fromHost.Push(change);
    };
    if (!push()) {
        CatchUp();
        push();
    }
    eventfd_write(m_bell.Get(), 1);
}

void Child::CatchUp()
{
    if (!m_shared->fromHost.IsEmpty() && !Scheduling::OfThisThread().IsRealTime())
        Ask({channel::Request::CatchUp});
}

bool Child::Play(std::chrono::nanoseconds patience)
{
    channel::Block& block = m_shared->block;
    if (const ThreadId player = block.player; player > 0 && block.scheduling.IsRealTime())
        LendThisProcessor(player);
    m_handedOver = Clock::now();
    block.asked.Set(block.asked.Get() + 1);
    return IsIdle(patience);
}

bool Child::IsIdle(std::chrono::nanoseconds patience)
{
    constexpr auto kPulse = 20ms; // how soon a long wait finds that the program has gone
    const channel::Block& block = m_shared->block;
    while (!block.done.WaitFor(block.asked.Get(), std::min(m_handedOver + patience, Clock::now() + kPulse))) {
        if (Clock::now() >= m_handedOver + patience)
            return false;
        if (IsDead())
            m_handedOver = {};
    }
    return true;
}
