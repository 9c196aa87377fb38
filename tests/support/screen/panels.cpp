#include "support/screen/panels.h"

#include "model/messages/draw_request.h"
#include "model/panel/left_button.h"

std::optional<RectF> TestView::BodyToWindow(const CInst& inst, const RectF& area) const
{
    return area.Moved(ToPointF(inst.GetPos())).Scaled(kZoom);
}

Window& TestView::GetWindow()
{
    if (!m_window)
        m_window.emplace(static_cast<WindowContent&>(*this), size).Show();
    return *m_window;
}

void TestView::OnEditFinished(CInst& inst, const StringArray& before, std::shared_ptr<void>)
{
    if (inst.PropGetValues() != before)
        edits.push_back({&inst, before, inst.PropGetValues()});
}

PanelTest::PanelTest()
{
    view.shown = &synth.Root();
    synth.SetView(&view);
}

Ingredient PanelTest::AddGui(const Recipe& recipe, SizeF size)
{
    const Ingredient added = recipe.Add(Kind::ModuleGui);
    added.As<CInstModStart>().SetSize(size);
    return added;
}

Ingredient PanelTest::Number(const Recipe& recipe, float value)
{
    Probe& probe = Probe::AddTo(*recipe, {}, {Float});
    probe.number = value;
    return Ingredient(probe);
}

void PanelTest::Set(Ingredient number, float value)
{
    number.As<Probe>().number = value;
    number->Out(0).SendTrigger(number->NewTriggerId());
}

Ingredient PanelTest::AreaOf(const Recipe& recipe, const RectF& area)
{
    const Ingredient joined = recipe.Add(Kind::FloatToArea);
    for (int in = 0; const float side : {area.x, area.y, area.width, area.height})
        Number(recipe, side) >> joined[in++];
    return joined;
}

Ingredient PanelTest::Filled(const Recipe& recipe, const RectF& area, ::Colour colour)
{
    const Ingredient channels = recipe.Add(Kind::IntToColour);
    for (int in = 0; const int channel : {colour.Alpha(), colour.Red(), colour.Green(), colour.Blue()})
        Number(recipe, channel) >> channels[in++];
    const Ingredient rectangle = recipe.Add(Kind::FilledRectangle);
    AreaOf(recipe, area) >> rectangle[1];
    return channels >> rectangle[2];
}

Ingredient PanelTest::MouseArea(const Recipe& recipe, const RectF& area)
{
    return AreaOf(recipe, area) >> recipe.Add(Kind::MouseArea)[1];
}

Probe& PanelTest::Listen(Ingredient source, int out)
{
    Probe& probe = Probe::AddTo(*source->GetParent(), {source->Out(out).GetType()}, {});
    source[out] >> Ingredient(probe);
    probe.triggers = 0;
    return probe;
}

bool PanelTest::Send(MouseCode code, PointF point)
{
    return SendTo(*root, code, point + kCorner);
}

bool PanelTest::SendTo(CInst& inst, MouseCode code, PointF point)
{
    const Point pixel{static_cast<int>(point.x * kZoom), static_cast<int>(point.y * kZoom)};
    CMouseMsg message{.code = code, .point = point, .panelPoint = point, .pixel = pixel, .pixelScale = kZoom};
    LeftButton& button = inst.GetSynth().Service<LeftButton>();
    switch (code) {
    case MouseCode::LeftDown: return button.Press(inst, message);
    case MouseCode::CapturedMove: return button.Move(message);
    case MouseCode::CapturedUp: return button.Release(message);
    default: inst.OnSchematicClick(message); return message.handled;
    }
}

void PanelTest::Release(PointF point)
{
    Send(MouseCode::CapturedUp, point);
}

Image PanelTest::Paint()
{
    Image picture({200, 200});
    Repaint(picture, picture.Bounds());
    return picture;
}

void PanelTest::Repaint(Image& picture, const Rect& part)
{
    Graphics graphics(picture, part);
    graphics.Clear(kTransparent);
    if (CInstModStart* shown = synth.Root().Panels().Current())
        shown->DrawPanel({graphics, kZoom});
}
