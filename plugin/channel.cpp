#include "plugin/channel.h"

#include <cerrno>
#include <poll.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/stat.h>

namespace channel {
namespace {

constexpr uint32_t kLongestMessage = 1 << 30;

struct Head {
    Request request;
    uint32_t size;
    int64_t number;
};

/// Repeats a send or a receive until all bytes have gone through.
template <class Byte, class Transfer>
bool TransferAll(Byte* bytes, size_t size, Transfer transfer)
{
    while (size > 0) {
        const ssize_t count = transfer(bytes, size);
        if (count == 0 || (count < 0 && errno != EINTR))
            return false;
        bytes += std::max<ssize_t>(count, 0);
        size -= std::max<ssize_t>(count, 0);
    }
    return true;
}

bool Poll(int socket, short events, std::chrono::milliseconds patience)
{
    pollfd watched{socket, events};
    return poll(&watched, 1, patience.count()) > 0;
}

} // namespace

Shared* Map(int file)
{
    struct stat status;
    if (fstat(file, &status) != 0 || status.st_size != sizeof(Shared))
        return nullptr;
    void* memory = mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    return memory == MAP_FAILED ? nullptr : static_cast<Shared*>(memory);
}

void Unmap(Shared* shared)
{
    munmap(shared, sizeof(Shared));
}

bool Send(int socket, const Message& message)
{
    const auto transfer = [socket](const uint8_t* bytes, size_t size) {
        return send(socket, bytes, size, MSG_NOSIGNAL);
    };
    const Head head{message.request, static_cast<uint32_t>(message.data.size()), message.number};
    return TransferAll(reinterpret_cast<const uint8_t*>(&head), sizeof head, transfer) &&
           TransferAll(message.data.data(), head.size, transfer);
}

std::optional<Message> Receive(int socket)
{
    const auto transfer = [socket](uint8_t* bytes, size_t size) { return recv(socket, bytes, size, 0); };
    Head head;
    if (!TransferAll(reinterpret_cast<uint8_t*>(&head), sizeof head, transfer) || head.size > kLongestMessage)
        return std::nullopt;
    Message message{head.request, head.number, Bytes(head.size)};
    if (!TransferAll(message.data.data(), head.size, transfer))
        return std::nullopt;
    return message;
}

bool WaitForMessage(int socket, Clock::time_point deadline)
{
    using namespace std::chrono;
    do {
        if (Poll(socket, POLLIN, std::max(ceil<milliseconds>(deadline - Clock::now()), 0ms)))
            return true;
    } while (Clock::now() < deadline); // a signal may have ended the wait
    return false;
}

bool IsClosed(int socket)
{
    return Poll(socket, POLLRDHUP, {});
}

} // namespace channel
