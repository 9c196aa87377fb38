#pragma once

#include "model/module/module.h"
#include "platform/drawing/region.h"

/// A component for tests of the wiring: it has the connectors that it is given, and does what its hooks say.
class Probe : public CInst {
public:
    using Types = std::initializer_list<ConnectorType>;

    static Probe& AddTo(CInstCustom& module, Types inputs, Types outputs);

    /// What its outputs answer.
    std::function<float(int id)> onGetFloat = [this](int) { return number; };
    std::function<int(int id)> onGetInt = [this](int) { return integer; };
    float number = 0;
    int integer = 0;
    std::string text;
    std::optional<FloatArray> floats;
    StringArray texts;

    /// What its inputs do.
    std::function<void(int id)> onTrigger = [](int) {};
    std::function<void(CMouseMsg&)> onMouse = [](CMouseMsg&) {};
    std::function<void(const MidiMessage&)> onMidi = [](const MidiMessage&) {};
    int triggers = 0;

    /// What its Views do.
    std::function<void(const DrawRequest&)> onDraw = [](const DrawRequest&) {};
    std::function<bool(PointF)> onHitTest = [](PointF) { return false; };
    std::function<void(const Region&)> onInvalidate = [](const Region&) {};

    /// Like a sound output, it then tells its sources this type whenever links change.
    ConnectorType demands = ConnectorType::None;

    /// It hears triggers, and not that a link has gone.
    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }

    float R2L_GetFloat(int id, int) override { return onGetFloat(id); }
    int R2L_GetInt(int id, int) override { return onGetInt(id); }
    bool R2L_GetBoolean(int id, int) override { return onGetInt(id) != 0; }
    std::string R2L_GetString(int, CInstReference*, int) override { return text; }
    const FloatArray* R2L_GetFloatArray(int, int) override { return floats ? &*floats : nullptr; }
    const StringArray* R2L_GetStringArray(int, int) override { return &texts; }
    void L2R_MouseEvent(int, CMouseMsg& message, int) override { onMouse(message); }
    void L2R_Midi(int, const MidiMessage& message, int) override { onMidi(message); }
    void L2R_Draw(int, const DrawRequest& request, int) override { onDraw(request); }
    bool L2R_HitTest(int, PointF point, int) override { return onHitTest(point); }
    void R2L_InvalidateArea(int, const Region& region, int) override { onInvalidate(region); }
    std::optional<RectF> R2L_GetWndArea(int, const RectF& area, int) override { return area; }
    void L2R_Trigger(int id, int) override;
    void L2R_ReLinkAll(int id, int in) override;

private:
    using CInst::CInst;
};
