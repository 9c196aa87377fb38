#pragma once

#include "platform/memory/low_memory.h"

#include <string>

/// The only way from generated code back into C++. Neither a function nor its object lies low, so the code calls a gate
/// that does, with a record of the two in ECX.
class Callback {
public:
    using Function = void (*)(void* context) noexcept;

    Callback(Function function, void* context) : m_record({function, context}) {}

    /// The statements that make the call. It keeps EBX, EBP, ESI and EDI, and no other register.
    std::string CallText() const;

private:
    struct Record {
        Function function;
        void* context;
    };

    Low<Record> m_record;
};
