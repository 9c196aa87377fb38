#pragma once

#include "engine/streams/poly/voice_envelope.h"

#include <memory>
#include <span>
#include <vector>

class CInstDynBase2;
class CVar;
struct VoiceLoop;

/// What it takes to start a voice: the code of the Poly to Mono components that play it, and the variables and
/// followers upstream of them.
///
/// These are gathered twice with R2L_InitData. The first gather follows only what is heard: a routing component passes
/// it up its selected inputs alone. The second goes everywhere, because a voice may outlast a change of the routing.
class CPolySection {
public:
    bool IsFirstGather() const { return m_isFirstGather; }
    void BeginSecondGather() { m_isFirstGather = false; }

    void AddLoop(std::shared_ptr<const VoiceLoop> loop) { m_loops.push_back(std::move(loop)); }

    // Each component calls these once in each gather.
    void AddVariable(const CVar& variable)
    {
        if (!m_isFirstGather)
            m_variables.push_back(&variable);
    }
    void AddFollower(VoiceFollower& follower)
    {
        if (!m_isFirstGather)
            m_followers.push_back(&follower);
    }
    void AddADSR(VoiceEnvelope& envelope)
    {
        AddFollower(envelope);
        if (m_isFirstGather)
            m_activeEnvelopes.push_back(&envelope);
    }
    /// Tells the back end of a variable that the code computes for every sample, but seldom changes.
    void AddSteadyVariable(int offset)
    {
        if (!m_isFirstGather)
            m_steadyOffsets.push_back(offset);
    }
    /// It becomes a user of every sound process of the section.
    void AddUser(CInstDynBase2& user)
    {
        if (!m_isFirstGather)
            m_users.push_back(&user);
    }

    /// In the order in which they run; last those that the routing passes by.
    std::span<const std::shared_ptr<const VoiceLoop>> Loops() const { return m_loops; }
    /// Valid until a component next changes its code.
    std::span<const CVar* const> Variables() const { return m_variables; }
    std::span<VoiceFollower* const> Followers() const { return m_followers; }
    /// The envelopes that run. Any other would never end, and must not hold a voice.
    std::span<VoiceEnvelope* const> ActiveEnvelopes() const { return m_activeEnvelopes; }
    const std::vector<int>& SteadyOffsets() const { return m_steadyOffsets; }
    std::span<CInstDynBase2* const> Users() const { return m_users; }

private:
    bool m_isFirstGather = true;
    std::vector<std::shared_ptr<const VoiceLoop>> m_loops;
    std::vector<const CVar*> m_variables;
    std::vector<VoiceFollower*> m_followers;
    std::vector<VoiceEnvelope*> m_activeEnvelopes;
    std::vector<int> m_steadyOffsets;
    std::vector<CInstDynBase2*> m_users;
};
