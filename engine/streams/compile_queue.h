#pragma once

#include "platform/threads/ui_thread.h"

#include <cstdint>
#include <functional>
#include <optional>

/// What a compile has to do beside writing all code anew.
struct CompileOrder {
    bool readControls = false;
    bool runInitCode = false; ///< of the mono section
    bool startAnew = false;   ///< no sound goes on

    CompileOrder& operator|=(const CompileOrder& other)
    {
        readControls |= other.readControls;
        runInitCode |= other.runInitCode;
        startAnew |= other.startAnew;
        return *this;
    }
};

/// Has the streams compiled at once, unless a compile is under way, which may itself set off another, or the queue is
/// closed, or an event has asked for too many. Orders that wait become one.
class CompileQueue {
public:
    /// The second call comes when no more is to be done.
    CompileQueue(std::function<void(CompileOrder)> compile, std::function<void()> finish)
        : m_compile(std::move(compile)), m_finish(std::move(finish))
    {
    }

    void Add(CompileOrder order);
    /// Makes the passes of another layout while orders wait. False, and no call, in the middle of a compile.
    bool DoBetween(const std::function<void()>& passes);

    bool IsCompiling() const { return m_compiling; }
    bool IsWaiting() const { return m_waiting.has_value(); }

    // These come in pairs.
    void Close() { ++m_closed; }
    void Open();

private:
    void Work();
    /// Whether the current event has asked for too many.
    bool CountForEvent();

    std::function<void(CompileOrder)> m_compile;
    std::function<void()> m_finish;
    std::optional<CompileOrder> m_waiting;
    bool m_compiling = false;
    int m_closed = 0;
    uint64_t m_lastCause = 0;
    int m_compilesForCause = 0;
    Doorbell m_eventIsOver{[this] { Work(); }};
};
