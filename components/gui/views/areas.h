/// Measuring a view, and reckoning with areas.
#pragma once

#include "model/inst.h"
#include "platform/files/settings.h"

class CInstViewArea : public CInst {
public:
    using CInst::CInst;

private:
    std::optional<RectF> R2L_GetArea(int id, int out) override { return In(0).GetViewArea(id); }
    void L2R_ViewAreaChanged(int id, int in) override { Out(0).SendTrigger(NewTriggerId()); }
    void L2R_Trigger(int id, int in) override { L2R_ViewAreaChanged(id, in); } // the link has come or gone
};

class CInstViewSize : public CInst {
public:
    using CInst::CInst;

private:
    enum { kWidth, kHeight };

    float R2L_GetFloat(int id, int out) override
    {
        const RectF view = In(0).GetViewArea(id).value_or(RectF{});
        return out == kWidth ? view.width : view.height;
    }

    void L2R_ViewAreaChanged(int id, int in) override { TriggerOutputsSeparately(); }
    void L2R_Trigger(int id, int in) override { L2R_ViewAreaChanged(id, in); }
};

/// "Area To Float". When its area goes away, it keeps the last.
class CInstAreaToFloat : public CInst {
public:
    using CInst::CInst;

private:
    void L2R_Trigger(int id, int in) override
    {
        Read(id);
        TriggerOutputs(id);
    }

    float R2L_GetFloat(int id, int out) override
    {
        Read(id);
        const float sides[] = {m_area.x, m_area.y, m_area.width, m_area.height};
        return sides[out];
    }

    void Read(int id) { m_area = In(0).IsLinked() ? In(0).GetArea(id).value_or(m_area) : RectF(); }

    RectF m_area;
};

/// Works its one output out when it is asked, and passes each trigger on once.
class AreaFunction : public CInst {
public:
    using CInst::CInst;

private:
    void L2R_Trigger(int id, int in) override
    {
        if (m_trigger.Enter(id))
            Out(0).SendTrigger(id);
    }

    OncePerId m_trigger;
};

/// "Area Union".
class CInstAreaAdd : public AreaFunction {
public:
    using AreaFunction::AreaFunction;

private:
    std::optional<RectF> R2L_GetArea(int id, int out) override
    {
        const std::optional<RectF> first = In(0).GetArea(id), second = In(1).GetArea(id);
        return first && second ? first->United(*second) : first ? first : second;
    }
};

enum class Units { Pixels, GridSquares };

/// Converts a Float or an Area, whichever its connectors are. Pixels are those of the default zoom, not the window's.
template <Units kTo>
class UnitConverter : public AreaFunction {
public:
    using AreaFunction::AreaFunction;

private:
    float R2L_GetFloat(int id, int out) override
    {
        const float value = In(0).GetFloat(id), zoom = GetAppSettings().defaultZoom;
        return kTo == Units::Pixels ? value * zoom : value / zoom;
    }

    std::optional<RectF> R2L_GetArea(int id, int out) override
    {
        const float zoom = GetAppSettings().defaultZoom;
        return In(0).GetArea(id).value_or(RectF{}).Scaled(kTo == Units::Pixels ? zoom : 1 / zoom);
    }
};

// clang-format off
struct CInstGridToPixel     : UnitConverter<Units::Pixels>      { using UnitConverter::UnitConverter; };
struct CInstGridToPixelArea : UnitConverter<Units::Pixels>      { using UnitConverter::UnitConverter; };
struct CInstPixelToGrid     : UnitConverter<Units::GridSquares> { using UnitConverter::UnitConverter; };
struct CInstPixelToGridArea : UnitConverter<Units::GridSquares> { using UnitConverter::UnitConverter; };
// clang-format on
