#pragma once

#include "engine/streams/lone_section.h"
#include "model/inst.h"
#include "platform/threads/timer.h"

/// "Signal Analyser": runs the section that feeds it for so many samples, beside the sound that plays, and offers the
/// samples, the processor cycles that each took, and the code. Every run compiles anew, and so starts from the start.
class CInstRunOnce : public CInst {
public:
    using CInst::CInst;

    void Refresh() override;
    void Unregister() override { m_retry.Stop(); }

    void L2R_Trigger(int id, int in) override;
    void L2R_ReLink(int id, int in) override { ReLink(id); }
    void L2R_RelinkInLinksChanged(int id, int in) override;
    void L2R_ReLinkAll(int id, int in) override;

    const FloatArray* R2L_GetFloatArray(int id, int out) override { return out == kSamples ? &m_samples : &m_cycles; }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return m_listing; }

private:
    enum Input { kSignal, kCount, kRecalc };
    enum Output { kSamples, kListing, kCycles };

    void ReLink(int id);
    /// False when the outputs stay as they were.
    bool Run(const CComp::Warnings& warnings);

    FloatArray m_samples, m_cycles;
    std::string m_listing = StreamCode::ListingOf({}, {});
    OncePerId m_relink;
    Timer m_retry{[this] { ReLink(NewTriggerId()); }};
};
