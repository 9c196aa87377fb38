#pragma once

#include "model/wiring/stream_types.h"

#include <cstdint>

/// How a connector that starts as a Template came by its type: what module ports and wireless links remember.
struct AdaptiveType {
    bool chosen = false;        ///< by the user, so it stays when the links go
    bool stream = false;        ///< it follows its consumer between Poly and Mono, and falls back to Stream
    bool booleanStream = false; ///< the same for their Boolean twins

    static AdaptiveType Chosen(ConnectorType type)
    {
        using enum ConnectorType;
        return {type != Template, type == Stream, type == StreamBoolean};
    }

    /// Notes the family of a type that came with a link.
    void Adopt(ConnectorType type)
    {
        stream |= IsSignalStream(type);
        booleanStream |= IsBooleanStream(type);
    }

    /// Stream or StreamBoolean for a connector of that family, else None.
    ConnectorType OpenType(ConnectorType current) const
    {
        using enum ConnectorType;
        if (stream || current == Stream)
            return Stream;
        return booleanStream || current == StreamBoolean ? StreamBoolean : None;
    }

    /// The user chose Poly or Mono: the connector then tells its sources, as a consumer would.
    bool IsFixedStream(ConnectorType current) const
    {
        return chosen && !stream && IsSignalStream(current) && !IsOpenStream(current);
    }
    bool IsFixedStreamBoolean(ConnectorType current) const
    {
        return chosen && !booleanStream && IsBooleanStream(current) && !IsOpenStream(current);
    }

    /// As records hold it. Before version 60 the byte only said whether the type was chosen.
    uint8_t ToByte() const { return chosen | stream << 1 | booleanStream << 2; }
    static AdaptiveType FromByte(uint8_t byte, int version)
    {
        if (version < 60)
            return {byte != 0};
        return {(byte & 1) != 0, (byte & 2) != 0, (byte & 4) != 0};
    }
};
