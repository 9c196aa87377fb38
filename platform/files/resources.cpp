#include "platform/files/resources.h"

#include <utility>

namespace {

constinit const Resource* newest = nullptr;

} // namespace

Resource::Resource(std::string_view type, int id, ByteSpan bytes)
    : m_type(type), m_id(id), m_bytes(bytes), m_next(std::exchange(newest, this))
{
}

ByteSpan Resource::Find(std::string_view type, int id)
{
    for (const Resource* resource = newest; resource; resource = resource->m_next)
        if (resource->m_type == type && resource->m_id == id)
            return resource->m_bytes;
    return {};
}
