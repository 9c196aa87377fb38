#pragma once

#include "model/roster.h"
#include "model/wireless/wireless_out.h"

#include <map>

/// Which wireless output feeds which input.
///
/// An output serves the inputs of its channel in the modules below its base, never those beside it. A module that sends
/// on the channel itself still hears from outside, but hides the channel from the modules within it.
///
/// Connections are made only when one of these functions is called, and no compile follows by itself: streams need one.

Roster<CInstWirelessOut>& WirelessOutputsOf(CSynth& synth);

/// After a load: the stored connections, and the rule for outputs that have none.
void LinkAllWireless(CSynth& synth);

/// Tells the ends of links that have come or gone, as those of a wire are told.
void RelinkAllWireless(CSynth& synth);
/// The outputs of one channel.
void RelinkWireless(CSynth& synth, const WirelessChannel& channel);

/// The inputs that a new output of this channel in this module would serve, in the order of the modules.
std::vector<CInstWirelessIn*> FindWirelessIns(CInstCustom& module, const WirelessChannel& channel);
/// For each module, the outputs that an input of this channel would hear in a new module within it.
std::map<const CInstCustom*, std::vector<CInstWirelessOut*>> FindWirelessOuts(CSynth& synth,
                                                                              const WirelessChannel& channel);
