#pragma once

#include "catalogue/symbol.h"
#include "model/inst.h"

#include <cmath>

/// The standard box at any size, without its title. The body is in grid squares, like the position.
void DrawGrownBox(Graphics& graphics, float zoom, PointF at, SizeF body);

/// A line across a box, in the colour of what it carries.
struct DrawnRoute {
    const Connector &from, &to;

    void Draw(Graphics& graphics, float zoom, PointF boxAt, ConnectorType type) const;
};

enum class Side { Inputs, Outputs };

/// A box whose connectors come and go.
template <class Base>
class CInstGrowing : public Base {
protected:
    /// A schematic file counts them in a byte.
    static constexpr int kMostBranches = 255;
    /// Where linking the last branch makes another.
    static constexpr int kSpares = 1;
    static constexpr float kUsualWidth = 6;

    using Base::Base;

    /// What grows: all of the box's outputs, or all its inputs but the first.
    class Branches {
    public:
        Branches(CInstGrowing& box, Side side) : m_box(box), m_side(side) {}

        bool AreInputs() const { return m_side == Side::Inputs; }
        int Count() const { return AreInputs() ? m_box.InputCount() - 1 : m_box.OutputCount(); }
        Connector& operator[](int index) const
        {
            return AreInputs() ? static_cast<Connector&>(m_box.In(index + 1)) : m_box.Out(index);
        }
        /// An output tells those behind it.
        void SetType(int index, ConnectorType type) const
        {
            AreInputs() ? m_box.In(index + 1).SetType(type) : m_box.Out(index).SetType(type);
        }

        /// New ones are Templates.
        void GrowTo(int count)
        {
            while (Count() < std::min(count, kMostBranches)) {
                constexpr Pin kTemplate{ConnectorType::Template};
                if (AreInputs())
                    PlacePin(m_box.AddInput(std::make_unique<CInstInput>(m_box, kTemplate)), 0);
                else
                    PlacePin(m_box.AddOutput(std::make_unique<CInstOutput>(m_box, kTemplate)), m_box.m_width);
            }
        }

        /// They shrink no further than to the last one in use, and so many unused ones below that.
        void Resize(int count, int spares = 0)
        {
            int needed = Count();
            while (needed > 0 && !(*this)[needed - 1].IsLinked())
                --needed;
            count = std::max(count, needed + spares);
            GrowTo(count);
            while (Count() > count) {
                if (AreInputs())
                    m_box.Drop(m_box.TakeInput(m_box.InputCount() - 1));
                else
                    m_box.Drop(m_box.TakeOutput(m_box.OutputCount() - 1));
            }
        }

    private:
        CInstGrowing& m_box;
        Side m_side;
    };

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

    float m_width = kUsualWidth;
};
