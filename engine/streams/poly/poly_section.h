#pragma once

#include "engine/streams/poly/voice_envelope.h"

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

class CInstDynBase2;
class CVar;
struct VoiceLoop;

/// What it takes to start a voice: the code of the Poly to Mono components that play it, and the variables and
/// followers upstream of them, also behind unselected inputs, because a voice may outlast a change of the routing.
class CPolySection {
public:
    void AddLoop(std::shared_ptr<const VoiceLoop> loop) { m_loops.push_back(std::move(loop)); }
    /// For an envelope that is heard. The same one may be found several times.
    void AddActiveEnvelope(VoiceEnvelope& envelope)
    {
        if (std::ranges::count(m_activeEnvelopes, &envelope) == 0)
            m_activeEnvelopes.push_back(&envelope);
    }
    /// For code that is heard, and has a stage that runs once, before the others.
    void AddInitialised(const CInstDynBase2& component) { m_initialised.push_back(&component); }

    // For InitData
    void AddVariable(const CVar& variable) { m_variables.push_back(&variable); }
    void AddFollower(VoiceFollower& follower) { m_followers.push_back(&follower); }
    /// Tells the back end of a variable that the code computes for every sample, but seldom changes.
    void AddSteadyVariable(int offset) { m_steadyOffsets.push_back(offset); }
    /// It becomes a user of every sound process of the section.
    void AddUser(CInstDynBase2& user) { m_users.push_back(&user); }

    /// In the order in which they run; last those that the routing passes by.
    std::span<const std::shared_ptr<const VoiceLoop>> Loops() const { return m_loops; }
    /// Valid until a component next changes its code.
    std::span<const CVar* const> Variables() const { return m_variables; }
    std::span<VoiceFollower* const> Followers() const { return m_followers; }
    /// The envelopes that run. Any other would never end, and must not hold a voice.
    std::span<VoiceEnvelope* const> ActiveEnvelopes() const { return m_activeEnvelopes; }
    std::span<const CInstDynBase2* const> Initialised() const { return m_initialised; }
    const std::vector<int>& SteadyOffsets() const { return m_steadyOffsets; }
    std::span<CInstDynBase2* const> Users() const { return m_users; }

private:
    std::vector<std::shared_ptr<const VoiceLoop>> m_loops;
    std::vector<const CVar*> m_variables;
    std::vector<VoiceFollower*> m_followers;
    std::vector<VoiceEnvelope*> m_activeEnvelopes;
    std::vector<const CInstDynBase2*> m_initialised;
    std::vector<int> m_steadyOffsets;
    std::vector<CInstDynBase2*> m_users;
};
