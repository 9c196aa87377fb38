#include "components/io/midi/notes.h"

#include "asm/tables/shared_tables.h"
#include "model/messages/midi_message.h"
#include "model/synth.h"
#include "model/wiring/link.h"

// Note Event

void CInstNoteEvent::L2R_Trigger(int id, int in)
{
    if (in != kSend)
        m_settings[in] = in == kChannel && !In(in).IsLinked() ? 1 : In(in).GetInt(id);
    else if (IsLive() && !Play())
        CLink::FreezeThoseThatPushed(In(kSend).Links(), id);
}

void CInstNoteEvent::Refresh()
{
    for (const int in : {kChannel, kNote, kVelocity, kDuration})
        L2R_Trigger(NewTriggerId(), in);
}

bool CInstNoteEvent::Play()
{
    constexpr size_t kMostNotes = 2048;
    const bool isFull = m_sounding.size() >= kMostNotes;
    if (isFull) // or a loop in which each plays two would never die out
        for (Note& note : m_sounding)
            note.mayPlayOthers = false;
    if (isFull || !m_mayPlay)
        return false;

    const int16_t channel = m_settings[kChannel], note = m_settings[kNote], velocity = m_settings[kVelocity];
    const auto sounding = m_sounding.emplace(m_sounding.end());
    sounding->end.emplace([this, sounding, channel, note] {
        const ScopedValue mayPlay(m_mayPlay, sounding->mayPlayOthers);
        m_sounding.erase(sounding);
        Out(0).Midi(NewTriggerId(), {MidiMessage::kNoteOff, channel, note});
    });
    sounding->end->StartOnce(std::chrono::milliseconds(std::max(m_settings[kDuration], 0)));
    Out(0).Midi(NewTriggerId(), {MidiMessage::kNoteOn, channel, note, velocity});
    return true;
}

// Midi Mono

void CInstMidiMono::L2R_Midi(int, const MidiMessage& message, int)
{
    if (!message.IsNote())
        return;
    const bool pressed = message.IsNoteOn();
    const bool held = std::ranges::count(m_held, message.data1) > 0;
    if (pressed == held)
        return;
    if (pressed)
        m_held.push_back(message.data1);
    else
        std::erase(m_held, message.data1);
    if (!m_held.empty())
        m_note = m_held.back();
    TriggerOutputsSeparately();
}

float CInstMidiMono::R2L_GetFloat(int, int)
{
    return PitchTable()[std::clamp(m_note, 0, kPitchTableSize - 1)] / (GetSynth().GetSampleRate() / 2);
}
