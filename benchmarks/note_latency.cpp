/// From a note at the MIDI port to its first sample in the output buffer, live on a JACK server, while the window rests
/// and while it paints without a pause. The time is how long a note takes to become a voice; it should stay below 3 ms.
/// The sound then begins with the next period, so "periods" is 1 at best.

#include "components/factory.h"
#include "editor/player_wnd.h"
#include "model/messages/midi_message.h"
#include "model/panel/module_gui.h"
#include "model/synth.h"
#include "platform/application.h"
#include "platform/text/text.h"
#include "platform/threads/timer.h"
#include "support/live/live_stage.h"
#include "support/probe.h"
#include "support/sound/organ.h"

#include <benchmark/benchmark.h>

#include <thread>

namespace {

using namespace std::chrono_literals;

constexpr int kPeriod = 256;
constexpr int kNotes = 200;
constexpr auto kBetweenMessages = 47ms;
constexpr Size kPanel{100, 50}; // grid squares

enum class Drawing { None, Heavy };

/// Four hundred shaded discs and captions, all to be painted again and again.
void BuildBusyPanel(const Recipe& root)
{
    const Ingredient gui = root.Add(Kind::ModuleGui);
    gui.As<CInstModStart>().SetSize({kPanel.width, kPanel.height});
    for (int y = 0; y < kPanel.height; y += 5) {
        const Recipe row = root.Module();
        const auto text = [&](std::string value) { return row.Add(Kind::String).Holding(std::move(value)); };
        const Ingredient white = text("White"), grey = text("Gray"), round = text("ellipse");
        Ingredient chain = row.Input(ConnectorType::View);
        for (int x = 0; x < kPanel.width; x += 5) {
            const Ingredient area = text(Format("%d,%d,5,5", x, y));
            chain = chain >> row.Add(Kind::SunburstGradient);
            for (int in = 1; const Ingredient& source : {area, round, white, grey})
                source >> chain[in++];
            chain = chain >> row.Add(Kind::Text);
            for (int in = 1; const Ingredient& source : {area, white, area})
                source >> chain[in++];
        }
        gui >> row;
    }
}

class TimedWindow : public CSchematicWnd {
public:
    using CSchematicWnd::CSchematicWnd;

    void OnPaint(Graphics& graphics, const Rect& area) override
    {
        const Clock::time_point start = Clock::now();
        CSchematicWnd::OnPaint(graphics, area);
        paintSeconds.push_back(SecondsSince(start));
    }

    std::vector<double> paintSeconds;
};

double Percentile(std::vector<double> values, int percent)
{
    std::ranges::sort(values);
    return values.at((values.size() - 1) * percent / 100);
}

void NoteLatency(benchmark::State& state, Drawing drawing)
{
    LiveStage stage(kPeriod);
    JackPeer& peer = stage.Peer();
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    BuildOrgan(root);
    BuildBusyPanel(root);
    stage.PlugIn(synth);
    stage.Start(synth, Kind::AsioOut);

    // Linked last, it hears of a note when the voice has been started.
    std::vector<Clock::time_point> arrivals;
    Probe& listener = Probe::AddTo(*root, {ConnectorType::Midi}, {});
    Ingredient(*root->FindInstByKind(Kind::MidiIn)) >> Ingredient(listener);
    listener.onMidi = [&](const MidiMessage&) {
        arrivals.push_back(Clock::now());
        if (arrivals.size() == 2 * kNotes)
            Application::Quit();
    };

    TimedWindow window({kPanel.width * 8, kPanel.height * 8});
    window.Attach(synth);
    window.GetWindow().Show();
    window.GetWindow().GetPicture(); // the first text loads the fonts
    Timer animation([&] { window.RedrawAll(); });
    if (drawing == Drawing::Heavy)
        animation.Start(10ms);

    std::vector<double> toVoice, periods;
    for (auto _ : state) {
        const std::jthread player([&] {
            for (int message = 0; message < 2 * kNotes; ++message) {
                std::this_thread::sleep_for(kBetweenMessages);
                peer.Send({0x90, 69, static_cast<uint8_t>(message % 2 == 0 ? 100 : 0)});
            }
        });
        Application::Run();

        const std::vector<JackPeer::Event> sent = peer.Sent();
        const std::vector<float> heard = peer.Recording(0, peer.Now());
        for (size_t on = 0; on < sent.size(); on += 2) {
            toVoice.push_back(std::chrono::duration<double>(arrivals[on] - sent[on].time).count());
            // A note that is still heard from before doesn't count: first silence, then sound.
            const auto from = heard.begin() + sent[on].sample;
            const auto sound = std::find_if(std::search_n(from, heard.end(), 4, 0.0f), heard.end(), std::identity{});
            periods.push_back((sound - from) / kPeriod);
        }
        state.SetIterationTime(Percentile(toVoice, 50));
    }
    state.counters["p99_ms"] = 1000 * Percentile(toVoice, 99);
    state.counters["periods"] = Percentile(periods, 50);
    state.counters["periods_p99"] = Percentile(periods, 99);
    state.counters["paint_ms"] = 1000 * Percentile(window.paintSeconds, 50);
}

BENCHMARK_CAPTURE(NoteLatency, at_rest, Drawing::None)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(NoteLatency, drawing, Drawing::Heavy)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
