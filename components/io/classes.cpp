#include "components/io/classes.h"

#include "components/io/host/sample_rate.h"
#include "components/io/midi/midi_messages.h"

std::span<const ClassEntry> GetIoClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstMidiToInt),
        CLASS(CInstMidiEvent),
        CLASS(CInstSampleRate),
    };
    // clang-format on
    return kClasses;
}
