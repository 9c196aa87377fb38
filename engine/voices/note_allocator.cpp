#include "engine/voices/note_allocator.h"

#include "engine/streams/stream_engine.h"
#include "model/messages/midi_message.h"
#include "platform/text/text.h"

#include <algorithm>
#include <functional>

namespace {

constexpr uint32_t kUnlinkedLimit = 1'000'000;
/// In an update, this velocity asks for a quick release.
constexpr int kFadeVelocity = 0;

struct Allocators : SynthService {
    explicit Allocators(CSynth&) {}
    void OnResetVoices() override { live.ForEach(std::mem_fn(&NoteAllocator::ResetVoices)); }

    Roster<NoteAllocator> live;
    int lastTag = 0; ///< one count for all, since several may feed one poly section
};

} // namespace

void NoteAllocator::Register()
{
    GetSynth().Service<Allocators>().live.Add(*this);
}

void NoteAllocator::Unregister()
{
    ReleaseVoices(); // while its links are still there
    ResetVoices();
    GetSynth().Service<Allocators>().live.Remove(*this);
}

// What arrives

void NoteAllocator::L2R_Midi(int, const MidiMessage& message, int)
{
    const Note note{static_cast<uint8_t>(message.data1), message.data2};
    if (!message.IsNote() && !message.IsSustain())
        return;

    StreamsOf(GetSynth()).CollectEndedVoices(); // or a voice would be stolen while another is free
    if (message.IsSustain()) {
        for (const auto [key, velocity] : m_pedal.Move(message.data2))
            SustainNoteOff({static_cast<uint8_t>(key), velocity});
    } else if (message.IsNoteOn()) {
        KeyDown(note);
    } else if (!m_pedal.Defer({note.key, note.velocity})) {
        NoteOff(note);
    }
    UpdateVoiceText();
}

void NoteAllocator::L2R_MidiAllNotesOff(int, int)
{
    m_stolen.clear();
    m_keysDown.reset();
    ReleaseVoices();
    UpdateVoiceText();
}

void NoteAllocator::InitVoiceRecord(int tag)
{
    if (const auto voice = FindVoice(tag); voice != m_voices.end()) {
        m_voices.erase(voice);
        UpdateVoiceText();
    }
}

void NoteAllocator::ResetVoices()
{
    m_voices.clear();
    m_stolen.clear();
    m_keysDown.reset();
}

// The queue

uint32_t NoteAllocator::GetLimit() const
{
    // Unsigned, so a negative number is no limit.
    return In(kMax).IsLinked() ? In(kMax).GetInt(NewTriggerId()) : kUnlinkedLimit;
}

std::vector<NoteAllocator::CVoiceEntry>::iterator NoteAllocator::FindVoice(int tag)
{
    return std::ranges::find(m_voices, tag, &CVoiceEntry::tag);
}

std::vector<int> NoteAllocator::FindVoicesByNote(uint8_t key) const
{
    std::vector<int> tags;
    for (const CVoiceEntry& voice : m_voices)
        if (voice.note.key == key)
            tags.push_back(voice.tag);
    return tags;
}

std::vector<int> NoteAllocator::FindActiveVoicesByNote(uint8_t key) const
{
    std::vector<int> tags;
    for (const CVoiceEntry& voice : m_voices)
        if (voice.note.key == key && voice.active)
            tags.push_back(voice.tag);
    return tags;
}

bool NoteAllocator::StealsOnlyFrom(uint8_t key, size_t wanted) const
{
    const size_t limit = GetLimit();
    const size_t free = limit - std::min(limit, m_voices.size());
    if (wanted <= free)
        return false;
    const auto victims = std::span(m_voices).first(std::min(wanted - free, m_voices.size()));
    return std::ranges::all_of(victims, [key](const CVoiceEntry& voice) { return voice.note.key == key; });
}

// A key goes down

void NoteAllocator::KeyDown(Note note)
{
    if (!StacksRepeatedNotes())
        for (const SustainPedal::NoteOff& earlier : m_pedal.Take(note.key))
            NoteOff({note.key, earlier.velocity});
    m_keysDown.set(note.key);
    NoteOn(note);
}

void NoteAllocator::Play(Note note)
{
    if (const uint32_t limit = GetLimit(); m_voices.size() < limit) {
        const int tag = ++GetSynth().Service<Allocators>().lastTag;
        m_voices.push_back({tag, note});
        Send(&CInstOutput::VoiceNew, tag, note);
    } else if (!m_voices.empty()) {
        Steal(note);
    }
}

void NoteAllocator::Steal(Note note)
{
    const CVoiceEntry victim = m_voices.front();
    m_voices.erase(m_voices.begin());
    m_voices.push_back({victim.tag, note});
    // A released voice has no note to give back, though its key may be down again for another.
    if (victim.active && m_keysDown[victim.note.key] && IsOn(kHoldStolen))
        m_stolen.push_back(victim.note);
    Send(HandOver(kRetriggerNew), victim.tag, note);
}

void NoteAllocator::Retrigger(int tag, Note note)
{
    *FindVoice(tag) = {tag, note};
    Send(&CInstOutput::VoiceAttack, tag, note);
}

void NoteAllocator::Fade(uint8_t key)
{
    for (const CVoiceEntry& voice : m_voices)
        if (voice.note.key == key)
            Send(&CInstOutput::VoiceUpdate, voice.tag, {key, kFadeVelocity, voice.note.layer});
}

// A key goes up

void NoteAllocator::NoteOff(Note note)
{
    LiftKey(note.key);
    for (const int tag : FindVoicesByNote(note.key))
        LetGo(tag, note.velocity);
}

void NoteAllocator::LiftKey(uint8_t key)
{
    m_keysDown.reset(key);
    std::erase_if(m_stolen, [key](const Note& note) { return note.key == key; });
}

void NoteAllocator::LetGo(int tag, int velocity)
{
    const auto voice = FindVoice(tag);
    if (voice == m_voices.end())
        return;
    voice->active = !m_stolen.empty();
    if (m_stolen.empty())
        return Send(&CInstOutput::VoiceRelease, tag, {voice->note.key, velocity, voice->note.layer});

    const Note returning = voice->note = m_stolen.back();
    m_stolen.pop_back();
    std::rotate(m_voices.begin(), voice, voice + 1); // its note is the oldest again
    Send(HandOver(kRetriggerOld), tag, returning);
}

void NoteAllocator::ReleaseVoices()
{
    for (CVoiceEntry& voice : m_voices) {
        voice.active = false;
        Send(&CInstOutput::VoiceRelease, voice.tag, {voice.note.key, 0});
    }
}

// What leaves

NoteAllocator::VoicePush NoteAllocator::HandOver(Input retrigger) const
{
    return IsOn(retrigger) ? &CInstOutput::VoiceAttack : &CInstOutput::VoiceUpdate;
}

void NoteAllocator::Send(VoicePush push, int tag, Note note)
{
    const VoiceEvent voice{
        .tag = tag, .note = note.key, .velocity = note.velocity, .layer = note.layer, .source = this};
    (Out(0).*push)(NewTriggerId(), voice);
}

void NoteAllocator::UpdateVoiceText()
{
    std::string text = m_stolen.empty() ? "" : "***** Stolen ***** \r\n";
    for (const Note& note : m_stolen)
        text += Format("note=%d\r\n", note.key);
    text += "***** Voices ***** \r\n";
    for (const CVoiceEntry& voice : m_voices)
        text += Format("id=%d note=%d\r\n", voice.tag, voice.note.key);

    if (std::exchange(m_voiceText, text) != text)
        Out(0).SendTrigger(NewTriggerId());
}
