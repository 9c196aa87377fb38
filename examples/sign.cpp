// The controls of a front panel, each at work on a sign: an edit box, a menu, a list, and three dialogs.

#include "kit/painter.h"
#include "kit/remark.h"
#include "panel/look.h"
#include "writer/example.h"

namespace {

// The right edges line up at 62: the sign is 2 + 60, the words 12 + 50, the size and the file 42 +
// 20, the button 50 + 12. One unit is eight of the example's panelSize, so 64 by 40 goes with 512
// by 320.
constexpr SizeF kPanel{64, 40};
constexpr RectF kSign{2, 2, 60, 17};
constexpr RectF kWords{12, 21, 50, 2.5f}, kFace{12, 25.5f, 20, 2.5f}, kSize{42, 25.5f, 20, 2.5f};
constexpr RectF kInk{12, 30, 20, 2.5f}, kFile{42, 30, 20, 2.5f}, kAbout{50, 35, 12, 3};

constexpr Lettering kValue{look::kSilver, "Arial,2", look::kFromLeft};

/// A well with a label before it, in a module of that name, which will also hold what is shown there.
Painter AddField(const Painter& paper, const RectF& place, const char* label)
{
    const Painter field = paper.Tuck(label), back = field.Tuck("Back");
    // The label's 8 units start 9 to the left of the well, so it ends one unit short of it. For
    // the size at x = 42 that is 33 to 41, which just clears the face field ending at 32.
    back.Text({place.x - 9, place.y, 8, place.height}, {look::kDim, "Arial,1.5", look::kFromRight}, label);
    back.Box(place.Inflated(0.25f), look::kWell, 1);
    return field;
}

/// One of the two controls that show their own text.
Ingredient AddControl(const Painter& field, Kind kind, const RectF& place)
{
    const auto control = field.Add(kind);
    Area{place} >> control["Area"];
    Paint(look::kSilver) >> control["Text"];
    Paint(look::kWell) >> control["Back"];
    return control;
}

/// Answers the field's module, with the value at its output.
Ingredient Giving(const LinkEnd& value, ConnectorType type = ConnectorType::String)
{
    // The inner Around finds the module that the value's owner stands in and puts an output there.
    // The outer one goes from that output back to the module, so a caller can link the whole field
    // like a single component.
    return Around(value >> Around(value.owner).Output(type));
}

Ingredient AddWords(const Painter& paper)
{
    return Giving(AddControl(AddField(paper, kWords, "Words"), Kind::EditControl, kWords).Holding("Open all night")[1]);
}

Ingredient AddFace(const Painter& paper)
{
    const Painter field = AddField(paper, kFace, "Face");
    const auto menu = field.DropList({kFace.x, kFace.Bottom()});
    "Plain,<<,Arial,Arial Black,>>,With serifs,<<,Times New Roman,Courier New,>>" >> menu["list"];
    field.Click(kFace) >> menu["open"];
    field.Text(kFace, kValue, menu);
    return Giving(menu);
}

Ingredient AddSize(const Painter& paper)
{
    const auto list = AddControl(AddField(paper, kSize, "Size"), Kind::PopupListControl, kSize);
    "2,3,4,5,6,7,8,9,10,11,12" >> list["List"];
    return Giving(list.Holding("7")[1]);
}

Ingredient AddInk(const Painter& paper)
{
    const Painter field = AddField(paper, kInk, "Ink");
    const auto dialog = field.Click(kInk) >> field.GetModule().Add(Kind::ColourDialog).Holding("(255:255:176:46)");
    const auto swatch = field.Add(Kind::FilledRectangle);
    // Half a unit smaller on each side, so that the well stays visible as a rim around the colour.
    Area{kInk.Inflated(-0.5f)} >> swatch["Area"];
    dialog >> swatch["Colour"];
    return Giving(dialog, ConnectorType::Colour);
}

void AddFile(const Painter& paper)
{
    const Painter field = AddField(paper, kFile, "File");
    const auto dialog = field.Click(kFile) >> field.GetModule().Add(Kind::FileDialog);
    "Schematics|*.vlm|All files|*.*||" >> dialog["filt"];
    field.Text(kFile, {look::kSilver, "Arial,1.5", look::kFromRight}, dialog);
}

void AddAbout(const Painter& paper)
{
    const Painter button = paper.Tuck("About");
    button.Box(kAbout, look::kCardEdge, 1);
    button.Text(kAbout, look::kLabel, "About");
    // The subscript binds tighter than the arrow, so the click goes into "Show". What the link
    // answers is still the dialog, whose other inputs can then be reached by name.
    const auto dialog = button.Click(kAbout) >> button.GetModule().Add(Kind::CustomDialog, {}, "About")["Show"];
    Formula(40) >> dialog["Width"];
    Formula(12) >> dialog["Height"];
    Painter(dialog).Box({-1, -1, 42, 14}, look::kCard);
    Painter(dialog).Text({0, 0, 40, 12}, look::kLabel, "A dialog is a view like any other.");
}

void Fill(Recipe& root)
{
    const Painter paper = Painter::Panel(root, kPanel);
    const Painter back = paper.Tuck("Back");
    back.Box(RectF{0, 0, kPanel.width, kPanel.height}.Inflated(1), look::kCard);
    back.Box(kSign, look::kWell, 2);

    const auto sign = paper.Add(Kind::Text);
    Area{kSign} >> sign["Area"];
    AddInk(paper) >> sign["Colour"];
    AddWords(paper) >> sign["Text"];
    // The link answers with the font, not the face, so the size can go into the font's input 1
    // before the font reaches the sign.
    const auto font = AddFace(paper) >> root.Add(Kind::Font);
    AddSize(paper) >> font[1];
    font >> sign["Font"];
    AddFile(paper);
    AddAbout(paper);
    Remark(root, "An edit box, a menu, a list and three dialogs, each in a module of its own and at work on a sign. "
                 "Try them under Panel.");
}

// The constructor only enters the example in the list of all examples, at start-up. Fill runs
// later, when the writer gets to it.
const Example example({.title = "Sign", .panelSize = {512, 320}}, Fill);

} // namespace
