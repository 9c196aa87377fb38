#pragma once

#include "support/sound/stream_rig.h"

/// The skeleton of a polyphonic instrument, played without a device. Its middle is the user's to fill:
///
///     patch.voices["Freq"] >> root.Add(Kind::Sawtooth) >> patch.mix;
///     root.Finish();
struct VoicePatch {
    explicit VoicePatch(const Recipe& root, Kind allocator = Kind::MidiToVoices);

    /// Sources of a value. Set has it change.
    Ingredient Float(float value) const;
    Ingredient Int(int value) const;
    Ingredient True() const;
    static void Set(Ingredient source, float value);

    struct Times {
        int attack, decay;
        float sustain;
        int release;
    };
    /// An envelope that holds its voice.
    Ingredient Envelope(Times times, Kind kind = Kind::Adsr) const;
    Ingredient Product(const LinkEnd& first, const LinkEnd& second) const;

    void NoteOn(int note, int velocity = 127) const;
    void NoteOff(int note) const;
    void MovePedal(int value) const;
    std::vector<float> Play(int frames) const { return output.As<TestOutput>().Play(frames); }
    bool HasProcesses() const;

    Recipe root;
    Ingredient allocator;
    Ingredient voices = root.Add(Kind::VoicesToPoly);
    Ingredient mix = root.Add(Kind::PolyToMono);
    Ingredient output = AddOwn<TestOutput>(root);
};
