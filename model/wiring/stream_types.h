#pragma once

#include "catalogue/connector_type.h"

#include <algorithm>

/// A stream is computed in the section that reads it, and its type says which one that is. These are the families of
/// stream types: the first of each is open, and becomes one of the others with its consumers. A later one is a stronger
/// claim.
inline constexpr ConnectorType kStreamFamilies[][4] = {
    {ConnectorType::Stream, ConnectorType::Poly, ConnectorType::Mono4, ConnectorType::Mono},
    {ConnectorType::StreamBoolean, ConnectorType::PolyBoolean, ConnectorType::StreamBoolean,
     ConnectorType::MonoBoolean},
    {ConnectorType::StreamDouble, ConnectorType::PolyDouble, ConnectorType::Mono4Double, ConnectorType::MonoDouble},
};

/// Null for a type of no family.
constexpr const ConnectorType* FindStreamFamily(ConnectorType type)
{
    for (const auto& family : kStreamFamilies)
        if (std::ranges::count(family, type) > 0)
            return family;
    return nullptr;
}

/// Any type as it is before a consumer has spoken. Types that differ in nothing else are the same to a link.
constexpr ConnectorType OpenedType(ConnectorType type)
{
    const ConnectorType* family = FindStreamFamily(type);
    return family ? family[0] : type;
}

constexpr bool IsOpenStream(ConnectorType type)
{
    return FindStreamFamily(type) && OpenedType(type) == type;
}

constexpr bool IsDouble(ConnectorType type)
{
    return OpenedType(type) == ConnectorType::StreamDouble;
}

constexpr bool IsStream(ConnectorType type)
{
    return FindStreamFamily(type) || type == ConnectorType::PolyInt;
}

/// What joins components into one section of compiled code.
constexpr bool IsCompiled(ConnectorType type)
{
    return IsStream(type) || type == ConnectorType::Frame;
}

/// Whether triggers go over a link of this type.
constexpr bool HasTriggers(ConnectorType type)
{
    return !IsCompiled(type) && type != ConnectorType::View;
}

/// Neither None nor Template.
constexpr bool IsSettled(ConnectorType type)
{
    return type != ConnectorType::None && type != ConnectorType::Template;
}

/// 0 for an open type and for one of no family.
constexpr int ClaimOf(ConnectorType type)
{
    const ConnectorType* family = FindStreamFamily(type);
    return family ? std::ranges::find(family, family + 4, type) - family : 0;
}

/// What a stream becomes when a consumer wants `wanted`, of whatever family. The stronger claim stands, in whatever
/// order they came; an open type lifts them all.
constexpr ConnectorType AdaptStream(ConnectorType current, ConnectorType wanted)
{
    const ConnectorType* family = FindStreamFamily(current);
    return !family ? current : family[IsOpenStream(wanted) ? 0 : std::max(ClaimOf(current), ClaimOf(wanted))];
}
