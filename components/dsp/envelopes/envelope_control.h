#pragma once

#include "components/dsp/envelopes/envelope_base.h"

/// For envelopes that users build themselves: it shows a voice's stage and whether the voice must make way, and can
/// end it. The stage is 1 on the sample of an attack, 3 from then on, 4 from the release and 5 once End is true.
class CInstPolyADSRsrStage : public CInstPolyADSRBase {
public:
    explicit CInstPolyADSRsrStage(const Placement& placement);

    void PolyEnvRelease(int id, CSoundProcess& process, int lane) override;

private:
    enum Input { kEnd, kHold };
};
