#include "components/io/host/song_events.h"

void HostReporter::Register()
{
    m_reported.resize(OutputCount());
    for (int out = 0; out < OutputCount(); ++out)
        m_reported[out] = GetValue(out);
    Values().Listeners().Add(*this);
}

void HostReporter::OnHostChange()
{
    for (int out = 0; out < OutputCount(); ++out)
        if (const float value = GetValue(out); std::exchange(m_reported[out], value) != value)
            Out(out).SendTrigger(NewTriggerId());
}

float CInstTimeInfo::GetValue(int out) const
{
    switch (out) {
    case kSampleRate: return GetSynth().GetSampleRate();
    case kTempo: return HasHost() || !In(0).IsLinked() ? Values().Get(&Song::tempo) : In(0).GetFloat(NewTriggerId());
    default: return Values().Get(&Song::playing);
    }
}
