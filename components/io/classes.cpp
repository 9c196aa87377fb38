#include "components/io/classes.h"

#include "components/io/files/text_files.h"
#include "components/io/host/engine_state.h"
#include "components/io/host/plugin_info.h"
#include "components/io/host/song_events.h"
#include "components/io/host/song_streams.h"
#include "components/io/midi/controllers.h"
#include "components/io/midi/devices.h"
#include "components/io/midi/filters.h"
#include "components/io/midi/midi_messages.h"
#include "components/io/midi/notes.h"
#include "components/io/midi/sysex.h"
#include "components/io/plugins/native_component.h"
#include "components/io/plugins/vst_component.h"
#include "components/io/plugins/vst_questions.h"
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
        CLASS(CInstBarStartPos),
        CLASS(CInstClearAudio),
        CLASS(CInstDBDataBase),
        CLASS(CInstDBGetFields),
        CLASS(CInstDBLoop),
        CLASS(CInstDBQuery),
        CLASS(CInstDPController),
        CLASS(CInstFindFiles),
        CLASS(CInstHDSerial),
        CLASS(CInstIsPlaying),
        CLASS(CInstIsPlayingBool),
        CLASS(CInstLowLevel),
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
        CLASS(CInstOfflineMode),
        CLASS(CInstPPQPos),
        CLASS(CInstPluginFolder),
        CLASS(CInstPreset),
        CLASS(CInstPresetArray),
        CLASS(CInstPresetChildren),
        CLASS(CInstPresetInParent),
        CLASS(CInstPresetManager),
        CLASS(CInstPresetSave),
        CLASS(CInstPresetSection),
        CLASS(CInstPresetString),
        CLASS(CInstSamplePos),
        CLASS(CInstSampleRate),
        CLASS(CInstShellExecute),
        CLASS(CInstStringToSysex),
        CLASS(CInstSysexToString),
        CLASS(CInstSystemTime),
        CLASS(CInstTempo),
        CLASS(CInstTempoFloat),
        CLASS(CInstTextLoad),
        CLASS(CInstTextSave),
        CLASS(CInstTimeInfo),
        CLASS(CInstTimeSignature),
        CLASS(CInstTimeSignatureFloat),
        CLASS(CInstVLPlugin),
        CLASS(CInstVSTDelayCompensation),
        CLASS(CInstVSTEditorOpen),
        CLASS(CInstVSTPluginInfo),
        CLASS(CInstVst2),
        CLASS(CInstVstCanDo),
        CLASS(CInstVstParameter),
        CLASS(CInstVstParameterChange),
        CLASS(CInstWebURL),
        CLASS(CInstXSettings),
    };
    // clang-format on
    return kClasses;
}
