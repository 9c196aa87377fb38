#include "engine/classes.h"

#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/midi_out.h"

std::span<const ClassEntry> GetEngineClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstMidiExtIn),
        CLASS(CInstXMidiIn),
        CLASS(CInstXMidiOut),
    };
    // clang-format on
    return kClasses;
}
