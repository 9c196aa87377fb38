#include "components/gui/displays/analyser.h"

#include "engine/streams/stream_engine.h"
#include "model/wiring/link.h"

namespace {

constexpr int kMostSamples = 1 << 22;
/// A count that follows from its own results may double in every round, and a few rounds then take many seconds.
constexpr int kMostSamplesInALoop = 1 << 16;

constexpr const char* kTooLong = "CInstRunOnce::vCompile> error: using more than 90000 bytes";

} // namespace

void CInstRunOnce::Refresh()
{
    L2R_ReLinkAll(NewTriggerId(), kSignal);
    if (Run({kTooLong, kTooLong}))
        TriggerOutputsSeparately();
}

void CInstRunOnce::L2R_Trigger(int id, int in)
{
    if (in != kSignal && Run({nullptr, nullptr})) // it has said so when the code was linked
        TriggerOutputs(id, {kSamples, kCycles});
}

void CInstRunOnce::L2R_RelinkInLinksChanged(int id, int in)
{
    if (in == kSignal)
        ReLink(id);
}

void CInstRunOnce::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        In(kSignal).SetInOutType(NewTriggerId(), ConnectorType::Poly);
}

void CInstRunOnce::ReLink(int id)
{
    if (m_relink.Enter(id) && Run({}))
        TriggerOutputsSeparately();
}

bool CInstRunOnce::Run(const CComp::Warnings& warnings)
{
    if (!IsLive())
        return false;
    const int count = std::clamp(In(kCount).GetInt(NewTriggerId()), 1, kMostSamples);
    if (count > kMostSamplesInALoop && std::ranges::any_of(Outputs(), &CInstOutput::IsSending)) {
        for (CLink* link : In(kCount).Links())
            link->Freeze(CLink::Until::NextId);
        return false;
    }

    bool hasRun = false;
    const auto run = [&] {
        const std::unique_ptr<CComp> section = CComp::CompileAll(In(kSignal), warnings);
        if (!(hasRun = section != nullptr))
            return;
        m_listing = section->Listing();
        m_samples.resize(count);
        m_cycles.resize(count);
        for (int i = 0; i < count; ++i) {
            m_samples[i] = section->RunSample();
            m_cycles[i] = section->GetLatestCycles();
        }
    };
    if (!StreamsOf(GetSynth()).BetweenCompiles(run))
        m_retry.StartOnce({});
    return hasRun;
}
