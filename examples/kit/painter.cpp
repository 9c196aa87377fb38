#include "painter.h"

#include "model/panel/module_gui.h"
#include "model/wiring/link.h"
#include "platform/text/text.h"

namespace {

constexpr double kDownwards = 90;

std::string TextOf(Colour colour)
{
    return Format("(%d:%d:%d:%d)", colour.Alpha(), colour.Red(), colour.Green(), colour.Blue());
}

} // namespace

Area Area::Of(const Formula& x, const Formula& y, const Formula& width, const Formula& height)
{
    return Area(Formula::Apply(Kind::FloatToArea, {x, y, width, height}));
}

void Area::operator>>(const LinkEnd& input) const
{
    if (m_reckoned)
        *m_reckoned >> input;
    else
        Format("%g,%g,%g,%g", m_fixed.x, m_fixed.y, m_fixed.width, m_fixed.height).c_str() >> input;
}

void Paint::operator>>(const LinkEnd& input) const
{
    if (opacity)
        Formula::Apply(Kind::IntToColour, {*opacity, colour.Red(), colour.Green(), colour.Blue()}) >> input;
    else
        TextOf(colour).c_str() >> input;
}

void Stroke::operator>>(const LinkEnd& input) const
{
    Format("%s,%g", TextOf(colour).c_str(), width).c_str() >> input;
}

Painter Painter::Panel(const Recipe& module, SizeF size, Recipe::Place at)
{
    const auto gui = module.Add(Kind::ModuleGui, at);
    gui.As<CInstModStart>().SetSize(size);
    return Painter(gui);
}

std::pair<Recipe, Painter> Painter::Nest(std::string label, const RectF& place, Recipe::Place at) const
{
    const Recipe module = Around(m_view).Module(at, std::move(label));
    const auto view = module.WirelessIn(ConnectorType::View, {}, "");
    const Painter panel = Panel(module, place.GetSize());
    panel.m_view.As<CInstModStart>().MoveViewBy(place.TopLeft());
    view >> panel.m_view;
    Broadcast();
    return {module, panel};
}

Painter Painter::Tuck(std::string label, Recipe::Place at) const
{
    const Recipe module = Around(m_view).Module(at, std::move(label));
    const auto view = module.Input(ConnectorType::View);
    m_view >> module;
    return Painter(view);
}

Ingredient Painter::Take(const Formula& outside, const char* name, ConnectorType type) const
{
    const auto port = Around(m_view).Input(type, {}, name);
    outside >> Around(m_view)[name];
    return port;
}

void Painter::Broadcast(Recipe::Place at) const
{
    const auto isWireless = [](const CLink* link) { return link->End().GetOwner().GetKind() == Kind::WirelessOutput; };
    if (std::ranges::none_of(m_view->Out(0).Links(), isWireless))
        m_view >> Around(m_view).WirelessOut(ConnectorType::View, at, "");
}

Ingredient Painter::Add(Kind kind) const
{
    return m_view >> Around(m_view).Add(kind);
}

Ingredient Painter::Add(Kind kind, const Area& area) const
{
    const auto inst = Add(kind);
    area >> inst[1];
    return inst;
}

void Painter::Box(const Area& area, const Paint& paint, float corner) const
{
    const auto box = Add(corner > 0 ? Kind::FilledRoundRectangle : Kind::FilledRectangle, area);
    paint >> box["Colour"];
    if (corner > 0)
        Formula(corner) >> box["Corner"];
}

void Painter::Frame(const Area& area, Stroke stroke, float corner) const
{
    const auto frame = Add(Kind::RoundRectangle, area);
    stroke >> frame["Pen"];
    Formula(corner) >> frame["Corner"];
}

void Painter::Disc(const Area& area, const Paint& paint) const
{
    paint >> Add(Kind::FilledEllipse, area)["Colour"];
}

void Painter::Blend(const Area& area, const char* shape, Colour top, Colour bottom) const
{
    const auto blend = Add(Kind::LinearGradient, area);
    shape >> blend["shape"];
    Paint(top) >> blend["col1"];
    Paint(bottom) >> blend["col2"];
    Formula(kDownwards) >> blend["angle"];
}

void Painter::Line(const Area& area, Stroke stroke) const
{
    stroke >> Add(Kind::Line, area)["Pen"];
}

void Painter::Arc(const Area& area, Stroke stroke, const Formula& start, const Formula& sweep) const
{
    const auto arc = Add(Kind::Arc, area);
    stroke >> arc["Pen"];
    start >> arc["StartA"];
    sweep >> arc["SweepA"];
}

void Painter::Text(const Area& area, const Lettering& lettering, const char* text) const
{
    Text(area, lettering, Around(m_view).Add(Kind::String).Holding(text));
}

void Painter::Text(const Area& area, const Lettering& lettering, const LinkEnd& text) const
{
    const auto label = Add(Kind::Text, area);
    Paint(lettering.colour) >> label["Colour"];
    text >> label["Text"];
    lettering.font >> label["Font"];
    lettering.format >> label["SF"];
}

Painter Painter::Rotated(PointF pivot, const Formula& degrees) const
{
    const auto rotate = Add(Kind::Rotate);
    Formula(pivot.x) >> rotate["ox"];
    Formula(pivot.y) >> rotate["oy"];
    degrees >> rotate["angle"];
    return Painter(rotate);
}

std::pair<Painter, Formula> Painter::Repeated(int times) const
{
    const auto [painter, count] = Counted(times);
    return {painter, count / times};
}

std::pair<Painter, Formula> Painter::Counted(const Formula& times) const
{
    const auto loop = Add(Kind::DrawLoop);
    Formula(1) >> loop["Step"];
    times >> loop["End"];
    return {Painter(loop), loop[1]};
}

Ingredient Painter::Mouse(const Area& area) const
{
    return Add(Kind::MouseArea, area);
}

LinkEnd Painter::Click(const Area& area) const
{
    constexpr int kTrigger = 2; // behind x and y
    return (Mouse(area) >> GetModule().Add(Kind::MouseLeftDown))[kTrigger];
}

Ingredient Painter::DropList(PointF at) const
{
    const auto list = Add(Kind::DropListControl);
    Formula(at.x) >> list["x"];
    Formula(at.y) >> list["y"];
    return list;
}

void Painter::RedrawOn(const Formula& change) const
{
    change >> Add(Kind::Redraw)["DoIt"];
}
