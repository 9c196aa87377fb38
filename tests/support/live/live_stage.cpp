#include "support/live/live_stage.h"

#include "catalogue/kinds.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "support/fixtures.h"

namespace {

CInstOptionSelector& Tick(CSynth& synth, Kind kind, int option)
{
    auto& selector = dynamic_cast<CInstOptionSelector&>(*synth.Root().FindInstByKind(kind));
    selector.SelectAt(option, CInstOptionSelector::Notify::Yes);
    return selector;
}

} // namespace

void LiveStage::PlugIn(CSynth& synth)
{
    AddMissingDeviceComponents(synth);
    Tick(synth, Kind::MidiIn, CInstXMidiIn::OptionOf(0));
    if (!m_peer.AwaitConnection("peer:keys", "Velomander MIDI:in"))
        throw std::runtime_error("MIDI In doesn't listen to the peer");
}

CInstOptionSelector& LiveStage::Start(CSynth& synth, Kind output)
{
    CInstOptionSelector& selector = Tick(synth, output, 0);
    m_peer.Connect("Velomander:out_1", "peer:in");
    return selector;
}
