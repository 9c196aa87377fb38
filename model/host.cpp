#include "model/host.h"

namespace {

constinit Host noHost;
constinit Host* current = &noHost;

} // namespace

Host& CurrentHost()
{
    return *current;
}

HostScope::HostScope(Host& host) : ScopedValue(current, &host) {}
