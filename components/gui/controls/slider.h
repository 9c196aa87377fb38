#pragma once

#include "components/gui/controls/handle_control.h"
#include "engine/streams/poly/poly_section.h"
#include "engine/streams/program/sound_process.h"

/// "Slider": gives each voice the handle's position as it was when the voice started.
class CInstGuiSlider : public HandleControl, public VoiceFollower {
public:
    explicit CInstGuiSlider(const Placement& placement) : HandleControl(placement, {18, 2}, {0.5f})
    {
        Recompile("float value=1.0;movaps xmm0,value;movaps out0,xmm0;");
    }

private:
    float GetValue() const { return Setting(0); }

    std::vector<CDragShape> GetHandles() const override
    {
        return {{{GetValue(), 0.5f}, {1.5f, GetScreen().height}, Colour{0x80FFFF00}}};
    }

    void DragHandle(int handle, PointF to) override { SetSetting(0, to.x); }
    std::vector<PointF> GetValueLine() const override { return {{GetValue(), 1}, {GetValue(), 0}}; }

    /// It keeps its height.
    void SetWidth(Size size) override { HandleControl::SetWidth({size.width, int(GetScreen().height) + 2}); }

    void InitData(CPolySection& section) override
    {
        HandleControl::InitData(section);
        section.AddFollower(*this);
    }
    void InitSound(int id, CSoundProcess& process, int lane) override
    {
        HandleControl::InitSound(id, process, lane);
        PolyEnvAttack(id, process, lane);
    }
    void PolyEnvAttack(int id, CSoundProcess& process, int lane) override
    {
        process.Block().Set(GetVariableOffset("value"), lane, GetValue());
    }
};
