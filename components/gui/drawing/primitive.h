#pragma once

#include "components/gui/view_chain.h"
#include "engine/devices/midi/device_tables.h"
#include "model/messages/draw_request.h"

/// Paints something into an area, usually at input 1, then lets those further down the chain paint over it. An input
/// that is needed but not linked means no painting, and nothing more.
class DrawingPrimitive : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

    void L2R_Draw(int id, const DrawRequest& request, int in) final
    {
        if (request.yieldsToMidi)
            DeliverWaitingMidi();

        // An id of its own: a link that is asked a thousand times under one id takes that for an endless loop, and one
        // colour may well feed as many shapes.
        const int pullId = NewTriggerId();
        if (const std::optional<RectF> area = PullArea(pullId))
            Paint(pullId, request, request.ToPixels(*area));
        Out(kView).Draw(id, request);
    }

protected:
    static constexpr int kArea = 1;

    virtual std::optional<RectF> PullArea(int id) { return In(kArea).GetArea(id); }
    /// `box` is the area in pixels.
    virtual void Paint(int id, const DrawRequest& request, const RectF& box) = 0;
};
