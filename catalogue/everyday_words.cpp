#include "catalogue/everyday_words.h"

#include "catalogue/kinds.h"

namespace {

// clang-format off
constexpr EverydayWords kEverydayWords[] = {
    // Sound
    {"oscillator vco tone",               {Kind::Sine, Kind::Sawtooth, Kind::Triangle}},
    {"lfo vibrato tremolo",               {Kind::Sine, Kind::Triangle, Kind::Ramp}},
    {"square pulse pwm",                  {Kind::Sawtooth}, "A square is one Sawtooth less another that is half a turn late: see Oscillators in the example synth."},
    {"fm modulation",                     {Kind::Sine}, "Link one Sine to the Phase of another."},
    {"ring modulator",                    {Kind::StreamMultiply}, "Link both sounds to it."},
    {"detune transpose octave semitone",  {Kind::StreamAdd}, "Add to the pitch, before Pitch to Freq: 12 is an octave."},
    {"noise hiss",                        {Kind::Code}, "A Code component makes it: Help > Writing Code shows how."},
    {"gain vca amplifier volume level",   {Kind::StreamMultiply, Kind::FloatMult}},
    {"pan panorama panning balance crossfade", {Kind::StreamMultiply}, "One for each side."},
    {"mute bypass",                       {Kind::Selector}},
    {"mixer dry wet",                     {Kind::StreamAdd}, "Or link them all to one input: it adds them up."},
    {"envelope",                          {Kind::Adsr, Kind::AdsrManual, Kind::EnvelopeControl}},
    {"vcf lowpass low pass cutoff",       {Kind::BiquadFilter}},
    {"highpass high bandpass band pass equaliser eq", {Kind::Code}, "Write it as the example biquad does."},
    {"compressor bitcrusher",             {Kind::Code}, "Write one: Help > Writing Code shows how."},
    {"echo delay feedback",               {Kind::Delay}, "The example echo is one."},
    {"reverb chorus flanger comb",        {Kind::Delay}, "It is made of delays: see the example echo."},
    {"portamento glide slew lag",         {Kind::Glide, Kind::Dezipper}},
    {"distortion clipping saturation limiter clamp", {Kind::StreamMin, Kind::StreamMax, Kind::FloatMin, Kind::FloatMax}},
    {"sampler",                           {Kind::WaveFile, Kind::WaveRead}, "The example sampler is one."},
    {"play playback",                     {Kind::WaveFile, Kind::WaveRead, Kind::NoteEvent}, "The example sampler plays files."},
    {"speaker headphones audio",          {Kind::ModuleOutput}},
    {"microphone audio",                  {Kind::ModuleInput}},
    {"jack",                              {Kind::AsioOut, Kind::AsioIn}, "ASIO stands for JACK here."},
    {"polyphony polyphonic",              {Kind::MidiToVoices, Kind::VoicesToPoly, Kind::PolyToMono}},
    {"oscilloscope scope spectrum meter", {Kind::MonoToGraph, Kind::GraphLines, Kind::Fft}, "The example scope shows a wave and its spectrum."},

    // Time and notes
    {"clock tempo bpm metronome",         {Kind::Ticker25, Kind::Timer, Kind::TempoFloat}},
    {"sequencer arpeggiator step drum",   {Kind::Counter, Kind::IntModulus, Kind::Selector, Kind::NoteEvent}, "The handbook (F1) builds a drum machine, and the example sequencer plays a tune."},
    {"wait sleep",                        {Kind::Timer}},
    {"piano",                             {Kind::ModuleInput}, "The examples synth and sampler have keys to copy."},
    {"note on off",                       {Kind::NoteEvent, Kind::PitchToFreq}},
    {"velocity",                          {Kind::VoicesToPoly, Kind::NoteEvent}},
    {"split",                             {Kind::StringSplit, Kind::MidiToMultiVoice}, "For a keyboard, take a Midi to Multi Voice. Voices to Poly then tells the zone of each voice: its Voice Tag."},
    {"zone layer",                        {Kind::MidiToMultiVoice}, "Voices to Poly then tells the zone of each voice: its Voice Tag."},
    {"keyboard",                          {Kind::MidiIn, Kind::MidiToMultiVoice, Kind::IsKeyPressed}},
    {"controller wheel pedal",            {Kind::MidiControlChange, Kind::MidiPitchBend}},
    {"frequency hertz hz",                {Kind::PitchToFreq, Kind::PitchToFrequency}},

    // Panels
    {"knob dial",                         {Kind::YDragAccumulate}, "The example synth has knobs to copy."},
    {"slider fader",                      {Kind::YDragAccumulate}, "The example fader shows how one is made."},
    {"button",                            {Kind::TriggerButton}, "The example sequencer has buttons for a panel."},
    {"checkbox check box toggle on off",  {Kind::Boolean}},
    {"menu dropdown combo box",           {Kind::DropListControl, Kind::PopupListControl}},
    {"text box field entry",              {Kind::TextBox, Kind::EditControl}, "For a panel, take an Edit Control: the example sign has one."},
    {"picture image photo",               {Kind::Bitmap, Kind::BitmapDraw}},
    {"circle",                            {Kind::Ellipse, Kind::FilledEllipse}},
    {"curve plot",                        {Kind::GraphLines}},
    {"led lamp light",                    {Kind::FilledEllipse}},
    {"background",                        {Kind::FilledRectangle, Kind::BitmapDraw}},
    {"click",                             {Kind::MouseLeftDown, Kind::MouseRightDown}},

    // Numbers and programs
    {"multiply multiplication",           {Kind::StreamMultiply, Kind::FloatMult, Kind::IntMult}},
    {"add addition plus sum",             {Kind::StreamAdd, Kind::FloatAdd, Kind::IntAdd}},
    {"subtract subtraction minus",        {Kind::StreamSubtract, Kind::FloatSubtract, Kind::IntSubtract}},
    {"divide division",                   {Kind::StreamDivide, Kind::FloatDivide, Kind::IntDivide}},
    {"modulo remainder",                  {Kind::IntModulus}},
    {"sqrt square root",                  {Kind::FloatPower}},
    {"constant number value box",         {Kind::Float, Kind::Int}},
    {"random dice",                       {Kind::RandomNumber}},
    {"if condition",                      {Kind::FloatSelect, Kind::IntSelect, Kind::TriggerSwitch}},
    {"variable latch store remember",     {Kind::FloatSampleAndHold, Kind::IntSampleAndHold}},
    {"event",                             {Kind::Events, Kind::MidiEvent, Kind::NoteEvent}},
    {"absolute",                          {Kind::FloatAbs, Kind::IntAbs}},
    {"convert conversion",                {Kind::Int, Kind::Float, Kind::String, Kind::Boolean}, "A link between them converts."},
    {"repeat",                            {Kind::IntLoop, Kind::DrawLoop}},
    {"join concatenate append",           {Kind::StringAdd}},
    {"substring",                         {Kind::StringExtract}},
    {"comment label",                     {Kind::TextBox, Kind::Text}},
    {"group",                             {Kind::Module}, "Select components and press Ctrl+G to make one of them."},
    {"vst plugin",                        {Kind::VstPlugin}},
};
// clang-format on

} // namespace

std::span<const EverydayWords> GetEverydayWords()
{
    return kEverydayWords;
}
