#include "asm/running/callback.h"

#include "platform/memory/executable_memory.h"
#include "platform/text/text.h"

// In entry_stub.S.
extern "C" const uint8_t kCallbackGate[], kCallbackGateEnd[];

namespace {

ExecutableMemory LoadGate()
{
    const ByteSpan code(kCallbackGate, kCallbackGateEnd);
    ExecutableMemory gate(code.size());
    gate.Fill(code);
    return gate;
}

} // namespace

std::string Callback::CallText() const
{
    static const ExecutableMemory gate = LoadGate();
    return Format("mov eax,%d; mov ecx,eax; mov eax,%d; call eax;", AddressOf(m_record), AddressOf(gate.Entry()));
}
