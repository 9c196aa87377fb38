#pragma once

#include "model/module/module.h"

/// Inside the host studio a schematic has the host's audio and voices, and elsewhere devices and an allocator. Each
/// loads as the component that stands in for it where the program now runs.

/// Nothing for a kind that loads as itself.
std::optional<Kind> StandInFor(Kind kind);

/// Gives a new stand-in the first device, where it needs one.
void PrepareStandIn(CInst& standIn);

/// The host's voices came from nowhere; their stand-ins get a MIDI In to play them.
void FeedVoiceStandIns(CInstCustom& module, const InstList& standIns);
