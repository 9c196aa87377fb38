/// Random playing against a plain model of which notes should sound, and how loud.

#include "platform/text/text.h"
#include "support/fixtures.h"
#include "support/schematic.h"
#include "support/sound/voice_patch.h"

#include <deque>
#include <random>
#include <set>

namespace {

enum class Playing { OneVoiceAKey, NewVoiceEachTime, Layers };

struct Manner {
    Playing playing;
    int most;
    bool holdsStolen;
};

/// Keys from the split on have a second layer, and the upper ones only that.
constexpr int kSecondLayerFrom = 61, kFirstLayerUpTo = 62;

class Model {
public:
    explicit Model(Manner manner) : m_manner(manner) {}

    void KeyDown(int key, int velocity)
    {
        if (std::erase(m_liftedUnderPedal, key) > 0)
            Release(key);
        m_keysDown.insert(key);
        const auto same = std::ranges::find(m_voices, key, &Voice::key);
        if (m_manner.playing == Playing::OneVoiceAKey && same != m_voices.end()) {
            *same = {key, velocity};
            return;
        }
        for (const int layer : LayersOf(key)) {
            if (std::ssize(m_voices) == m_manner.most) {
                const Voice victim = m_voices.front();
                m_voices.pop_front();
                if (m_manner.holdsStolen && victim.held && m_keysDown.contains(victim.key))
                    m_stolen.push_back(victim);
            }
            m_voices.push_back({key, velocity, layer});
        }
    }

    void KeyUp(int key)
    {
        if (m_pedal)
            m_liftedUnderPedal.push_back(key);
        else
            Release(key);
    }

    void MovePedal(int value)
    {
        m_pedal = !m_pedal && value == 127;
        for (const int key : std::exchange(m_liftedUnderPedal, {}))
            KeyUp(key);
    }

    /// What is heard at the end of the next buffer: the sum of the velocities, and of each with its note and layer.
    std::pair<float, float> Play()
    {
        float loudness = 0, moment = 0;
        for (const Voice& voice : m_voices) {
            if (voice.held || !voice.heard) {
                loudness += voice.velocity;
                moment += voice.velocity * (voice.key + 100 * voice.layer);
            }
        }
        std::erase_if(m_voices, [](const Voice& voice) { return !voice.held && voice.heard; });
        for (Voice& voice : m_voices)
            voice.heard = true;
        return {loudness, moment};
    }

private:
    struct Voice {
        int key, velocity, layer = 0;
        bool held = true, heard = false;
    };

    void Release(int key)
    {
        m_keysDown.erase(key);
        std::erase_if(m_stolen, [key](const Voice& voice) { return voice.key == key; });
        std::deque<Voice> returned;
        for (auto voice = m_voices.begin(); voice != m_voices.end();) {
            if (voice->key == key && !m_stolen.empty()) {
                returned.push_front({m_stolen.back().key, m_stolen.back().velocity, m_stolen.back().layer});
                m_stolen.pop_back();
                voice = m_voices.erase(voice);
                continue;
            }
            if (voice->key == key)
                voice->held = false;
            ++voice;
        }
        m_voices.insert(m_voices.begin(), returned.begin(), returned.end());
    }

    std::vector<int> LayersOf(int key) const
    {
        if (m_manner.playing != Playing::Layers || key < kSecondLayerFrom)
            return {0};
        return key <= kFirstLayerUpTo ? std::vector{0, 1} : std::vector{1};
    }

    Manner m_manner;
    std::deque<Voice> m_voices; ///< the next to be stolen first
    std::vector<Voice> m_stolen;
    std::set<int> m_keysDown;
    std::vector<int> m_liftedUnderPedal;
    bool m_pedal = false;
};

/// Left plays each voice's velocity, and right the same times its note, plus a hundred for the second layer.
VoicePatch MakeInstrument(const Recipe& root, Manner manner, int retriggers)
{
    const bool hasLayers = manner.playing == Playing::Layers;
    const VoicePatch patch(root, hasLayers ? Kind::MidiToMultiVoice : Kind::MidiToVoices);
    patch.Int(manner.most) >> patch.allocator["Max"];
    if (manner.holdsStolen)
        patch.True() >> patch.allocator["Hold"];
    if (retriggers & 1)
        patch.True() >> patch.allocator["R-new"];
    if (retriggers & 2)
        patch.True() >> patch.allocator["R-old"];
    if (manner.playing == Playing::NewVoiceEachTime)
        patch.True() >> patch.allocator[5];
    if (hasLayers) {
        root.Add(Kind::String).Holding(Format("0\r\n%d", kSecondLayerFrom)) >> patch.allocator["LoKey"];
        root.Add(Kind::String).Holding(Format("%d\r\n127", kFirstLayerUpTo)) >> patch.allocator["HiKey"];
    }

    const Ingredient level = patch.Product(patch.voices["Vel"], patch.Envelope({2, 2, 1, 5}));
    const Ingredient place = root.Add(Kind::StreamAdd);
    patch.voices["Pitch"] >> place;
    patch.Product(patch.voices["Voice Tag"], patch.Float(100)) >> place[1];
    level >> patch.mix;
    patch.Product(level, place) >> root.Add(Kind::PolyToMono) >> patch.output[1];
    root.Finish();
    return patch;
}

class Phrases : public testing::TestWithParam<Playing> {};

TEST_P(Phrases, SoundAsAPlainModelSays)
{
    std::minstd_rand random;
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    for (int phrases = CountFromEnvironment("PHRASES", 60); phrases > 0; --phrases) {
        const Manner manner{GetParam(), 1 + below(5), below(2) == 1};
        CSynth synth{GetComponentFactory()};
        const Recipe root{synth};
        const VoicePatch patch = MakeInstrument(root, manner, below(4));
        Model model(manner);
        std::set<int> down;
        std::string score = Format("at most %d voices%s:", manner.most, manner.holdsStolen ? ", held" : "");

        for (int buffer = 0; buffer < 16; ++buffer) {
            for (int events = below(5); events > 0; --events) {
                const int key = 60 + below(4), velocity = 1 + below(127);
                if (manner.playing != Playing::NewVoiceEachTime && below(6) == 0) {
                    const int pedal = 127 * below(2);
                    score += Format(" P%d", pedal);
                    patch.MovePedal(pedal);
                    model.MovePedal(pedal);
                } else if (down.insert(key).second) {
                    score += Format(" +%d(%d)", key, velocity);
                    patch.NoteOn(key, velocity);
                    model.KeyDown(key, velocity);
                } else {
                    down.erase(key);
                    score += Format(" -%d", key);
                    patch.NoteOff(key);
                    model.KeyUp(key);
                }
            }
            score += " |";
            const int shortest = manner.playing == Playing::OneVoiceAKey ? 64 : 128; // which a fade needs
            const auto sound = patch.output.As<TestOutput>().PlayStereo(std::min(shortest << below(6), 2048));
            const auto [loudness, moment] = model.Play();
            ASSERT_NEAR(sound[0].back() * 127, loudness, 0.01) << score;
            ASSERT_NEAR(sound[1].back() * 127, moment, 1) << score;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, Phrases,
                         testing::Values(Playing::OneVoiceAKey, Playing::NewVoiceEachTime, Playing::Layers));

} // namespace
