#pragma once

#include "model/module/built_in_module.h"

/// Smooths a control that moves in steps. Within, it is a Glide and an Int that holds the Glide's length, which it
/// works out from a duration in milliseconds.
class CInstDezip2 : public CInstCustomPrimitive {
public:
    explicit CInstDezip2(const Placement& placement);

    void Register() override;
    void Refresh() override { SetGlideLength(); }
    void L2R_Trigger(int id, int in) override;
    void OnSampleRateChange() override { SetGlideLength(); }

private:
    void SetGlideLength();
};

/// Its predecessor, which old schematics hold.
class CInstDezip : public CInstDezip2 {
public:
    using CInstDezip2::CInstDezip2;
};
