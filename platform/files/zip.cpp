#include "platform/files/zip.h"

#include "platform/files/archive.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>

#include <algorithm>
#include <memory>

namespace {

/// What minizip takes for a file.
struct MemoryFile {
    Bytes bytes;
    size_t position = 0;

    uLong Read(void* to, uLong count)
    {
        count = std::min<size_t>(count, bytes.size() - position);
        std::copy_n(bytes.begin() + position, count, static_cast<uint8_t*>(to));
        position += count;
        return count;
    }

    uLong Write(const void* from, uLong count)
    {
        bytes.resize(std::max<size_t>(bytes.size(), position + count));
        std::copy_n(static_cast<const uint8_t*>(from), count, bytes.begin() + position);
        position += count;
        return count;
    }

    long Seek(uint64_t offset, int origin)
    {
        const size_t base = origin == ZLIB_FILEFUNC_SEEK_SET   ? 0
                            : origin == ZLIB_FILEFUNC_SEEK_CUR ? position
                                                               : bytes.size();
        if (offset > bytes.size() - base)
            return -1;
        position = base + offset;
        return 0;
    }

    static MemoryFile& Of(void* opaque) { return *static_cast<MemoryFile*>(opaque); }

    zlib_filefunc64_def Callbacks()
    {
        return {
            .zopen64_file = [](void* self, const void*, int) { return self; },
            .zread_file = [](void* self, void*, void* to, uLong count) { return Of(self).Read(to, count); },
            .zwrite_file = [](void* self, void*, const void* from, uLong count) { return Of(self).Write(from, count); },
            .ztell64_file = [](void* self, void*) -> ZPOS64_T { return Of(self).position; },
            .zseek64_file = [](void* self, void*, ZPOS64_T offset, int from) { return Of(self).Seek(offset, from); },
            .zclose_file = [](void*, void*) { return 0; },
            .zerror_file = [](void*, void*) { return 0; },
            .opaque = this,
        };
    }
};

} // namespace

Bytes ZipOneEntry(const std::string& name, ByteSpan content)
{
    MemoryFile file;
    auto callbacks = file.Callbacks();
    const zipFile zip = zipOpen2_64("", APPEND_STATUS_CREATE, nullptr, &callbacks);

    const zip_fileinfo info{.tmz_date = {.tm_mday = 1, .tm_year = 1980}};
    const bool written = zipOpenNewFileInZip(zip, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                             Z_BEST_SPEED) == ZIP_OK &&
                         zipWriteInFileInZip(zip, content.data(), content.size()) == ZIP_OK;
    if (zipClose(zip, nullptr) != ZIP_OK || !written)
        throw ArchiveError("The data could not be compressed.");
    return std::move(file.bytes);
}

Bytes UnzipFirstEntry(ByteSpan bytes, size_t limit)
{
    const auto require = [](bool sound) {
        if (!sound)
            throw ArchiveError("The compressed data is damaged.");
    };

    MemoryFile file{{bytes.begin(), bytes.end()}};
    auto callbacks = file.Callbacks();
    const std::unique_ptr<void, decltype(&unzClose)> zip(unzOpen2_64("", &callbacks), unzClose);
    unz_file_info64 info;
    require(zip && unzGetCurrentFileInfo64(zip.get(), &info, nullptr, 0, nullptr, 0, nullptr, 0) == UNZ_OK &&
            unzOpenCurrentFile(zip.get()) == UNZ_OK);
    if (info.uncompressed_size > limit)
        throw ArchiveError("The compressed data is too large.");

    // Grow with what really comes out: the stated size is only a claim.
    Bytes content;
    uint8_t block[1 << 16];
    for (int count; (count = unzReadCurrentFile(zip.get(), block, sizeof block)) != 0;) {
        require(count > 0);
        content.insert(content.end(), block, block + count);
    }
    require(content.size() == info.uncompressed_size && unzCloseCurrentFile(zip.get()) == UNZ_OK);
    return content;
}
