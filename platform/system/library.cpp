#include "platform/system/library.h"

#include "platform/files/paths.h"

#include <clocale>
#include <dlfcn.h>
#include <elf.h>
#include <filesystem>
#include <fstream>

namespace {

/// Whether the file has all that is mapped of it. Loading one that was cut short would end the program by a signal.
bool IsWhole(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    const auto read = [&](auto& header) { return bool(file.read(reinterpret_cast<char*>(&header), sizeof header)); };
    std::error_code ignored;
    const uint64_t size = std::filesystem::file_size(path, ignored);

    Elf64_Ehdr library{};
    read(library);
    file.seekg(library.e_phoff);
    for (Elf64_Phdr segment; library.e_phnum > 0; --library.e_phnum)
        if (!read(segment) || (segment.p_type == PT_LOAD && segment.p_offset + segment.p_filesz > size))
            return false;
    return true;
}

void* Load(const std::string& path)
{
    return IsWhole(path) ? dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE) : nullptr;
}

} // namespace

Library::Library(std::string_view path) : m_handle(Load(NativePath(path))) {}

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
