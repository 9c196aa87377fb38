// The controls of a front panel, each at work on a sign: an edit box, a menu, a list, and three dialogs.

#include "kit/painter.h"
#include "kit/remark.h"
#include "synth/look.h"
#include "writer/example.h"

#include "model/panel/module_gui.h"

namespace {

constexpr SizeF kPanel{64, 40};
constexpr RectF kSign{2, 2, 60, 17};
constexpr RectF kWords{12, 21, 50, 2.5f}, kFace{12, 25.5f, 20, 2.5f}, kSize{42, 25.5f, 20, 2.5f};
constexpr RectF kInk{12, 30, 20, 2.5f}, kFile{42, 30, 20, 2.5f}, kAbout{50, 35, 12, 3};

constexpr Lettering kValue{look::kSilver, "Arial,2", look::kFromLeft};

class Form {
public:
    explicit Form(const Recipe& module) : m_module(module) { m_view.As<CInstModStart>().SetSize(kPanel); }

    Painter Paper() const { return Painter(m_view); }
    Ingredient Add(Kind kind) const { return m_view >> m_module.Add(kind); }

    /// A well with a label before it.
    void Field(const RectF& place, const char* label) const
    {
        const Painter field = Paper().Tuck(label);
        field.Text({place.x - 9, place.y, 8, place.height}, {look::kDim, "Arial,1.5", look::kFromRight}, label);
        field.Box(place.Inflated(0.25f), look::kWell, 1);
    }

    /// One of the two controls that show their own text.
    Ingredient Control(Kind kind, const RectF& place) const
    {
        const auto control = Add(kind);
        Area{place} >> control["Area"];
        Paint(look::kSilver) >> control["Text"];
        Paint(look::kWell) >> control["Back"];
        return control;
    }

    LinkEnd Click(const RectF& place) const { return (Paper().Mouse(place) >> m_module.Add(Kind::MouseLeftDown))[2]; }

private:
    Recipe m_module;
    Ingredient m_view = m_module.Add(Kind::ModuleGui);
};

void AddAboutBox(const Recipe& root, const LinkEnd& click)
{
    const auto dialog = click >> root.Add(Kind::CustomDialog, {}, "About")["Show"];
    Formula(40) >> dialog["Width"];
    Formula(12) >> dialog["Height"];
    Painter(dialog).Box({-1, -1, 42, 14}, look::kCard);
    Painter(dialog).Text({0, 0, 40, 12}, look::kLabel, "A dialog is a view like any other.");
}

void Fill(Recipe& root)
{
    const Form form(root);
    const Painter paper = form.Paper();
    const Painter back = paper.Tuck("Back");
    back.Box(RectF{0, 0, kPanel.width, kPanel.height}.Inflated(1), look::kCard);
    back.Box(kSign, look::kWell, 2);

    form.Field(kWords, "Words");
    const auto words = form.Control(Kind::EditControl, kWords).Holding("Open all night");

    form.Field(kFace, "Face");
    const auto face = form.Add(Kind::DropListControl);
    "Plain,<<,Arial,Arial Black,>>,With serifs,<<,Times New Roman,Courier New,>>" >> face["list"];
    Formula(kFace.x) >> face["x"];
    Formula(kFace.Bottom()) >> face["y"];
    form.Click(kFace) >> face["open"];
    paper.Text(kFace, kValue, face);

    form.Field(kSize, "Size");
    const auto size = "2,3,4,5,6,7,8,9,10,11,12" >> form.Control(Kind::PopupListControl, kSize)["List"];
    size.Holding("7");

    form.Field(kInk, "Ink");
    const auto ink = form.Click(kInk) >> root.Add(Kind::ColourDialog).Holding("(255:255:176:46)");
    const auto swatch = form.Add(Kind::FilledRectangle);
    Area{kInk.Inflated(-0.5f)} >> swatch["Area"];
    ink >> swatch["Colour"];

    form.Field(kFile, "File");
    const auto file = form.Click(kFile) >> root.Add(Kind::FileDialog);
    "Schematics|*.vlm|All files|*.*||" >> file["filt"];
    paper.Text(kFile, {look::kSilver, "Arial,1.5", look::kFromRight}, file);

    back.Box(kAbout, look::kCardEdge, 1);
    back.Text(kAbout, look::kLabel, "About");
    AddAboutBox(root, form.Click(kAbout));

    const auto font = face >> root.Add(Kind::Font);
    size[1] >> font[1];
    const auto sign = form.Add(Kind::Text);
    Area{kSign} >> sign["Area"];
    words[1] >> sign["Text"];
    font >> sign["Font"];
    ink >> sign["Colour"];
    Remark(root, "An edit box, a menu, a list and three dialogs, each at work on a sign. Try them under Panel.");
}

const Example example({.title = "Sign", .panelSize = {512, 320}}, Fill);

} // namespace
