/*
 * Links an allocator to voices and a mixer to an output, and leaves the stretch between them to
 * the test. Sources are probes with one output, whose value is stored and then announced with a
 * trigger. Notes and pedal moves reach the allocator as MIDI messages through one helper.
 */
#include "support/sound/voice_patch.h"

#include "model/messages/midi_message.h"
#include "support/probe.h"

namespace {

Ingredient AddSource(const Recipe& root, ConnectorType type, float value)
{
    const Ingredient source(Probe::AddTo(*root, {}, {type}));
    VoicePatch::Set(source, value);
    return source;
}

void Send(Ingredient allocator, MidiMessage::Status status, int data1, int data2)
{
    const MidiMessage message{status, 1, static_cast<int16_t>(data1), static_cast<int16_t>(data2)};
    allocator->L2R_Midi(allocator->NewTriggerId(), message, 0);
}

} // namespace

VoicePatch::VoicePatch(const Recipe& root, Kind allocator) : root(root), allocator(root.Add(allocator))
{
    // The parameter of the same name is only a Kind; the member is the component made from it.
    this->allocator >> voices;
    mix >> output;
}

Ingredient VoicePatch::Float(float value) const
{
    return AddSource(root, ConnectorType::Float, value);
}

Ingredient VoicePatch::Int(int value) const
{
    return AddSource(root, ConnectorType::Int, value);
}

Ingredient VoicePatch::True() const
{
    return AddSource(root, ConnectorType::Boolean, 1);
}

void VoicePatch::Set(Ingredient source, float value)
{
    // Both numbers are set because a source may be Float, Int or Boolean; the trigger comes last,
    // so that receivers find the new value.
    source.As<Probe>().number = value;
    source.As<Probe>().integer = value;
    source->Out(0).SendTrigger(source->NewTriggerId());
}

Ingredient VoicePatch::Envelope(Times times, Kind kind) const
{
    const Ingredient envelope = root.Add(kind);
    Int(times.attack) >> envelope["A"];
    Int(times.decay) >> envelope["D"];
    Float(times.sustain) >> envelope["S"];
    Int(times.release) >> envelope["R"];
    // A link yields its right side, so the caller gets the envelope and can link it onwards.
    return True() >> envelope["Hold"];
}

Ingredient VoicePatch::Product(const LinkEnd& first, const LinkEnd& second) const
{
    const Ingredient product = root.Add(Kind::StreamMultiply);
    first >> product[0];
    return second >> product[1];
}

void VoicePatch::NoteOn(int note, int velocity) const
{
    Send(allocator, MidiMessage::kNoteOn, note, velocity);
}

void VoicePatch::NoteOff(int note) const
{
    // A note-off carries a velocity too; 64 is about the middle of MIDI's 0 to 127.
    Send(allocator, MidiMessage::kNoteOff, note, 64);
}

void VoicePatch::MovePedal(int value) const
{
    Send(allocator, MidiMessage::kControlChange, MidiMessage::kSustain, value);
}

bool VoicePatch::HasProcesses() const
{
    // Goes by the exact wording of the component's report: any other text counts as having
    // processes.
    return voices->R2L_GetString(voices->NewTriggerId(), nullptr, 0) != "No Sound Processes";
}
