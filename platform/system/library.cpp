#include "platform/system/library.h"

#include "platform/files/paths.h"

#include <clocale>
#include <dlfcn.h>

Library::Library(std::string_view path)
    : m_handle(dlopen(NativePath(path).c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE))
{
}

Library::~Library()
{
    if (m_handle)
        dlclose(m_handle);
}

void* Library::FindSymbol(const char* name) const
{
    return m_handle ? dlsym(m_handle, name) : nullptr;
}

KeepNumbersPlain::~KeepNumbersPlain()
{
    if (*std::localeconv()->decimal_point != '.')
        std::setlocale(LC_NUMERIC, "C");
}
