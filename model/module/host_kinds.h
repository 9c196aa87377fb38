#pragma once

#include "model/module/module.h"

/// A schematic that was made inside the host studio has the host's audio and voices. This program isn't in one, so they
/// load as the components that stand in for them.

/// Nothing for a kind that loads as itself.
std::optional<Kind> StandInFor(Kind kind);

/// Gives a new stand-in the first device, where it needs one.
void PrepareStandIn(CInst& standIn);

/// The host's voices came from nowhere; their stand-ins get a MIDI In to play them.
void FeedVoiceStandIns(CInstCustom& module, const InstList& standIns);
