#pragma once

#include "engine/streams/program/data_block.h"
#include "model/messages/voice_event.h"

#include <array>
#include <vector>

class CInstDynBase2;
class Heritage;

/// Where an envelope keeps its stage: how a sound process starts and releases it, and sees that it has ended.
struct CReleaseAddress {
    int32_t stageOffset;       ///< a float: 1 attack, 2 decay, 3 sustain, 4 release, 5 ended
    int32_t fastReleaseOffset; ///< a mask that asks for a quick fade; -1 where there is none
    bool holdsLane;            ///< the voice lasts until this envelope has ended
    bool holdsWhileGate;       ///< and then still as long as its key is down
};

/// One running instance of compiled code: a data block, and the four voices that its lanes hold. The mono section has
/// one; a poly section has one for every four voices.
///
///     free --StartLane--> playing --ClearLane--> releasing --UpdateLanes--> finished --FreeLane--> free
///
/// UpdateLanes and OnSamplesRun are the audio thread's, all else the user-interface thread's, with the engine lock held
/// if the process is running. An attack brings a releasing lane back to playing, and a finished one too: its allocator
/// hasn't heard of the end yet, and may well play it again.
///
/// A key may go up before any sample of its voice was heard. Its envelopes are released after the samples that come
/// next, or the shortest notes would be silent.
class CSoundProcess {
public:
    explicit CSoundProcess(const DataBlock& initialData) : m_block(initialData) {}
    explicit CSoundProcess(std::span<const DataLayout::Slot> slots) : m_block(slots) {}

    DataBlock& Block() { return m_block; }
    const DataBlock& Block() const { return m_block; }

    const VoiceEvent& GetVoice(int lane) const { return m_lanes[lane].voice; }
    bool IsFree(int lane) const { return m_lanes[lane].free; }
    bool IsGateOn(int lane) const { return m_lanes[lane].gate; }
    bool IsReleasing(int lane) const { return !m_lanes[lane].free && !m_lanes[lane].gate && m_lanes[lane].heard; }
    bool IsFinished(int lane) const { return m_lanes[lane].finished; }
    bool IsEmpty() const;

    void StartLane(int lane, const VoiceEvent& voice);
    /// Takes over the voice of the same lane of a process that was never heard.
    void TakeLane(CSoundProcess& from, int lane);
    /// Starts the envelopes again.
    void AttackLane(int lane, const VoiceEvent& voice);
    /// Changes the note, and attacks only a voice that is on its way out.
    void UpdateLane(int lane, const VoiceEvent& voice);
    /// Asks the envelopes to be quick about their release.
    void FadeLane(int lane);
    /// The key goes up, and the envelopes go into their release. Only FreeLane empties the lane.
    void ClearLane(int lane);
    /// As when its envelopes have ended.
    void EndLane(int lane) noexcept;
    void FreeLane(int lane);

    /// Replaces an entry for the same stage.
    void AddReleaseAddress(int lane, const CReleaseAddress& address);
    std::vector<CReleaseAddress> TakeReleaseAddresses(int lane) { return std::exchange(m_lanes[lane].envelopes, {}); }
    /// All but the known ones, which may be on a course of their own by now.
    void ReleaseEnvelopes(int lane, std::span<const CReleaseAddress> known = {}) noexcept;
    int CountHoldingEnvelopes(int lane) const;

    /// Has the component's RemoveSoundProcess called when this process has gone.
    void AddUser(CInstDynBase2& user);
    std::span<const WeakRef<CInstDynBase2>> Users() const { return m_users; }

    /// Goes on with what another has played so far; the release addresses are its own.
    void Follow(CSoundProcess& before, const Heritage& heritage);

    /// After each stretch of samples.
    void OnSamplesRun() noexcept;
    /// Once a buffer: silences the lanes whose envelopes have ended, and answers whether there was one.
    bool UpdateLanes() noexcept;

private:
    struct Lane {
        VoiceEvent voice;
        bool free = true;
        bool gate = false;
        bool fading = false;
        bool finished = false;
        bool heard = false; ///< with this note
        std::vector<CReleaseAddress> envelopes;

        void SetNote(const VoiceEvent& event)
        {
            voice.note = event.note;
            voice.velocity = event.velocity;
            voice.layer = event.layer;
            heard = false;
        }
    };

    bool HasEnded(int lane) const noexcept;

    DataBlock m_block;
    std::array<Lane, kLaneCount> m_lanes;
    std::vector<WeakRef<CInstDynBase2>> m_users;
};
