#include "model/host.h"

namespace {

constinit Host nobody;
constinit Host* current = &nobody;

} // namespace

Host& CurrentHost()
{
    return *current;
}

HostScope::HostScope(Host& host) : ScopedValue(current, &host) {}
