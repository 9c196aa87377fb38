#pragma once

#include "catalogue/symbol.h"
#include "model/inst.h"
#include "platform/scope.h"

#include <cmath>

/// The standard box at any size, without its title. The body is in grid squares, like the position.
void DrawGrownBox(Graphics& graphics, float zoom, PointF at, SizeF body);

/// A line across a box, in the colour of what it carries.
struct DrawnRoute {
    const Connector &from, &to;

    void Draw(Graphics& graphics, float zoom, PointF boxAt, ConnectorType type) const;
};

enum class Side { Inputs, Outputs };

/// A box whose branches come and go: all its outputs, or all its inputs but the first.
template <class Base>
class CInstGrowing : public Base {
protected:
    /// A schematic file counts them in a byte.
    static constexpr int kMostBranches = 255;
    /// Where linking the last branch makes another.
    static constexpr int kSpares = 1;
    static constexpr float kUsualWidth = 6;

    CInstGrowing(const Placement& placement, Side side) : Base(placement), m_side(side) {}

    bool GrowsInputs() const { return m_side == Side::Inputs; }
    /// For a box that grows on both: while the action runs, the branches are those of each in turn.
    void ForBothSides(auto action)
    {
        for (const Side side : {Side::Inputs, Side::Outputs}) {
            const ScopedValue turned(m_side, side);
            action();
        }
    }
    int BranchCount() const { return GrowsInputs() ? this->InputCount() - 1 : this->OutputCount(); }
    Connector& Branch(int index) const
    {
        return GrowsInputs() ? static_cast<Connector&>(this->In(index + 1)) : this->Out(index);
    }

    /// New branches are Templates.
    void GrowTo(int count)
    {
        while (BranchCount() < std::min(count, kMostBranches)) {
            constexpr Pin kTemplate{ConnectorType::Template};
            if (GrowsInputs())
                PlacePin(this->AddInput(std::make_unique<CInstInput>(*this, kTemplate)), 0);
            else
                PlacePin(this->AddOutput(std::make_unique<CInstOutput>(*this, kTemplate)), m_width);
        }
    }

    /// It shrinks no further than to the last branch in use, and so many unused ones below that.
    void Resize(int count, int spares = 0)
    {
        int needed = BranchCount();
        while (needed > 0 && !Branch(needed - 1).IsLinked())
            --needed;
        count = std::max(count, needed + spares);
        GrowTo(count);
        while (BranchCount() > count) {
            if (GrowsInputs())
                this->Drop(this->TakeInput(this->InputCount() - 1));
            else
                this->Drop(this->TakeOutput(this->OutputCount() - 1));
        }
    }

    SizeF GetBodySize() const { return {m_width, 2.0f * std::max(this->InputCount(), this->OutputCount()) + 3}; }

    void SetBodyWidth(float width)
    {
        m_width = width;
        for (const auto& output : this->Outputs())
            PlacePin(*output, width);
    }

    Rect GetRect(float zoom) const override
    {
        Rect pixels = this->ToPixels({-1, 0, 0, static_cast<int>(GetBodySize().height)}, zoom);
        pixels.width = (m_width + 2) * zoom;
        return pixels;
    }

    /// For DrawBox: the whole box, with the ways that lead through it.
    void DrawRoutes(Graphics& graphics, float zoom, PointF at, ConnectorType type,
                    const std::vector<DrawnRoute>& routes) const
    {
        this->DrawPinShadows(graphics, zoom, at);
        DrawGrownBox(graphics, zoom, at, GetBodySize());
        for (const DrawnRoute& route : routes)
            route.Draw(graphics, zoom, at, type);
        this->DrawConnectors(graphics, zoom, at);
        this->GetSymbol().DrawShapes(graphics, zoom, std::lround(at.x), std::lround(at.y));
        this->DrawLabel(graphics, zoom, at);
    }

private:
    static void PlacePin(Connector& connector, int x) { connector.SetPinOffset({x, 2 * connector.GetIndex() + 3}); }

    Side m_side;
    float m_width = kUsualWidth;
};
