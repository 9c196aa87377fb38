#pragma once

#include "platform/bytes.h"

/// Bytes that the program carries within itself. Each is a static object in a source file that the build writes.
class Resource {
public:
    Resource(std::string_view type, int id, ByteSpan bytes);
    Resource(const Resource&) = delete;

    /// Empty when the program has none such.
    static ByteSpan Find(std::string_view type, int id);

private:
    std::string_view m_type;
    int m_id;
    ByteSpan m_bytes;
    const Resource* m_next;
};
