// SFZ instruments, with one sample beside them.

#include "reader.h"

#include "components/factory.h"
#include "model/synth.h"

namespace {

constexpr std::string_view kInstrument = R"(// The lower half
<group> lochan=1 hichan=16 lovel=0 hivel=100 volume=-6.5 pan=20 ampeg_attack=0.01 fileg_sustain=5e1
<region> sample=looped.wav lokey=c#2 hikey=Bb3 pitch_keycenter=48 tune=-3 loop_mode=loop_sustain
<region> key=60 count=2 loop_start=4 loop_end=9 sample=..\other folder\not there.WAV cutoff=800
<group>
<region> sample=/looped.wav loop_mode=one_shot transpose=12 // the rest
)";

std::vector<Bytes> MakeSeeds()
{
    return {Bytes(kInstrument.begin(), kInstrument.end())};
}

bool Read(ByteSpan text)
{
    static const std::string sample = PutInFile("looped.wav", MakeLoopedWave());
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    const Ingredient parser = root.Add(Kind::String).Holding(PutInFile("input.sfz", text)) >> root.Add(Kind::SfzParser);
    Fire(parser["Load"]);
    return parser->R2L_GetInt(0, 0) == 0;
}

} // namespace

const Reader kSfzReader{"sfz", MakeSeeds, Read};
