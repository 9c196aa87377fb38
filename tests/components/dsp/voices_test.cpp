/// Whole voices: from a MIDI message through allocator, compile and sound processes to samples.

#include "support/schematic.h"
#include "support/sound/spectrum.h"
#include "support/sound/voice_patch.h"

#include <gmock/gmock.h>

namespace {

using testing::Each;
using testing::ElementsAre;

using Samples = std::vector<float>;

/// The index of the first sample from `from` on that has reached the level, from whichever side.
int FirstAt(const Samples& samples, float level, int from = 0)
{
    const bool rising = samples[from] < level;
    const auto reached = [&](float sample) { return rising ? sample >= level : sample <= level; };
    return std::find_if(samples.begin() + from, samples.end(), reached) - samples.begin();
}

class Voices : public SchematicTest {
protected:
    /// A voice is only heard when something of it comes from its source.
    void Hear(const LinkEnd& signal)
    {
        patch.Product(patch.voices["Vel"], signal) >> patch.mix;
        root.Finish();
    }

    Ingredient Saw() { return patch.voices["Freq"] >> root.Add(Kind::Sawtooth); }

    /// True while the control is above 0.
    Ingredient Switch(Ingredient control)
    {
        const Ingredient test = AddText(root, 1, "float zero=0; movaps xmm0,in0; cmpps xmm0,zero,6; movaps out0,xmm0;");
        test->SetOutputType(0, ConnectorType::StreamBoolean);
        return control >> test;
    }

    VoicePatch patch{root};
};

TEST_F(Voices, AreInTuneAndHaveTheSawsPartials)
{
    Hear(Saw());
    for (const int note : {24, 45, 69, 100, 127}) {
        const double frequency = FrequencyOfNote(note);
        patch.NoteOn(note);
        const Samples samples = patch.Play(std::max(4096.0, 24 / frequency));
        patch.NoteOff(note);
        patch.Play(1);

        EXPECT_NEAR(CentsOff(samples, frequency), 0, 0.2) << note;
        const double fundamental = AmplitudeAt(samples, frequency);
        for (int k = 2; k <= 8; ++k)
            EXPECT_NEAR(AmplitudeAt(samples, k * frequency) / fundamental, k * frequency < 0.5 ? 1.0 / k : 0, 1e-3)
                << "harmonic " << k << " of note " << note;
    }
}

TEST_F(Voices, TheOldestIsStolenAndNothingIsLeftAtTheEnd)
{
    const int notes[] = {72, 76, 79, 83, 86, 89}; // none lies near a partial of another
    patch.Int(5) >> patch.allocator["Max"];
    const Ingredient sine = patch.voices["Freq"] >> root.Add(Kind::Sine);
    Hear(patch.Product(sine, patch.Envelope({10, 10, 0.5, 300})));

    for (const int note : notes) {
        patch.NoteOn(note);
        patch.Play(64);
    }
    const Samples chord = patch.Play(4096);
    for (const int note : notes)
        EXPECT_NEAR(AmplitudeAt(chord, FrequencyOfNote(note)), note == notes[0] ? 0 : 0.5, 1e-3) << note;

    for (const int note : notes)
        patch.NoteOff(note);
    patch.Play(290);
    EXPECT_TRUE(patch.HasProcesses());
    patch.Play(20);
    EXPECT_FALSE(patch.HasProcesses());
    EXPECT_THAT(patch.Play(64), Each(0));
    EXPECT_EQ(patch.allocator->R2L_GetString(synth.NewTriggerId(), nullptr, 0), "***** Voices ***** \r\n");
}

TEST_F(Voices, EachStartsWithItsOwnImpulseAndItsOwnValue)
{
    const Ingredient value = patch.Float(2);
    const Ingredient sum = root.Add(Kind::StreamAdd);
    root.Add(Kind::Impulse) >> sum[0];
    Hear(value >> root.Add(Kind::FloatToPoly) >> sum[1]);

    patch.NoteOn(60);
    EXPECT_THAT(patch.Play(2), ElementsAre(3, 2));
    patch.Set(value, 10);
    EXPECT_THAT(patch.Play(1), ElementsAre(2));
    patch.NoteOn(62);
    EXPECT_THAT(patch.Play(2), ElementsAre(13, 12));
}

class Envelopes : public Voices, public testing::WithParamInterface<Kind> {
protected:
    static constexpr int kSlack = 4; ///< the step of the coarsest of them
};

TEST_P(Envelopes, TakeTheTimesThatTheyAreGiven)
{
    Hear(patch.Envelope({.attack = 400, .decay = 800, .sustain = 0.25, .release = 1200}, GetParam()));
    patch.NoteOn(60);
    const Samples held = patch.Play(2000);
    const int peak = FirstAt(held, 1);
    EXPECT_NEAR(FirstAt(held, 0.5), 200, kSlack);
    EXPECT_NEAR(peak, 400, kSlack);
    EXPECT_NEAR(FirstAt(held, 0.25, peak) - peak, 800, kSlack);
    EXPECT_EQ(held.back(), 0.25);

    patch.NoteOff(60);
    EXPECT_NEAR(FirstAt(patch.Play(1300), 0), 1200, kSlack);
    EXPECT_FALSE(patch.HasProcesses());
}

TEST_P(Envelopes, ReleaseFromAnyLevelInTheSameTime)
{
    Hear(patch.Envelope({.attack = 1000, .decay = 0, .sustain = 0.1, .release = 600}, GetParam()));
    for (const int held : {800, 200}) {
        patch.NoteOn(60);
        patch.Play(held);
        patch.NoteOff(60);
        patch.Play(100);
    }
    EXPECT_NEAR(FirstAt(patch.Play(600), 0), 500, 2 * kSlack);
}

TEST_P(Envelopes, MakeWayQuicklyForANewVoiceOfTheirKey)
{
    patch.True() >> patch.allocator[5];
    Hear(patch.Envelope({.attack = 0, .decay = 0, .sustain = 0.5, .release = 100'000}, GetParam()));
    patch.NoteOn(60);
    patch.Play(64);
    patch.NoteOff(60);
    patch.NoteOn(60);
    const Samples both = patch.Play(600);
    EXPECT_GT(both[20], 0.6);
    EXPECT_EQ(both.back(), 0.5);
}

TEST_P(Envelopes, ForgetAFadeWhenTheirVoiceIsStolen)
{
    patch.True() >> patch.allocator[5];
    patch.Int(2) >> patch.allocator["Max"];
    const Ingredient attacks = patch.Int(0);
    attacks >> patch.allocator["R-new"];
    Hear(patch.Envelope({.attack = 0, .decay = 0, .sustain = 0.5, .release = 6000}, GetParam()));
    for (const int attacksAgain : {0, 1}) {
        patch.Set(attacks, attacksAgain);
        for (const int note : {60, 60, 67}) { // the second fades the first, which the third steals
            patch.NoteOn(note);
            patch.Play(2000);
        }
        EXPECT_EQ(patch.Play(1).back(), 1);
        patch.NoteOff(67);
        EXPECT_NEAR(patch.Play(3000).back(), 0.75, 0.01);
        patch.NoteOff(60);
        patch.Play(6100);
    }
}

INSTANTIATE_TEST_SUITE_P(All, Envelopes, testing::Values(Kind::Adsr, Kind::Adsr4, Kind::AdsrManual));

TEST_F(Voices, TheManualEnvelopeFollowsItsGateAndTrigger)
{
    const Ingredient gate = patch.Float(0), trigger = patch.Float(0);
    const Ingredient envelope = patch.Envelope({100, 100, 0.5, 1000}, Kind::AdsrManual);
    Switch(gate) >> envelope["Gate"];
    Switch(trigger) >> envelope["Trig"];
    Hear(envelope);
    const auto play = [&](Ingredient control, float value, int frames) {
        patch.Set(control, value);
        return patch.Play(frames);
    };

    patch.NoteOn(60);
    EXPECT_THAT(play(gate, 0, 50), Each(0));
    play(gate, 1, 3); // so short that its release has almost no slope
    play(gate, 0, 10);
    EXPECT_EQ(play(gate, 1, 300).back(), 0.5);
    EXPECT_NEAR(FirstAt(play(trigger, 1, 300), 1), 50, 2);
    EXPECT_NEAR(FirstAt(play(gate, 0, 1100), 0), 1000, 3);
    EXPECT_TRUE(patch.HasProcesses()) << "the key is still down";
}

TEST_F(Voices, EnvelopeControlShowsTheStageAndEndsTheVoice)
{
    const Ingredient end = patch.Float(0), control = root.Add(Kind::EnvelopeControl);
    Switch(end) >> control["End"];
    Hear(patch.True() >> control["Hold"]);

    patch.NoteOn(60);
    EXPECT_THAT(patch.Play(3), ElementsAre(1, 3, 3));
    patch.NoteOff(60);
    EXPECT_THAT(patch.Play(100), Each(4));
    patch.NoteOn(60);
    EXPECT_THAT(patch.Play(2), ElementsAre(1, 3));
    patch.Set(end, 1);
    patch.Play(1);
    EXPECT_FALSE(patch.HasProcesses()) << "even while the key is down";
}

} // namespace
