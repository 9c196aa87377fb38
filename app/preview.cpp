#include "app/preview.h"

#include "app/player/exe_view.h"
#include "engine/devices/devices.h"
#include "engine/offline/offline_player.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/midi/midi_status.h"

#include <algorithm>

namespace {

constexpr double kSeconds = 10;
constexpr double kSecondsPerStep = 0.22;
constexpr int kStepsPerBar = 8;

/// A bass note under a broken chord.
struct Bar {
    uint8_t bass;
    uint8_t melody[kStepsPerBar];
};

// clang-format off
constexpr Bar kBars[] = {
    {45, {57, 64, 69, 72, 76, 72, 69, 64}}, // A minor
    {41, {57, 60, 65, 69, 72, 69, 65, 60}}, // F
    {48, {55, 60, 64, 67, 74, 72, 67, 64}}, // C
    {43, {55, 62, 67, 71, 74, 71, 67, 62}}, // G
};
// clang-format on
constexpr uint8_t kLastChord[] = {45, 57, 64, 71, 72};

std::vector<TimedMidi> ComposePhrase()
{
    std::vector<TimedMidi> phrase;
    const auto play = [&](uint8_t note, uint8_t velocity, int step, int steps) {
        constexpr double kBreath = 0.2; // of a step, between a note and the next
        phrase.push_back({step * kSecondsPerStep, {midi::kNoteOn, note, velocity}});
        phrase.push_back({(step + steps - kBreath) * kSecondsPerStep, {midi::kNoteOff, note, 0}});
    };
    constexpr uint8_t kLoud = 105, kSoft = 80;

    int step = 0;
    for (const Bar& bar : kBars) {
        play(bar.bass, kLoud, step, kStepsPerBar);
        for (const uint8_t note : bar.melody) {
            play(note, step % 4 == 0 ? kLoud : kSoft, step, 1);
            ++step;
        }
    }
    for (const uint8_t note : kLastChord)
        play(note, kSoft, step, kStepsPerBar);

    std::ranges::stable_sort(phrase, {}, &TimedMidi::seconds);
    return phrase;
}

/// Where the files go, without their endings. They are named after the file that was started: a title could be any
/// text, and lead out of the folder.
std::string PrepareStem(const CEXEDoc::Source& source)
{
    CreateFolders(GetCacheFolder());
    return JoinPath(GetCacheFolder(), GetPathStem(source.path.empty() ? GetProgramFile() : source.path));
}

} // namespace

Preview LeavePreview(CEXEDoc::Source source)
{
    const std::string stem = PrepareStem(source);

    CEXEDoc document(std::move(source));
    CEXEView view(document);
    CSynth& synth = view.Load();

    Preview preview{.picture = stem + ".png"};
    WriteFile(preview.picture, view.GetWindow().GetPicture().EncodePng());
    AddMissingDeviceComponents(synth);
    if (HasAudioOutput(synth)) {
        preview.recording = stem + ".wav";
        WriteFile(preview.recording, MakeWaveFile(OfflinePlayer(synth).Play(kSeconds, ComposePhrase())));
    }
    return preview;
}

std::string LeavePicture(Window& editor, const CEXEDoc::Source& source)
{
    const std::string path = PrepareStem(source) + "-editor.png";
    WriteFile(path, editor.GetPicture().EncodePng());
    return path;
}
