#pragma once

#include "model/inst.h"

/// Voices: the studio plays notes as voices of its own, and this component stands for them in the schematic.
class CInstDPVoices final : public CInst {
public:
    struct Voice {
        int handle;  ///< the host's name for it
        float pitch; ///< a note, or between two
        float pan = 0;
        int velocity = 127;
    };
    enum class State { Unknown = -1, Playing = 0, Ended = -2 };

    using CInst::CInst;

    /// The one that the host plays: the latest. Null without any.
    static CInstDPVoices* Of(CSynth& synth);

    // The host's, on the user-interface thread
    void StartVoice(const Voice& voice);
    void AttackVoice(const Voice& voice) { Send(&CInstOutput::VoiceAttack, voice); }
    void UpdateVoice(const Voice& voice) { Send(&CInstOutput::VoiceUpdate, voice); }
    void ReleaseVoice(const Voice& voice) { Send(&CInstOutput::VoiceRelease, voice); }
    State GetState(int handle) const;
    void RemoveVoice(int handle)
    {
        std::erase_if(m_records, [&](const Record& each) { return each.handle == handle; });
    }

    /// The engine has dropped them all.
    void ReleaseAllVoices();

    void Register() override;
    void Unregister() override;
    void InitVoiceRecord(int tag) override;
    /// Its line in the listing of a poly source.
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

private:
    struct Record {
        int handle;
        int tag; ///< a handle may be used again while the engine still reports the end of its last voice
        State state = State::Playing;
    };

    void Send(void (CInstOutput::*push)(int id, const VoiceEvent& voice), const Voice& voice);

    std::vector<Record> m_records;
    int m_lastTag = 0; ///< counts down, since the allocators count up
};
