#pragma once

#include "platform/weak_ref.h"

class CInst;

/// What travels on Voices connectors, from a voice allocator to the source of a poly section.
struct VoiceEvent {
    int tag = 0; ///< tells the voice from all others
    int note = 0;
    int velocity = 0;
    int value = 0;         ///< appears on the Voice Tag output
    WeakRef<CInst> source; ///< of a new voice: who hears when it has ended
};
