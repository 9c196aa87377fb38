#include "model/module/host_kinds.h"

#include "catalogue/kinds.h"
#include "model/bases/option_selector.h"
#include "model/host.h"

namespace {

constexpr struct {
    Kind inStudio, elsewhere;
} kCounterparts[] = {
    {Kind::HostAudioInput, Kind::AsioIn},
    {Kind::HostAudioOutput, Kind::DirectSoundOut},
    {Kind::HostAudioOutput, Kind::AsioOut},
    {Kind::HostVoices, Kind::MidiToVoices},
};

void SelectFirstDevice(CInst& inst)
{
    if (auto* selector = dynamic_cast<CInstOptionSelector*>(&inst))
        selector->ToggleOption(0);
}

} // namespace

std::optional<Kind> StandInFor(Kind kind)
{
    for (const auto [inStudio, elsewhere] : kCounterparts)
        if (kind == (IsHostStudioMode() ? elsewhere : inStudio))
            return IsHostStudioMode() ? inStudio : elsewhere;
    return {};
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
