/// What the host says of its song, as streams.
#pragma once

#include "components/io/host/studio_help.h"
#include "engine/host/host_values.h"
#include "engine/streams/stream_component.h"

/// The code that reads one value of the host's into each output, for every sample.
std::string SongText(CSynth& synth, std::initializer_list<HostValues::Value HostValues::Song::*> values);

template <HostValues::Value HostValues::Song::*... values>
class SongStream : public HelpsInStudio<CInstDynBase2> {
public:
    explicit SongStream(const Placement& placement) : HelpsInStudio(placement)
    {
        Recompile(SongText(placement.synth, {values...}));
    }
};

// clang-format off
struct CInstIsPlaying     : SongStream<&HostValues::Song::playing>      { using SongStream::SongStream; };
struct CInstTempo         : SongStream<&HostValues::Song::tempo>        { using SongStream::SongStream; };
struct CInstBarStartPos   : SongStream<&HostValues::Song::barStart>     { using SongStream::SongStream; };
struct CInstPPQPos        : SongStream<&HostValues::Song::quarterNotes> { using SongStream::SongStream; };
struct CInstTimeSignature : SongStream<&HostValues::Song::numerator, &HostValues::Song::denominator> {
    using SongStream::SongStream;
};
// clang-format on

class CInstSamplePos final : public HelpsInStudio<CInstDynBase2> {
public:
    explicit CInstSamplePos(const Placement& placement);

private:
    Low<LowPtr<HostValues::Value>> m_position;
    Low<float> m_zeroPoint;
};
