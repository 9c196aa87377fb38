#include "audience.h"

#include "editor/canvas/viewport.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/messages/draw_request.h"
#include "model/messages/midi_message.h"
#include "model/module/module.h"
#include "model/panel/left_button.h"
#include "model/panel/module_gui.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/threads/ui_thread.h"
#include "support/dice.h"

#include <cmath>
#include <numeric>

namespace {

constexpr int kBuffer = 128, kRate = PluginHost::kRate;

// The notes begin one after the other, and end together.
constexpr struct {
    uint8_t note, velocity;
} kChord[] = {{48, 100}, {60, 60}, {67, 127}};
constexpr int kRest = 60, kBetweenNotes = 15; ///< in buffers; after the rest, a scope has forgotten what was before

/// Noise that is the same in each buffer, so that it doesn't matter when an effect begins to listen.
Wave Noise()
{
    constexpr int kBuffers = 2'000;
    std::mt19937 random;
    Bytes buffer;
    for (int sample = 0; sample < 2 * kBuffer; ++sample) {
        buffer.push_back(random());
        buffer.push_back(random() % 32 - 16);
    }
    Wave wave{kRate, 2, SampleType::Int16LSB};
    for (int i = 0; i < kBuffers; ++i)
        wave.data.insert(wave.data.end(), buffer.begin(), buffer.end());
    return wave;
}

/// But for the order in which voices are added up.
bool SoundAlike(const std::vector<float>& a, const std::vector<float>& b)
{
    return std::ranges::equal(a, b, [](float x, float y) { return std::abs(x - y) < 1e-5f; });
}

/// In a module that stands elsewhere, an edge may fall on the other side of a pixel's centre.
bool LookAlike(const Image& a, const Image& b)
{
    constexpr int kRoundedPixels = 4;
    if (a == b || a.GetSize() != b.GetSize())
        return a == b;
    const std::vector<Colour> one = a.Pixels(), other = b.Pixels();
    return std::inner_product(one.begin(), one.end(), other.begin(), 0, std::plus(), std::not_equal_to()) <=
           kRoundedPixels;
}

/// Modules come in another order once some of them are in others.
bool ShowTheSame(const std::optional<std::vector<Image>>& a, const std::optional<std::vector<Image>>& b)
{
    return !a || !b || std::ranges::is_permutation(*a, *b, LookAlike);
}

/// The first, or one that has gone into a module with the rest.
CInstModStart* FindPanel(const CInstCustom& module)
{
    CInstModStart* gui = module.Panels().GetGui(PanelKind::Front);
    for (auto inst = module.Insts().rbegin(); !gui && inst != module.Insts().rend(); ++inst)
        if ((*inst)->AsModule())
            gui = FindPanel(*(*inst)->AsModule());
    return gui;
}

std::vector<Image> TakePictures(CSynth& synth)
{
    constexpr float kZoom = 6;
    std::vector<Image> pictures;
    synth.Root().ForEachModule([&](const CInstCustom& module) {
        CInstModStart* gui = module.Panels().GetGui(PanelKind::Front);
        if (!gui)
            return;
        const RectF area = gui->GetArea().Scaled(kZoom);
        Image& image = pictures.emplace_back(Size{int(area.width), int(area.height)});
        Graphics graphics(image);
        graphics.Clear(kPanelBackground);
        gui->DrawPanel({.graphics = graphics, .zoom = kZoom});
    });
    return pictures;
}

void Send(CSynth& synth, MidiMessage::Status status, int16_t data1, int16_t data2)
{
    synth.Service<SynthMidi>().SendFromKeyboard({status, 1, data1, data2});
}

} // namespace

std::string DifferenceBetween(const Impression& a, const Impression& b)
{
    return !std::ranges::equal(a.sound, b.sound, SoundAlike) ? "the sound"
           : !ShowTheSame(a.panels, b.panels)                ? "the panels"
                                                             : "";
}

Audience::Audience() : m_card({.sampleRate = kRate, .bufferFrames = kBuffer, .input = Noise()}) {}

void Audience::Wait(int buffers)
{
    for (; buffers > 0; --buffers) {
        const Wave wave = m_card.PlayBuffer();
        for (int side = 0; side < std::ssize(m_heard); ++side)
            std::ranges::copy(wave.Channel(side), std::back_inserter(m_heard[side]));
        m_time->Advance(std::chrono::nanoseconds(std::chrono::seconds(kBuffer)) / kRate);
        RunPendingUiWork();
    }
}

Impression Audience::Attend(CSynth& synth)
{
    synth.ResetVoices();
    Wait(kRest);
    m_heard = PluginHost::Sound(2);
    for (const auto& [note, velocity] : kChord) {
        Send(synth, MidiMessage::kNoteOn, note, velocity);
        Wait(kBetweenNotes);
    }
    std::vector<Image> panels = TakePictures(synth);
    for (const auto& [note, velocity] : kChord)
        Send(synth, MidiMessage::kNoteOff, note, 0);
    Wait(kBetweenNotes);
    return {m_heard, std::move(panels)};
}

Impression Audience::Attend(PluginHost& plugin)
{
    constexpr int kSpan = kBetweenNotes * kBuffer, kEnd = kSpan * std::size(kChord);
    std::vector<PluginHost::Event> notes;
    for (int start = 0; const auto& [note, velocity] : kChord) {
        notes.push_back({start, {MidiMessage::kNoteOn, note, velocity}});
        notes.push_back({kEnd, {MidiMessage::kNoteOff, note, 0}});
        start += kSpan;
    }
    plugin.Play(kRest * kBuffer, kBuffer);
    return {plugin.Play(kEnd + kSpan, kBuffer, notes)};
}

void Audience::TurnKnobs(CSynth& synth, unsigned seed)
{
    constexpr int kDrags = 4;
    constexpr float kPixels = 8; // to a unit; at other places, rounding would differ with the module's position
    Dice dice(seed);
    Send(synth, MidiMessage::kProgramChange, dice.Below(16), 0);
    const CInstModStart* gui = FindPanel(synth.Root());
    for (int drag = 0; gui && drag < kDrags; ++drag) {
        CInstCustom& module = *gui->GetParent();
        const PointF corner = ToPointF(module.GetPos());
        const RectF area = gui->GetArea();
        PointF at = area.TopLeft() +
                    PointF{dice.Below(area.width * kPixels) / kPixels, dice.Below(area.height * kPixels) / kPixels};
        if (!module.IsClickArea(at))
            continue;
        const auto message = [&] {
            return CMouseMsg{.point = at + corner, .panelPoint = at + corner, .pixel = Rounded(at * kPixels)};
        };
        LeftButton& button = synth.Service<LeftButton>();
        button.Press(module, message());
        at.y += dice.Below(20) - 10;
        button.Move(message());
        button.Release(message());
        Wait(2);
    }
}
