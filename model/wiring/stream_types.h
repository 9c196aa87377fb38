#pragma once

#include "catalogue/connector_type.h"

/// The families of stream types. Stream and StreamBoolean are open: they become Poly or Mono with their consumer.

constexpr bool IsSignalStream(ConnectorType type)
{
    using enum ConnectorType;
    return type == Stream || type == Poly || type == Mono || type == Mono4;
}

constexpr bool IsBooleanStream(ConnectorType type)
{
    using enum ConnectorType;
    return type == StreamBoolean || type == PolyBoolean || type == MonoBoolean;
}

constexpr bool IsOpenStream(ConnectorType type)
{
    return type == ConnectorType::Stream || type == ConnectorType::StreamBoolean;
}

constexpr bool IsStream(ConnectorType type)
{
    return IsSignalStream(type) || IsBooleanStream(type) || type == ConnectorType::PolyInt;
}

/// What joins components into one section of compiled code.
constexpr bool IsCompiled(ConnectorType type)
{
    return IsStream(type) || type == ConnectorType::Frame;
}

/// Neither None nor Template.
constexpr bool IsSettled(ConnectorType type)
{
    return type != ConnectorType::None && type != ConnectorType::Template;
}

/// What an open type becomes in a section whose consumer wants `wanted`, of either family.
constexpr ConnectorType AdaptStream(ConnectorType open, ConnectorType wanted)
{
    using enum ConnectorType;
    const bool boolean = open == StreamBoolean;
    switch (wanted) {
    case Poly:
    case PolyBoolean: return boolean ? PolyBoolean : Poly;
    case Mono:
    case MonoBoolean: return boolean ? MonoBoolean : Mono;
    case Stream:
    case StreamBoolean: return open;
    default: return boolean || !IsStream(wanted) ? open : wanted; // any other type would take it out of its section
    }
}
