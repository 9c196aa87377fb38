/// Links of a View chain that paint nothing themselves, but decide how, and how often, those after them do.
#pragma once

#include "components/gui/view_chain.h"
#include "model/messages/draw_request.h"
#include "platform/drawing/graphics.h"

class CInstSmooth : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

private:
    enum { kOn = 1 };

    void L2R_Draw(int id, const DrawRequest& request, int in) override
    {
        const Graphics::SavedState saved(request.graphics);
        request.graphics.SetSmoothing(In(kOn).GetBoolean(NewTriggerId()) ? Smoothing::AntiAlias : Smoothing::None);
        Out(kView).Draw(id, request);
    }
};

/// Combines an area with the clip of those after it.
class CInstDrawClip : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

private:
    enum { kArea = 1, kMode };

    void L2R_Draw(int id, const DrawRequest& request, int in) override
    {
        using enum ClipMode;
        constexpr ClipMode kModes[] = {Intersect, Union, Complement, Exclude, Xor};
        const ClipMode mode = kModes[std::clamp<int>(In(kMode).GetInt(NewTriggerId()), 0, std::ssize(kModes) - 1)];

        const Graphics::SavedState saved(request.graphics);
        if (const std::optional<RectF> area = In(kArea).GetArea(NewTriggerId()))
            request.graphics.Clip(request.ToPixels(*area), mode);
        Out(kView).Draw(id, request);
    }
};

/// Paints those after it once for each value of a range, and tells them the value first.
class CInstDrawLoop : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

private:
    enum { kStart = 1, kStep, kEnd };
    enum { kCurrent = 1 };
    static constexpr int kMostPasses = 1001;

    void L2R_Draw(int id, const DrawRequest& request, int in) override
    {
        float value = In(kStart).GetFloat(NewTriggerId());
        const float step = In(kStep).GetFloat(NewTriggerId());
        const float end = In(kEnd).GetFloat(NewTriggerId());
        if (step == 0)
            return;

        for (int pass = 0; pass < kMostPasses && value < end; ++pass, value += step) {
            m_current = value;
            Out(kCurrent).SendTrigger(NewTriggerId());
            Out(kView).Draw(id, request);
        }
    }

    float R2L_GetFloat(int id, int out) override { return m_current; }

    float m_current = 0;
};

/// Has View connectors and no use for them: a chain ends here.
class CInstDrawCustom : public CInst {
public:
    using CInst::CInst;
};
