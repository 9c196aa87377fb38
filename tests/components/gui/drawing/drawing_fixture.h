#pragma once

#include "model/messages/draw_request.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/screen/pictures.h"

#include <variant>

/// A bare View to hang drawing components on, and a short way to write down what feeds them.
class DrawingFixture : public SchematicTest {
protected:
    static constexpr float kZoom = 10;
    static constexpr Colour kRed{0xFFFF0000};
    static constexpr Colour kBlue{0xFF0000FF};

    /// A constant, output 0 of a component, or `{}` for no link.
    using Feed = std::variant<std::monostate, int, double, const char*, Colour, RectF, CInst*>;

    CInst* Add(Kind kind, const std::vector<Feed>& feeds = {})
    {
        CInst* inst = root->AddInst(kind, {});
        for (size_t in = 0; in < feeds.size(); ++in)
            if (CInst* source = std::visit([&](auto feed) { return SourceOf(feed); }, feeds[in]))
                root->Connect(source->Out(0), inst->In(in));
        return inst;
    }

    Probe& Listen(CInst* source, int out = 0)
    {
        Probe& probe = Probe::AddTo(*root, {source->Out(out).GetType()}, {});
        root->Connect(source->Out(out), probe.In(0));
        return probe;
    }

    /// Paints what hangs on a View output, ten grid squares each way.
    Image Paint(CInst* start, PointF origin = {}, std::optional<RectF> update = {})
    {
        return Drawn({100, 100}, [&](Graphics& g) { start->Out(0).Draw(NewId(), {g, kZoom, origin, update}); });
    }

    Probe* NewView() { return &Probe::AddTo(*root, {}, {ConnectorType::View}); }
    int NewId() { return synth.NewTriggerId(); }

    Probe* view = NewView();

private:
    CInst* SourceOf(std::monostate) { return nullptr; }
    CInst* SourceOf(CInst* inst) { return inst; }
    CInst* SourceOf(Colour c) { return Add(Kind::IntToColour, {c.Alpha(), c.Red(), c.Green(), c.Blue()}); }
    CInst* SourceOf(RectF area) { return Add(Kind::FloatToArea, {area.x, area.y, area.width, area.height}); }

    CInst* SourceOf(double number)
    {
        Probe& probe = Probe::AddTo(*root, {}, {ConnectorType::Float});
        probe.number = number;
        return &probe;
    }

    CInst* SourceOf(const char* text)
    {
        Probe& probe = Probe::AddTo(*root, {}, {ConnectorType::String});
        probe.text = text;
        return &probe;
    }
};
