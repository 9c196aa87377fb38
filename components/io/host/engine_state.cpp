#include "components/io/host/engine_state.h"

#include "engine/devices/audio/synth_audio.h"
#include "platform/files/settings.h"

namespace {

template <int BufferSizes::*size>
float AsioFrames(CSynth& synth)
{
    return synth.Service<SynthAudio>().GetAsioBufferSizes().*size;
}

constexpr struct {
    const char* name;
    float (*read)(CSynth&);
} kSettings[] = {
    {"Default Zoom Level", [](CSynth&) { return GetAppSettings().defaultZoom; }},
    {"Sample Rate", [](CSynth& synth) { return synth.GetSampleRate(); }},
    {"ASIO Frames Prefered Size", AsioFrames<&BufferSizes::preferred>},
    {"ASIO Frames Min Size", AsioFrames<&BufferSizes::minimum>},
    {"ASIO Frames Max Size", AsioFrames<&BufferSizes::maximum>},
    {"ASIO Frames Granularity", AsioFrames<&BufferSizes::granularity>},
};

} // namespace

CInstXSettings::CInstXSettings(const Placement& placement)
    : CInstOptionSelector(placement, Mode::Single, {.highlight = Colour{0xFF80C080}, .selected = Colour{0xFF004000}})
{
    StringArray names;
    for (const auto& setting : kSettings)
        names.push_back(setting.name);
    SetOptions(std::move(names));
}

void CInstXSettings::SelectAt(int option, Notify notify)
{
    Select(option);
    if (notify == Notify::Yes)
        Out(0).SendTrigger(NewTriggerId());
}

float CInstXSettings::R2L_GetFloat(int, int)
{
    return IsOption(GetSelection()) ? kSettings[GetSelection()].read(GetSynth()) : 0;
}
