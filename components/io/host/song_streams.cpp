#include "components/io/host/song_streams.h"

#include "model/synth.h"
#include "platform/text/text.h"

namespace {

std::string StoreInAllLanes(int out)
{
    return ReplaceAll("fst out#[0]; fst out#[1]; fst out#[2]; fstp out#[3];", "#", std::to_string(out));
}

} // namespace

std::string SongText(CSynth& synth, std::initializer_list<HostValues::Value HostValues::Song::*> values)
{
    std::string text;
    for (int out = 0; const auto value : values)
        text += Format("mov eax,%d; fld [eax];", AddressOf(synth.Service<HostValues>().Find(value))) +
                StoreInAllLanes(out++);
    return text;
}

CInstSamplePos::CInstSamplePos(const Placement& placement)
    : HelpsInStudio(placement),
      m_position(placement.synth.Service<HostValues>().Find(&HostValues::Song::samplePosition))
{
    Recompile(Format("mov eax,%d; mov eax,[eax]; fld [eax]; mov eax,%d; fld [eax]; fsub;", AddressOf(m_position),
                     AddressOf(m_zeroPoint)) +
              StoreInAllLanes(0));
}
