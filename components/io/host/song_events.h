/// What the host says of its song, as events.
#pragma once

#include "components/io/host/studio_help.h"
#include "engine/host/host_values.h"
#include "model/synth.h"

/// Its outputs answer values of the host's, and each sends a trigger when the host has changed its own.
class HostReporter : public HelpsInStudio<CInst>, HostListener {
public:
    using HelpsInStudio::HelpsInStudio;

    float R2L_GetFloat(int id, int out) override { return GetValue(out); }
    bool R2L_GetBoolean(int id, int out) override { return GetValue(out) != 0; }

    void Register() override;
    void Unregister() override { Values().Listeners().Remove(*this); }
    void OnHostChange() override;

protected:
    using Song = HostValues::Song;

    HostValues& Values() const { return GetSynth().Service<HostValues>(); }
    virtual float GetValue(int out) const = 0;

private:
    FloatArray m_reported;
};

template <HostValues::Value HostValues::Song::*... values>
class SongReporter : public HostReporter {
public:
    using HostReporter::HostReporter;

private:
    float GetValue(int out) const override { return Values().Get(std::array{values...}[out]); }
};

// clang-format off
struct CInstTempoFloat         : SongReporter<&HostValues::Song::tempo>   { using SongReporter::SongReporter; };
struct CInstIsPlayingBool      : SongReporter<&HostValues::Song::playing> { using SongReporter::SongReporter; };
struct CInstOfflineMode        : SongReporter<&HostValues::Song::offline> { using SongReporter::SongReporter; };
struct CInstTimeSignatureFloat : SongReporter<&HostValues::Song::numerator, &HostValues::Song::denominator> {
    using SongReporter::SongReporter;
};
// clang-format on

class CInstVSTEditorOpen final : public HostReporter {
public:
    using HostReporter::HostReporter;
    std::string GetName() const override { return IsHostStudioMode() ? "Editor Open" : CInst::GetName(); }

private:
    float GetValue(int out) const override { return Values().IsEditorOpen(); }
};

/// Timing Info. Its input gives it a tempo to test with, in silence, where there is no host.
class CInstTimeInfo final : public HostReporter {
public:
    using HostReporter::HostReporter;

    void OnSampleRateChange() override { OnHostChange(); }

private:
    enum Output { kSampleRate, kTempo, kPlaying };

    float GetValue(int out) const override;
};
