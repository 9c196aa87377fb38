#pragma once

#include "components/dsp/envelopes/envelope_base.h"
#include "components/gui/controls/handle_control.h"

/// "ADSR Ctrl": an envelope that is shaped by dragging its corners. A front panel can show the picture too.
class CInstGuiADSR2 : public WithEnvelope<HandleControl> {
public:
    explicit CInstGuiADSR2(const Placement& placement);

private:
    enum { kAttack, kDecay, kSustain, kRelease };
    enum Handle { kDecayPoint, kAttackPoint, kReleaseEnd };

    /// Where each stage ends, in fractions of the screen's width.
    struct Corners {
        float attack, decay, sustain, release;
    };

    Corners GetCorners() const;
    std::vector<CDragShape> GetHandles() const override;
    void DragHandle(int handle, PointF to) override;
    std::vector<PointF> GetValueLine() const override;
    void L2R_Draw(int id, const DrawRequest& request, int in) override;

    int R2L_GetInt(int id, int out) override;

    void PolyEnvAttack(int id, CSoundProcess& process, int lane) override;
    void PolyEnvRelease(int id, CSoundProcess& process, int lane) override;
};
