// fuzzer --READER              writes the seeds to corpus/, and sees that each is taken: all that the tests do
// fuzzer --READER OPTION...    is libFuzzer, with its options; given a file that it has found, it reads that again
//
// Both work in the current folder. See ./fuzz.

#include "reader.h"

#include "model/wiring/muting.h"
#include "platform/application.h"
#include "platform/files/settings.h"
#include "platform/memory/low_memory.h"
#include "platform/messages.h"
#include "platform/text/text.h"
#include "platform/threads/clock.h"
#include "platform/threads/ui_thread.h"

#include <filesystem>

extern "C" [[gnu::weak]] int LLVMFuzzerRunDriver(int* count, char*** words, int (*read)(const uint8_t*, size_t));
extern "C" [[gnu::weak]] size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t room);

namespace {

const Reader* reader = nullptr;

const Reader& FindReader(std::string_view option)
{
    for (const Reader* each : {&kModuleReader, &kClippingReader, &kWaveReader, &kSfzReader, &kPresetReader})
        if (option == "--" + std::string(each->name))
            return *each;
    throw std::invalid_argument("There is no reader of that name.");
}

/// No input has a say in the next.
void StartAfresh()
{
    RunPendingUiWork();
    GetAppSettings() = {};
}

bool Read(ByteSpan input)
{
    const bool isTaken = reader->read(input);
    StartAfresh();
    return isTaken;
}

void Sow()
{
    std::filesystem::create_directory("corpus");
    for (int number = 0; const Bytes& seed : reader->makeSeeds())
        if (const std::string path = PutInFile(Format("corpus/seed-%d", ++number), seed); !Read(seed))
            throw std::logic_error(path + " was refused.");
}

/// The leak checker doesn't look into low memory.
bool LeavesLowMemory(ByteSpan input)
{
    const size_t before = LowBytesInUse();
    Read(input);
    return LowBytesInUse() > before;
}

int Try(const uint8_t* data, size_t size)
{
    constexpr int kMayBeKept = 0, kNotToBeKept = -1;
    const auto start = Clock::now();
    if (LeavesLowMemory({data, size}) && LeavesLowMemory({data, size})) // a shared table is made once
        throw std::logic_error("Low memory has leaked.");
    // A loop is given a quarter of a second. If such inputs had offspring, there would be no time for any others.
    return SecondsSince(start) < 0.04 + size * 1e-5 ? kMayBeKept : kNotToBeKept;
}

} // namespace

/// One change in three is made to the schematic, and the others to its bytes.
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t room, unsigned seed)
{
    std::mt19937 random(seed);
    try {
        const Bytes grown = reader->grow && random() % 3 == 0 ? reader->grow({data, size}, random) : Bytes();
        if (!grown.empty() && grown.size() <= room)
            return std::ranges::copy(grown, data).out - data;
    } catch (const std::runtime_error&) {
    }
    return LLVMFuzzerMutate(data, size, room);
}

int main(int count, char** words)
{
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
        setenv(variable, std::filesystem::current_path().c_str(), 1);
    const Application application(Application::Display::None);
    const MessageRedirect unheard([](const std::string&) {});

    reader = &FindReader(count > 1 ? words[1] : "");
    if (count == 2 || !LLVMFuzzerRunDriver) {
        Sow();
        return 0;
    }
    // What a schematic does at its triggers is its program, which may count to a billion.
    const Muting muting(getenv("FUZZ_TRIGGERS") ? Muting::kNone : Muting::kEvents);
    return LLVMFuzzerRunDriver(&count, &words, Try);
}
