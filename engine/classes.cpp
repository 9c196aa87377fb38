#include "engine/classes.h"

#include "engine/devices/audio/asio_in.h"
#include "engine/devices/audio/asio_out.h"
#include "engine/devices/audio/direct_sound_out.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/midi_out.h"
#include "engine/host/host_channels.h"
#include "engine/host/host_voices.h"
#include "engine/streams/poly_to_mono.h"
#include "engine/voices/filter_layer.h"
#include "engine/voices/midi_to_multi_voice.h"
#include "engine/voices/midi_to_poly.h"
#include "engine/voices/midi_to_voices.h"
#include "engine/voices/voices_to_poly.h"

std::span<const ClassEntry> GetEngineClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstAsioIn),
        CLASS(CInstAsioOut),
        CLASS(CInstDPIn),
        CLASS(CInstDPOut),
        CLASS(CInstDPVoices),
        CLASS(CInstDirectSoundOut),
        CLASS(CInstFirstChannelPolyToMono),
        CLASS(CInstMidiExtIn),
        CLASS(CInstMidiToMultiVoice),
        CLASS(CInstMidiToPoly),
        CLASS(CInstMidiToVoices),
        CLASS(CInstMonoExtOut),
        CLASS(CInstPolyToMono),
        CLASS(CInstVoiceFilterLayer),
        CLASS(CInstVoicesToPoly),
        CLASS(CInstVstIn),
        CLASS(CInstXMidiIn),
        CLASS(CInstXMidiOut),
    };
    // clang-format on
    return kClasses;
}
