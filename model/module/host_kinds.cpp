#include "model/module/host_kinds.h"

#include "model/bases/option_selector.h"

namespace {

void SelectFirstDevice(CInst& inst)
{
    if (auto* selector = dynamic_cast<CInstOptionSelector*>(&inst))
        selector->ToggleOption(0);
}

} // namespace

std::optional<Kind> StandInFor(Kind kind)
{
    switch (kind) {
    case Kind::HostAudioInput: return Kind::AsioIn;
    case Kind::HostAudioOutput: return Kind::DirectSoundOut;
    case Kind::HostVoices: return Kind::MidiToVoices;
    default: return {};
    }
}

void PrepareStandIn(CInst& standIn)
{
    if (standIn.GetKind() == Kind::DirectSoundOut)
        SelectFirstDevice(standIn);
}

void FeedVoiceStandIns(CInstCustom& module, const InstList& standIns)
{
    constexpr Point kMidiInPlace{2, 6};
    InstList voices = standIns;
    std::erase_if(voices, [](const CInst* inst) { return inst->GetKind() != Kind::MidiToVoices; });
    CInst* midiIn = voices.empty() ? nullptr : module.AddInst(Kind::MidiIn, kMidiInPlace);
    if (!midiIn)
        return;
    for (CInst* inst : voices)
        module.Contents().AddLink(midiIn->Out(0), inst->In(0));
    SelectFirstDevice(*midiIn);
}
