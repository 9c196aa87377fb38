/*
 * Plays short scores of notes into two kinds of voice allocator and compares the voice events that
 * come out with expected text. A Rig holds one synth with the allocator, probes that feed its
 * settings, and a VoiceLog on its output; Play turns each word of a score into a call and returns
 * what the log gathered meanwhile. Check builds a fresh Rig for each case. A test that calls Play
 * several times on one Rig goes on with the voices, the pedal and the numbering that the earlier
 * scores left behind.
 */
#include "model/messages/midi_message.h"
#include "model/messages/voice_event.h"
#include "model/synth.h"
#include "platform/text/text.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/stream_rig.h"

#include <random>
#include <set>
#include <sstream>
#include <thread>

namespace {

using enum ConnectorType;

/// Writes down what it hears, as "new1:60" for a new voice of tag 1 and note 60. A layer stands behind a slash.
class VoiceLog : public WithConnectors<CInst> {
public:
    explicit VoiceLog(const Placement& placement) : WithConnectors(placement, {Voices}, {}) {}

    void L2R_VoiceNew(int, const VoiceEvent& voice, int) override { Write("new", voice); }
    void L2R_VoiceAttack(int, const VoiceEvent& voice, int) override { Write("attack", voice); }
    void L2R_VoiceUpdate(int, const VoiceEvent& voice, int) override
    {
        // An update with velocity 0 is told apart as "fade"; it is how a voice makes room for a
        // new one on the same key.
        Write(voice.velocity ? "update" : "fade", voice);
    }
    void L2R_VoiceRelease(int, const VoiceEvent& voice, int) override
    {
        Write("release", voice);
        // This has to follow Write, which would put the tag back into the set if the release came
        // with a velocity.
        held.erase(voice.tag);
    }

    std::string text;
    std::set<int> held; ///< the tags of the voices that still wait for their release

private:
    void Write(const char* event, const VoiceEvent& voice)
    {
        // A fade doesn't make a voice held, so one that was released before stays out of the set.
        // It doesn't end the wait either: a voice that fades while held still needs its release.
        if (voice.velocity != 0)
            held.insert(voice.tag);
        text += Format("%s%s%d:%d", text.empty() ? "" : " ", event, voice.tag, voice.note);
        if (voice.layer != 0)
            text += Format("/%d", voice.layer);
    }
};

// A source that answers any request with the same array. It hands out a pointer to its own member,
// so the array lives as long as the component.
class Layer : public WithConnectors<CInst> {
public:
    Layer(const Placement& placement, ::IntArray bounds)
        : WithConnectors(placement, {}, {ConnectorType::IntArray}), m_bounds(bounds)
    {
    }
    const ::IntArray* R2L_GetIntArray(int, int) override { return &m_bounds; }

private:
    ::IntArray m_bounds;
};

// Numbers of the allocator's inputs. Input 5 has two names, as the allocators differ there:
// kNewVoice is used with MidiToVoices, and kLowKey with MidiToMultiVoice.
enum Input { kMax = 1, kHold, kRetriggerNew, kRetriggerOld, kNewVoice, kLowKey = 5, kHighKey, kLowVelocity };

struct Rig {
    explicit Rig(Kind kind, const std::map<Input, int>& settings = {}) : allocator(root.Add(kind))
    {
        allocator >> log;
        for (const auto& [input, value] : settings) {
            // The limit is a number and the other settings are switches, so the probe's single
            // output gets its type from the input. The value is set before the link is made, so
            // that it is there as soon as the allocator asks.
            Probe& source = Probe::AddTo(*root, {}, {input == kMax ? Int : Boolean});
            source.integer = value;
            Ingredient(source) >> allocator[input];
        }
    }

    /// +60 and -60 are a key (=60 softly, 0-60 let go by velocity 0), P127 the pedal, E1 the end of voice 1, and ! all
    /// notes off. Answers the voice events.
    std::string Play(const std::string& score)
    {
        const auto send = [&](int16_t status, int16_t data1, int16_t data2) {
            allocator->L2R_Midi(synth.NewTriggerId(), {status, 1, data1, data2}, 0);
        };
        std::istringstream words(score);
        for (std::string word; words >> word;) {
            // The sign is dropped, so "-60" gives 60, and so does "0-60", whose first character
            // has already chosen the action.
            const int number = std::abs(std::atoi(word.c_str() + 1));
            switch (word[0]) {
            case '+': send(MidiMessage::kNoteOn, number, 100); break;
            case '=': send(MidiMessage::kNoteOn, number, 20); break;
            case '0': send(MidiMessage::kNoteOn, number, 0); break;
            case '-': send(MidiMessage::kNoteOff, number, 64); break;
            case 'P': send(MidiMessage::kControlChange, 64, number); break;
            case 'E': allocator->InitVoiceRecord(number); break;
            case '!': allocator->L2R_MidiAllNotesOff(synth.NewTriggerId(), 0); break;
            }
        }
        // Taking the text empties the log, so the next call returns its own events alone. The set
        // of held tags stays.
        return std::exchange(log.As<VoiceLog>().text, {});
    }

    // The order of these members matters: root is built on synth, and allocator and log are added
    // through root.
    CSynth synth{GetComponentFactory()};
    Recipe root{synth};
    Ingredient allocator;
    Ingredient log = AddOwn<VoiceLog>(root);
};

struct Case {
    const char* what;
    std::map<Input, int> settings;
    const char* score;
    const char* events;
};

void Check(Kind kind, std::initializer_list<Case> cases)
{
    for (const auto& [what, settings, score, events] : cases)
        EXPECT_EQ(Rig(kind, settings).Play(score), events) << what;
}

// clang-format off
TEST(Allocators, BothStealTheOldestVoiceAndGiveItsNoteBack)
{
    // In "stealing", 64 takes voice 1 from 60, the oldest, and 65 takes voice 2. Without kHold the
    // stolen 60 is forgotten, so -60 does nothing. In "a returned note is the oldest again", -64
    // gives voice 1 back to 60, and 65 then steals it rather than voice 2, since 60 was played
    // before 62. In the pedal case the second P127 already lifts the pedal, and this is where
    // release2 comes from.
    for (const Kind kind : {Kind::MidiToVoices, Kind::MidiToMultiVoice})
        Check(kind, {
            {"no limit",        {},            "+60 +62 -60 0-62",  "new1:60 new2:62 release1:60 release2:62"},
            {"negative limit",  {{kMax, -1}},  "+60 +62",           "new1:60 new2:62"},
            {"no voices",       {{kMax, 0}},   "+60 -60",           ""},
            {"stealing",        {{kMax, 2}},   "+60 +62 +64 +65 -60 -64",
                "new1:60 new2:62 update1:64 update2:65 release1:64"},
            {"a releasing voice counts, an ended one doesn't", {{kMax, 1}},
                "+60 -60 +62 -62 E1 +64", "new1:60 release1:60 update1:62 release1:62 new2:64"},
            {"the latest stolen note returns first", {{kMax, 1}, {kHold, 1}, {kRetriggerNew, 1}},
                "+60 +62 +64 -64 -62 -60", "new1:60 attack1:62 attack1:64 update1:62 update1:60 release1:60"},
            {"a returned note is the oldest again", {{kMax, 2}, {kHold, 1}, {kRetriggerOld, 1}},
                "+60 +62 +64 -64 +65", "new1:60 new2:62 update1:64 attack1:60 update1:65"},
            {"a key that was let go doesn't return", {{kMax, 1}, {kHold, 1}},
                "+60 +62 -60 -62", "new1:60 update1:62 release1:62"},
            {"all notes off", {{kMax, 1}, {kHold, 1}},
                "+60 +62 ! +64 -64", "new1:60 update1:62 release1:62 update1:64 release1:64"},
            {"the pedal goes down at 127 only, and up at any value", {},
                "P126 +60 -60 P127 +62 -62 +64 P127", "new1:60 release1:60 new2:62 new3:64 release2:62"},
            {"a note stolen under the pedal doesn't return to hang", {{kMax, 1}, {kHold, 1}},
                "P127 +60 -60 +62 -62 P0", "new1:60 update1:62 release1:62"},
        });
}

TEST(Allocators, AKeyThatStillSoundsIsAttackedOrFaded)
{
    // A released voice lives on until an E word ends it. In the last case P0 carries out the one
    // deferred note-off and releases voice 1, while voice 2 belongs to the key that is down again.
    // The final -60 then reaches both voices, so release1 appears a second time.
    Check(Kind::MidiToVoices, {
        {"attacked",            {},                "+60 -60 +60",      "new1:60 release1:60 attack1:60"},
        {"under the pedal",     {},                "P127 +60 -60 +60 P0", "new1:60 release1:60 attack1:60"},
        {"faded",               {{kNewVoice, 1}},  "+60 -60 +60",      "new1:60 release1:60 fade1:60 new2:60"},
        {"not faded but stolen", {{kNewVoice, 1}, {kMax, 1}}, "+60 +60", "new1:60 update1:60"},
        {"each deferred note-off ends one voice", {{kNewVoice, 1}},
            "P127 +60 -60 +60 P0 +62 -60", "new1:60 fade1:60 new2:60 release1:60 new3:62 release1:60 release2:60"},
    });
}

TEST(Allocators, NoNoteHangsAfterThePedal)
{
    // Each score lifts the pedal over a key that was let go, after an earlier voice was already in
    // its release. In the last case P0 must choose voice 2, which is still held, and not the older
    // voice 1.
    Check(Kind::MidiToVoices, {
        {"attacked again in its release", {},
            "P127 +60 -60 P0 P127 +60 -60 P0", "new1:60 release1:60 attack1:60 release1:60"},
        {"stolen in its release", {{kMax, 1}},
            "P127 +60 -60 P0 P127 +62 -62 P0", "new1:60 release1:60 update1:62 release1:62"},
        {"behind an older voice in its release", {{kNewVoice, 1}},
            "+60 -60 P127 +60 -60 P0", "new1:60 release1:60 fade1:60 new2:60 release2:60"},
    });
}
// clang-format on

/// Three keys and the pedal at random. In the end all are up.
std::string RandomScore(std::minstd_rand& random)
{
    std::string score;
    std::set<int> down;
    for (int step = 0; step < 20; ++step) {
        const int key = 60 + random() % 3;
        if (random() % 8 == 0) {
            // A pedal word says nothing about its previous state, so the same value may come twice
            // in a row.
            score += random() % 2 ? "P127 " : "P0 ";
        } else if (down.insert(key).second) {
            // insert succeeds only for a key that is up, so a key is never struck twice without
            // being let go between.
            score += Format("+%d ", key);
        } else {
            down.erase(key);
            score += Format("-%d ", key);
        }
    }
    for (const int key : down)
        score += Format("-%d ", key);
    // The closing P0 comes after the note-offs, so those that the pedal deferred are carried out
    // too.
    return score + "P0";
}

TEST(Allocators, LeaveNoVoiceHeldWhateverIsPlayed)
{
    // The generator keeps its default seed, so each run plays the same scores and a failure can be
    // repeated.
    std::minstd_rand random;
    for (int most = 1; most <= 5; ++most) {
        // The three rigs last for 200 rounds, and no score ends a voice, so later rounds start
        // among voices in their release.
        Rig plain(Kind::MidiToVoices, {{kMax, most}, {kHold, 1}});
        Rig stacking(Kind::MidiToVoices, {{kMax, most}, {kHold, 1}, {kNewVoice, 1}});
        Rig layered(Kind::MidiToMultiVoice, {{kMax, most}, {kHold, 1}});
        // Two layers, from key 0 and from key 61: 60 gets one voice, 61 and 62 get two.
        AddOwn<Layer>(layered.root, ::IntArray{0, 61}) >> layered.allocator[kLowKey];

        for (int round = 0; round < 200; ++round) {
            const std::string score = RandomScore(random);
            for (Rig* rig : {&plain, &stacking, &layered}) {
                const std::string events = rig->Play(score);
                // Stops at the first failure, because a voice left held would make the following
                // rounds fail as well.
                ASSERT_TRUE(rig->log.As<VoiceLog>().held.empty()) << score << " gave " << events;
            }
        }
    }
}

TEST(Allocators, EachLayerThatANoteFallsIntoGetsAVoice)
{
    // The arrays have one entry for each layer, and a missing entry sets no bound. Layer 0 takes
    // keys 40 to 60, layer 1 keys from 60 up, and layer 2 the same keys from velocity 64 up.
    Rig rig(Kind::MidiToMultiVoice, {{kMax, 3}, {kHold, 1}});
    AddOwn<Layer>(rig.root, ::IntArray{40, 60, 60}) >> rig.allocator[kLowKey];
    AddOwn<Layer>(rig.root, ::IntArray{60}) >> rig.allocator[kHighKey];
    AddOwn<Layer>(rig.root, ::IntArray{0, 0, 64}) >> rig.allocator[kLowVelocity];

    EXPECT_EQ(rig.Play("+39"), "");
    // At velocity 20, key 61 falls into layer 1 alone.
    EXPECT_EQ(rig.Play("=61 =61"), "new1:61/1 fade1:61/1 new2:61/1");
    // With voice 1 ended, voice 2 is the only one left. Layers 0 and 1 get the new voices 3 and 4,
    // which reaches the limit of 3, so layer 2 steals voice 2 from key 61.
    EXPECT_EQ(rig.Play("E1 +60"), "new3:60 new4:60/1 update2:60/2");
    // Key 61 is still down, so it returns with its layer, on voice 3, and the other two voices are
    // released.
    EXPECT_EQ(rig.Play("-60"), "update3:61/1 release4:60/1 release2:60/2");
}

TEST(Allocators, TheSoundWaitsUntilANoteHasReachedThemAll)
{
    struct Listener : WithConnectors<CInst> {
        explicit Listener(const Placement& placement) : WithConnectors(placement, {Voices}, {}) {}
        void L2R_VoiceNew(int, const VoiceEvent&, int) override
        {
            // The attempt needs a thread of its own: the thread that holds the lock would learn
            // nothing by trying, as a recursive lock lets it in again. The join keeps the event
            // from returning before the answer is written.
            std::thread([this] {
                soundGoesOn |= std::unique_lock(GetSynth().AudioLock(), std::try_to_lock).owns_lock();
            }).join();
        }
        bool soundGoesOn = false;
    };
    for (const Kind kind : {Kind::MidiToVoices, Kind::MidiToMultiVoice}) {
        Rig rig(kind);
        const Ingredient layer = rig.allocator >> AddOwn<Listener>(rig.root);
        Probe& keys = Probe::AddTo(*rig.root, {}, {Midi});
        Ingredient(keys) >> rig.allocator;
        // The note goes through a linked output here, not straight into L2R_Midi as in Play.
        keys.Out(0).Midi(rig.synth.NewTriggerId(), {MidiMessage::kNoteOn, 1, 60, 100});
        EXPECT_FALSE(layer.As<Listener>().soundGoesOn);
    }
}

TEST(Allocators, ListTheirVoicesAndForgetThemAtAReset)
{
    Rig rig(Kind::MidiToVoices, {{kMax, 2}, {kHold, 1}});
    const auto listing = [&] { return rig.allocator->R2L_GetString(rig.synth.NewTriggerId(), nullptr, 0); };
    rig.Play("+60 +62 +64");
    // The limit of 2 let 64 steal voice 1, so 60 waits among the stolen notes. Voices are listed
    // from the oldest note on, which puts id 2 first.
    EXPECT_EQ(listing(), "***** Stolen ***** \r\nnote=60\r\n***** Voices ***** \r\nid=2 note=62\r\nid=1 note=64\r\n");

    rig.synth.ResetVoices();
    // The reset forgets the notes but not the count: -64 finds nothing to release or give back,
    // and the next voice is number 3.
    EXPECT_EQ(rig.Play("-64 +62"), "new3:62");
    EXPECT_EQ(listing(), "***** Voices ***** \r\nid=3 note=62\r\n");
}

} // namespace
