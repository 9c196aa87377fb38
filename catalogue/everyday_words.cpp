#include "catalogue/everyday_words.h"

#include "catalogue/kinds.h"

namespace {

// clang-format off
constexpr EverydayWords kEverydayWords[] = {
    // Sound
    {"oscillator vco tone",               {Kind::Sine, Kind::Sawtooth, Kind::Triangle}},
    {"lfo vibrato tremolo",               {Kind::Sine, Kind::Triangle, Kind::Ramp}},
    {"square pulse pwm",                  {Kind::Sawtooth}, "A square is one Sawtooth less another that is half a turn late: see Oscillators in the example synth."},
    {"fm",                                {Kind::Sine}, "Link one Sine to the Phase of another."},
    {"noise hiss",                        {Kind::Code}, "A Code component makes it: Help > Writing Code shows how."},
    {"gain vca amplifier volume level",   {Kind::StreamMultiply, Kind::FloatMult}},
    {"pan panorama",                      {Kind::StreamMultiply}, "One for each side."},
    {"mixer",                             {Kind::StreamAdd}, "Or link them all to one input: it adds them up."},
    {"envelope",                          {Kind::Adsr, Kind::AdsrManual, Kind::EnvelopeControl}},
    {"vcf lowpass low pass cutoff",       {Kind::BiquadFilter}},
    {"highpass high bandpass band pass equaliser eq", {Kind::Code}, "Write it as the example biquad does."},
    {"echo",                              {Kind::Delay}, "The example echo is one."},
    {"reverb chorus flanger",             {Kind::Delay}, "It is made of delays: see the example echo."},
    {"portamento glide",                  {Kind::Glide, Kind::Dezipper}},
    {"distortion clipping saturation",    {Kind::StreamMin, Kind::StreamMax}},
    {"sampler",                           {Kind::WaveFile, Kind::WaveRead}, "The example sampler is one."},
    {"speaker headphones",                {Kind::ModuleOutput}},
    {"microphone",                        {Kind::ModuleInput}},
    {"polyphony polyphonic",              {Kind::MidiToVoices, Kind::VoicesToPoly, Kind::PolyToMono}},
    {"oscilloscope scope spectrum meter", {Kind::MonoToGraph, Kind::GraphLines, Kind::Fft}, "The example scope shows a wave and its spectrum."},

    // Time and notes
    {"clock tempo bpm metronome",         {Kind::Ticker25, Kind::Timer, Kind::TempoFloat}},
    {"sequencer arpeggiator step drum",   {Kind::Counter, Kind::IntModulus, Kind::Selector, Kind::NoteEvent}, "The handbook (F1) builds a drum machine, and the example sequencer plays a tune."},
    {"wait sleep",                        {Kind::Timer}},
    {"piano",                             {Kind::ModuleInput}, "The examples synth and sampler have keys to copy."},

    // Panels
    {"knob dial",                         {Kind::YDragAccumulate}, "The example synth has knobs to copy."},
    {"slider fader",                      {Kind::YDragAccumulate}, "The example fader shows how one is made."},
    {"button",                            {Kind::TriggerButton}, "The example sequencer has buttons for a panel."},
    {"checkbox check",                    {Kind::Boolean}},
    {"menu",                              {Kind::DropListControl, Kind::PopupListControl}},
    {"picture image photo",               {Kind::Bitmap, Kind::BitmapDraw}},
    {"circle",                            {Kind::Ellipse, Kind::FilledEllipse}},

    // Numbers and programs
    {"multiply multiplication",           {Kind::StreamMultiply, Kind::FloatMult, Kind::IntMult}},
    {"add addition plus sum",             {Kind::StreamAdd, Kind::FloatAdd, Kind::IntAdd}},
    {"subtract subtraction minus",        {Kind::StreamSubtract, Kind::FloatSubtract, Kind::IntSubtract}},
    {"divide division",                   {Kind::StreamDivide, Kind::FloatDivide, Kind::IntDivide}},
    {"modulo remainder",                  {Kind::IntModulus}},
    {"sqrt square root",                  {Kind::FloatPower}},
    {"constant number value",             {Kind::Float, Kind::Int}},
    {"random dice",                       {Kind::RandomNumber}},
    {"if condition",                      {Kind::FloatSelect, Kind::IntSelect, Kind::TriggerSwitch}},
    {"variable latch store remember",     {Kind::FloatSampleAndHold, Kind::IntSampleAndHold}},
    {"event",                             {Kind::Events, Kind::MidiEvent, Kind::NoteEvent}},
    {"comment label",                     {Kind::TextBox}},
    {"vst plugin",                        {Kind::VstPlugin}},
};
// clang-format on

} // namespace

std::span<const EverydayWords> GetEverydayWords()
{
    return kEverydayWords;
}
