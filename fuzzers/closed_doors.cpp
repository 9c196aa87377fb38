// A schematic may load libraries, run programs, write files and sleep, and its machine code may do anything at all.
// A fuzzer's mustn't. The linker meets these definitions first, and takes them in place of the real ones.

#include "asm/running/entry_stub.h"
#include "components/data/triggers/trigger_thread.h"
#include "platform/files/files.h"
#include "platform/system/database.h"
#include "platform/system/library.h"
#include "platform/system/programs.h"

LoopNumber RunGeneratedCode(LowPtr<const MachineCode>, LowPtr<uint8_t>, int32_t, int32_t, const SampleTap*,
                            const SampleTap*) noexcept
{
    return 0;
}

Library::Library(std::string_view) : m_handle(nullptr) {}

bool RunProgram(const std::vector<std::string>&, const std::function<bool()>&)
{
    return false;
}

void OpenWithDesktop(std::string_view) {}

DataBase::DataBase(std::string_view)
{
    throw DatabaseError("A fuzzer opens no database.");
}

void WriteFile(std::string_view, ByteSpan)
{
    throw FileError("A fuzzer writes no file.");
}

bool CanWriteFile(std::string_view)
{
    return false;
}

bool CreateFolders(std::string_view)
{
    return false;
}

void CInstSleep::L2R_Trigger(int id, int in)
{
    if (in == kTrigger)
        Out(0).SendTrigger(id);
}
