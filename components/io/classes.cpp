#include "components/io/classes.h"

#include "components/io/midi_messages.h"
#include "components/io/sample_rate.h"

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
