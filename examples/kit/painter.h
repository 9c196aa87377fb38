#pragma once

#include "formula.h"

/// An area of a view, in grid squares: fixed, or reckoned by formulas.
class Area {
public:
    Area(double x, double y, double width, double height) : m_fixed(RectF(x, y, width, height)) {}
    Area(const RectF& fixed) : m_fixed(fixed) {}
    static Area Of(const Formula& x, const Formula& y, const Formula& width, const Formula& height);

    void operator>>(const LinkEnd& input) const;

private:
    explicit Area(Formula reckoned) : m_reckoned(std::move(reckoned)) {}

    RectF m_fixed;
    std::optional<Formula> m_reckoned;
};

/// A colour for an input: fixed, or with an opacity from 0 to 255 that a formula gives.
struct Paint {
    Paint(Colour colour) : colour(colour) {}
    Paint(Colour colour, Formula opacity) : colour(colour), opacity(std::move(opacity)) {}

    void operator>>(const LinkEnd& input) const;

    Colour colour;
    std::optional<Formula> opacity;
};

struct Stroke {
    Colour colour;
    float width;

    void operator>>(const LinkEnd& input) const;
};

struct Lettering {
    Colour colour;
    const char* font;
    const char* format = "nowrap,center,center";
};

/// Adds drawing components to a view. Each is drawn over those before it.
class Painter {
public:
    explicit Painter(Ingredient view) : m_view(view) {}

    Recipe GetModule() const { return Around(m_view); }

    /// Gives a module a panel of this size.
    static Painter Panel(const Recipe& module, SizeF size, Recipe::Place at = {});
    /// A module with a panel that shows at this place of the view. It gets the view through the air, so that it also
    /// shows on the panel of any schematic that it is copied to.
    std::pair<Recipe, Painter> Nest(std::string label, const RectF& place, Recipe::Place at = {}) const;
    /// For what is drawn on the same view, but from within a module: out of the way in the schematic.
    Painter Tuck(std::string label, Recipe::Place at = {}) const;
    /// Brings a value from the module around this view's in, through a port.
    Ingredient Take(const Formula& outside, const char* name, ConnectorType type = ConnectorType::Float) const;
    /// Sends the view to the nested modules, as the first Nest does by itself. They are drawn over what came before.
    void Broadcast(Recipe::Place at = {}) const;

    void Box(const Area& area, const Paint& paint, float corner = 0) const;
    void Frame(const Area& area, Stroke stroke, float corner) const;
    void Disc(const Area& area, const Paint& paint) const;
    void Blend(const Area& area, const char* shape, Colour top, Colour bottom) const;
    /// From the area's corner to the one opposite.
    void Line(const Area& area, Stroke stroke) const;
    /// Degrees, clockwise from three o'clock.
    void Arc(const Area& area, Stroke stroke, const Formula& start, const Formula& sweep) const;
    void Text(const Area& area, const Lettering& lettering, const char* text) const;
    void Text(const Area& area, const Lettering& lettering, const LinkEnd& text) const;

    /// For what is drawn turned about a point.
    Painter Rotated(PointF pivot, const Formula& degrees) const;
    /// For what is drawn again and again, and the number that meanwhile runs from 0 to just below 1.
    std::pair<Painter, Formula> Repeated(int times) const;
    /// The same with a number that counts from 0.
    std::pair<Painter, Formula> Counted(const Formula& times) const;

    /// The Mouse messages of an area.
    Ingredient Mouse(const Area& area) const;
    /// A trigger when the left button goes down there.
    LinkEnd Click(const Area& area) const;
    /// A line of text that can be typed into.
    Ingredient Edit(const Area& area) const { return Add(Kind::EditControl, area); }
    /// A menu that opens at this point.
    Ingredient DropList(PointF at) const;
    /// Repaints the view whenever this sends a trigger.
    void RedrawOn(const Formula& change) const;

    /// Any other component that hangs on a view.
    Ingredient Add(Kind kind) const;

private:
    Ingredient Add(Kind kind, const Area& area) const;

    Ingredient m_view;
};
