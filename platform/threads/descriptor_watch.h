#pragma once

#include <functional>
#include <memory>

class QSocketNotifier;

/// Calls on the user-interface thread for as long as a socket, a pipe or the like has something to read, or is closed.
class DescriptorWatch {
public:
    DescriptorWatch(int descriptor, std::function<void()> read);
    ~DescriptorWatch();

private:
    std::unique_ptr<QSocketNotifier> m_notifier;
};
