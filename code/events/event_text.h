#pragma once

/// The event language, as it is read. A text declares its connectors and then says what an event at an input does:
///
///     floatin go; floatout level; floatout done;
///     go.trigger() { level = 1; level.trigger(); sleep(); done.trigger(); }
///     go.midievent(status, channel, data1, data2) { done.midievent(noteon); }

#include "catalogue/connector_type.h"
#include "code/token_reader.h"

struct EventStatement {
    enum class Action { Assign, Trigger, Midi, Sleep };

    Action action;
    std::string target = {};
    float value = 0;    ///< of an assignment
    uint8_t status = 0; ///< of a MIDI message

    bool operator==(const EventStatement&) const = default;
};

struct CCodeEventHandler {
    std::string objectName;
    std::string eventName;
    std::string codeText;
    std::vector<EventStatement> statements;

    std::string GetText() const;
};

struct EventConnector {
    std::string name;
    ConnectorType type; ///< Midi where nothing else comes or goes by it: the language has no word for that

    bool operator==(const EventConnector&) const = default;
};

struct EventGlobals {
    std::vector<EventConnector> inputs;
    std::vector<EventConnector> outputs;
};

struct EventText : TextRemarks {
    std::string globalText;
    EventGlobals globals;
    std::vector<CCodeEventHandler> handlers;
};

/// Reads up to the first place that doesn't fit. The language has no comments, and its names may hold blanks.
EventText SplitEventCode(std::string_view text);

/// A text that splits into the same again.
std::string JoinEventCode(const EventText& split);
