#include "components/io/classes.h"

#include "components/io/files/text_files.h"
#include "components/io/host/sample_rate.h"
#include "components/io/midi/controllers.h"
#include "components/io/midi/devices.h"
#include "components/io/midi/filters.h"
#include "components/io/midi/midi_messages.h"
#include "components/io/midi/notes.h"
#include "components/io/midi/sysex.h"
#include "components/io/presets/parameter_array.h"
#include "components/io/presets/parameters.h"
#include "components/io/presets/preset_manager.h"
#include "components/io/presets/preset_text_file.h"
#include "components/io/presets/routing.h"
#include "components/io/system/database.h"
#include "components/io/system/machine.h"
#include "components/io/system/programs.h"

std::span<const ClassEntry> GetIoClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstDBDataBase),
        CLASS(CInstDBGetFields),
        CLASS(CInstDBLoop),
        CLASS(CInstDBQuery),
        CLASS(CInstFindFiles),
        CLASS(CInstHDSerial),
        CLASS(CInstMAC),
        CLASS(CInstMidiAftertouch),
        CLASS(CInstMidiBuffer),
        CLASS(CInstMidiCC),
        CLASS(CInstMidiChannelFilter),
        CLASS(CInstMidiChord),
        CLASS(CInstMidiEvent),
        CLASS(CInstMidiExtOut),
        CLASS(CInstMidiFilterPort),
        CLASS(CInstMidiInDevices),
        CLASS(CInstMidiInSelect),
        CLASS(CInstMidiMono),
        CLASS(CInstMidiOutDevices),
        CLASS(CInstMidiOutSelect),
        CLASS(CInstMidiPitchBend),
        CLASS(CInstMidiPort),
        CLASS(CInstMidiSetPort),
        CLASS(CInstMidiToInt),
        CLASS(CInstNoteEqual),
        CLASS(CInstNoteEvent),
        CLASS(CInstNoteNameToInt),
        CLASS(CInstPreset),
        CLASS(CInstPresetArray),
        CLASS(CInstPresetChildren),
        CLASS(CInstPresetInParent),
        CLASS(CInstPresetManager),
        CLASS(CInstPresetSave),
        CLASS(CInstPresetSection),
        CLASS(CInstPresetString),
        CLASS(CInstSampleRate),
        CLASS(CInstShellExecute),
        CLASS(CInstStringToSysex),
        CLASS(CInstSysexToString),
        CLASS(CInstSystemTime),
        CLASS(CInstTextLoad),
        CLASS(CInstTextSave),
        CLASS(CInstWebURL),
    };
    // clang-format on
    return kClasses;
}
