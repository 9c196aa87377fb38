#include "components/io/host/studio_help.h"

#include "catalogue/kinds.h"

const char* FindStudioHelp(Kind kind)
{
    switch (kind) {
    case Kind::TimeSignature:
    case Kind::TimeSignatureFloat:
        return "Outputs the time signature used by Dorvane Studio.\n"
               "This is represented by a numerator and denominator (for example, numerator=1 & denominator=4 for time "
               "signature of 1/4 )";
    case Kind::VstEditorOpen: return "Returns True if the window for this plugin is open in Dorvane Studio";
    case Kind::IsPlayingBoolean:
        return "This component will output True when Dorvane Studio is playing and False otherwise";
    case Kind::IsPlaying: return "This component will output 1.0 when Dorvane Studio is playing and 0.0 otherwise";
    case Kind::Tempo:
    case Kind::TempoFloat: return "Outputs the tempo used by Dorvane Studio";
    case Kind::SampleRate: return "Outputs the current sample rate in use in Dorvane Studio";
    case Kind::PpqPosition: return "Outputs the current song's quarter position. This is a floating point value";
    case Kind::SamplePosition: return "Outputs the song's current sample position";
    case Kind::DelayCompensation:
        return "Allows you to send latency delay compensation to Dorvane Studio. The delay time is expressed as a "
               "number of samples.\n"
               "You should only use this component once.";
    default: return nullptr;
    }
}
