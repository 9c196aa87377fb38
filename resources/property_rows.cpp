// The rows of a properties panel. Each is a module around a module: the inner one holds the views, and the outer one's
// connectors are what a property talks to (see CPropObject).
//
// Files name the wireless inputs in here by their places among the children, so those places must stay.

#include "writer/built_in.h"

#include "model/panel/module_gui.h"

namespace {

using enum ConnectorType;

// In grid squares of the panel. A new row is moved down from here.
constexpr RectF kLabelPlace{0, 0.5f, 7, 2};
constexpr RectF kControlPlace{7, 0.5f, 9, 2};
constexpr RectF kWholeRow{0, 0.5f, 16, 2};

constexpr const char* kFont = "Arial,1.1";

/// A view on the panel, and what is drawn into it: each thing over those before.
struct Canvas {
    Ingredient Add(Kind kind) const { return view >> module.Add(kind); }
    Ingredient Text(const char* text) const { return module.Add(Kind::String).Holding(text); }

    /// In all of the view, unless an area is given.
    Ingredient Over(Kind kind, std::optional<Ingredient> area = {}) const
    {
        const auto added = Add(kind);
        area.value_or(whole) >> added["Area"];
        return added;
    }

    void Fill(Ingredient colour, std::optional<Ingredient> area = {}) const
    {
        const auto box = Over(Kind::FilledRoundRectangle, area);
        colour >> box["Colour"];
        module.Add(Kind::Float).Holding(0.6) >> box["Corner"];
    }

    void Write(const LinkEnd& text, const char* format, const char* font = kFont) const
    {
        const auto line = Over(Kind::Text);
        text >> line["Text"];
        Text("Black") >> line["Colour"];
        Text(font) >> line["Font"];
        Text(format) >> line["SF"];
    }

    /// Black, as opaque as this while the Boolean holds, and else not there.
    Ingredient InkWhile(const LinkEnd& holds, int opacity) const
    {
        const auto alpha = holds >> module.Add(Kind::IntMult);
        module.Add(Kind::Int).Holding(opacity) >> alpha[1];
        return alpha >> module.Add(Kind::IntToColour)["A"];
    }

    LinkEnd Click() const { return (Over(Kind::MouseArea) >> module.Add(Kind::MouseLeftDown))[2]; }

    void RedrawOn(std::initializer_list<LinkEnd> changes) const
    {
        const auto redraw = Add(Kind::Redraw);
        for (const LinkEnd& change : changes)
            change >> redraw["DoIt"];
    }

    Recipe module;
    Ingredient view;
    Ingredient whole = Add(Kind::ViewArea);
};

using Types = std::initializer_list<ConnectorType>;

/// Among the children, the value's two ports come first.
struct Ports {
    Ports(const Recipe& module, Types inputs, ConnectorType output, int outputX)
        : in{module.Input(*inputs.begin(), {4, 7})}, out(module.Output(output, {outputX, 7}))
    {
        for (int row = 1; row < std::ssize(inputs); ++row)
            in.push_back(module.Input(std::data(inputs)[row], {4, 7 + 18 * row}));
    }

    std::vector<Ingredient> in;
    Ingredient out;
};

/// The two modules, and their ports.
class Row {
public:
    Row(const Recipe& outer, const char* name, const char* innerName, Types inputs, ConnectorType output)
        : m_outerPorts(outer, inputs, output, 71), m_inner(outer.Module({36, 7}, innerName)),
          m_ports(m_inner, inputs, output, 240)
    {
        outer->SetLabel(name);
        for (int in = 0; const Ingredient port : m_outerPorts.in)
            port >> m_inner[in++];
        m_inner >> m_outerPorts.out;
    }

    Ingredient In(int in) const { return m_ports.in[in]; }
    Ingredient Value() const { return In(0); }
    Ingredient Out() const { return m_ports.out; }

    Canvas View(const RectF& place) const
    {
        const auto view = m_inner.WirelessIn(ConnectorType::View, {}, "Properties") >> m_inner.Add(Kind::ModuleGui);
        if (m_inner->Panels().Shows(PanelKind::Front)) // the box, which must be tall enough for its pins, stretches it
            m_inner->Panels().ToggleFrontPanel();
        view.As<CInstModStart>().SetSize(place.GetSize());
        view.As<CInstModStart>().MoveViewBy(place.TopLeft());
        return {m_inner, view};
    }

    /// The owner's label, and behind it the view for a control.
    Canvas Labelled() const
    {
        View(kLabelPlace).Write(In(1), "nowrap,left,center");
        return View(kControlPlace);
    }

private:
    Ports m_outerPorts;
    Recipe m_inner;
    Ports m_ports;
};

const BuiltIn editControl(ModuleResource::EditControl, [](Recipe& module) {
    const Row row(module, "EditControl", "Edit Box", {String, String}, String);
    const Canvas field = row.Labelled();
    field.Fill(field.Text("White"));
    const auto edit = field.Over(Kind::EditControl);
    row.Value() >> edit["Set"];
    edit[1] >> row.Out();
    field.RedrawOn({row.Value()});
});

const BuiltIn colourControl(ModuleResource::ColourControl, [](Recipe& module) {
    const Row row(module, "ColourControl", "Colour", {ConnectorType::Colour, String}, ConnectorType::Colour);
    const Canvas swatch = row.Labelled();
    swatch.Fill(row.Value());
    const auto dialog = swatch.Click() >> swatch.module.Add(Kind::ColourDialog);
    row.Value() >> swatch.module.Add(Kind::ColourToInt) >> dialog[1]; // it stays as opaque as it is
    row.Value() >> dialog[2];
    dialog >> row.Out();
    swatch.RedrawOn({row.Value()});
});

const BuiltIn pushButton(ModuleResource::PushButton, [](Recipe& module) {
    const Row row(module, "PushButton", "Button", {Trigger, String}, Trigger);
    const Canvas button = row.View(kWholeRow);
    const auto mouse = button.Over(Kind::MouseArea);
    const LinkEnd click = (mouse >> button.module.Add(Kind::MouseLeftDown))[2];
    const LinkEnd isDown = (mouse >> button.module.Add(Kind::MouseDrag))[2];
    button.Fill(button.Text("(255:225:225:225)"));
    button.Fill(button.InkWhile(isDown, 70));
    button.Write(row.In(1), "nowrap,center,center");
    click >> row.Out();
    button.RedrawOn({isDown});
});

const BuiltIn checkBox(ModuleResource::CheckBox, [](Recipe& module) {
    const Row row(module, "CheckBox", "Check Box", {Boolean, String}, Boolean);
    const Canvas box = row.Labelled();
    box.Fill(box.Text("White"), box.Text("0,0,2,2"));
    box.Fill(box.InkWhile(row.Value(), 200), box.Text("0.45,0.45,1.1,1.1"));
    const auto opposite = row.Value() >> box.module.Add(Kind::Not) >> box.module.Add(Kind::FloatSampleAndHold);
    box.Click() >> opposite[1];
    opposite >> row.Out();
    box.RedrawOn({row.Value(), opposite});
});

const BuiltIn dropList(ModuleResource::DropList, [](Recipe& module) {
    const Row row(module, "Drop List", "Edit Box", {Int, String, String, String}, Int);
    const Canvas field = row.Labelled();
    const auto list = field.Add(Kind::DropListControl);
    field.Add(Kind::ViewSize)[1] >> list["y"];
    row.In(3) >> list["list"];
    row.Value() >> list["check"];
    field.Click() >> list["open"];
    list[1] >> row.Out();

    field.Fill(field.Text("White"));
    field.Write(list[0], "nowrap,left,center", "Arial,1.5");
    field.Write(field.Text("\u25BC"), "nowrap,right,center");
    field.RedrawOn({row.Value(), row.In(3)});
});

} // namespace
