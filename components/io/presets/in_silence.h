#pragma once

#include "engine/streams/stream_engine.h"

/// Makes a change to many parameters, of which nothing is heard or seen until it is whole. The sound then starts
/// afresh.
template <class Change>
void InSilence(CSynth& synth, Change change)
{
    {
        const EngineSuspension suspension(synth);
        change();
        synth.ResetVoices();
    }
    synth.Redraw();
}
