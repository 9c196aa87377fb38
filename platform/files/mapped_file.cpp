#include "platform/files/mapped_file.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <QFile>

MappedFile::MappedFile(std::string_view path)
    : m_file(std::make_unique<QFile>(QString::fromStdString(NativePath(path))))
{
    const uint8_t* bytes = m_file->open(QIODevice::ReadOnly) ? m_file->map(0, m_file->size()) : nullptr;
    if (!bytes)
        throw FileError("Could not read " + std::string(path) + ": " + m_file->errorString().toStdString());
    m_bytes = {bytes, static_cast<size_t>(m_file->size())};
}

MappedFile::~MappedFile() = default;
