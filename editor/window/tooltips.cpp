#include "editor/window/tooltips.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "components/gui/controls/text_controls.h"
#include "editor/canvas/pick.h"
#include "editor/window/look.h"
#include "model/module/module.h"
#include "model/wiring/connector_labels.h"
#include "model/wiring/stream_types.h"
#include "platform/text/encoding.h"
#include "platform/text/lines.h"
#include "platform/text/text.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr auto kDelay = 400ms;
constexpr int kPadding = 8, kTitleHeight = 18, kWidestText = 320;
constexpr Point kBesidePointer{14, 20};
const Font kTextFont{"Arial", 12};

/// What the catalogue's texts leave out, and a newcomer would look for in vain.
struct PinNote {
    Kind kind;
    int pin;
    const char* text;
    bool isOutput = false;
};

constexpr char kCutoff[] = "1 is half the sample rate. At 0 nothing passes.";
constexpr char kResonance[] = "0.7 is flat, and more rings. At 0 nothing passes.";
constexpr char kSustain[] = "At 0 a note that is held dies away with its decay.";
constexpr char kHighestCount[] = "It stays there. To go round, let a Counter lead to an Int Modulus.";
constexpr char kOuterView[] = "With a Wireless Input here, the panel also shows on that of the module around this one.";
constexpr char kPresets[] = "Linked to a Wireless Output without a label, it reaches the knobs in the modules.";
constexpr char kNewText[] = "A panel shows a new one only when a Redraw tells it to.";
constexpr char kFileDialog[] = "Without a link it is 1.";

constexpr PinNote kPinNotes[] = {
    {Kind::BiquadFilter, 1, kCutoff}, {Kind::BiquadFilter, 2, kResonance},
    {Kind::Adsr, 2, kSustain},        {Kind::Adsr4, 2, kSustain},
    {Kind::AdsrManual, 2, kSustain},  {Kind::CounterAdvanced, 2, kHighestCount},
    {Kind::ModuleGui, 0, kOuterView}, {Kind::PresetManager, 0, kPresets, true},
    {Kind::Text, 3, kNewText},        {Kind::FileDialog, 2, kFileDialog},
};

/// In sound an input without a link is 0; elsewhere it may stand for something usual.
bool IsZeroWithoutLink(const CInstInput& input)
{
    using enum ConnectorType;
    const ConnectorType type = input.GetType();
    const bool isNumber = type == Float || type == Int || type == Stream || type == Mono || type == Poly;
    return isNumber && !input.IsLinked() &&
           std::ranges::any_of(input.GetOwner().Outputs(), [](const auto& out) { return IsStream(out->GetType()); });
}

/// A shape isn't drawn then; the text controls have colours of their own.
bool IsUnseenWithoutLink(const CInstInput& input)
{
    const ConnectorType type = input.GetType();
    return (type == ConnectorType::Colour || type == ConnectorType::Pen) && !input.IsLinked() &&
           dynamic_cast<const DrawingPrimitive*>(&input.GetOwner()) &&
           !dynamic_cast<const TextControl*>(&input.GetOwner());
}

std::string HelpFor(const CSymbol& symbol)
{
    if (!symbol.HasTag(Tag::Superseded))
        return std::string(symbol.GetHelp());
    const auto isSuccessor = [&](const CSymbol* other) {
        return other->HasTag(Tag::Released) &&
               (other->GetClassName() == symbol.GetClassName() || TitleOf(*other) == TitleOf(symbol));
    };
    const auto successor = std::ranges::find_if(GetAllSymbols(), isSuccessor);
    return successor == GetAllSymbols().end() ? "SUPERCEDED"
                                              : "SUPERCEDED. Take a new " + TitleOf(**successor) + " instead.";
}

} // namespace

std::string TitleOf(const CSymbol& symbol)
{
    return std::string(symbol.GetDisplayName().empty() ? symbol.GetIdentifier() : symbol.GetDisplayName());
}

Tip TipFor(const CSymbol& symbol)
{
    return {TitleOf(symbol) + (symbol.HasTag(Tag::Beta) ? " (R&D)" : ""), HelpFor(symbol)};
}

Tip TipFor(CInst& inst)
{
    Tip tip = TipFor(inst.GetSymbol());
    if (CInstCustom* module = inst.AsModule()) {
        tip.title = module->GetLabel().empty() ? tip.title : module->GetLabel();
        // A line that ends in a space was broken only to fit into its text box.
        tip.text = module->Insts().empty() ? tip.text : ReplaceAll(module->GetHelpText(), " \r\n", " ");
    } else if (!inst.GetSymbol().HasTag(Tag::Superseded)) {
        tip.text = inst.GetHelp();
    }
    return tip;
}

Tip TipFor(const PinRef& pin)
{
    const std::string label = pin.isOutput ? LabelOf(*pin.Output()) : LabelOf(*pin.Input());
    const std::string type(GetConnTypeName(pin.Get()->GetType())), name = pin.Get()->GetName();
    StringArray text;
    if (!name.empty() && name != label)
        text.push_back(name);
    const auto note = std::ranges::find_if(kPinNotes, [&](const PinNote& each) {
        return each.isOutput == pin.isOutput && each.kind == pin.inst->GetKind() && each.pin == pin.index;
    });
    if (note != std::end(kPinNotes))
        text.push_back(note->text);
    if (!pin.isOutput && IsZeroWithoutLink(*pin.Input()))
        text.push_back("Nothing is linked to it, so it is 0.");
    if (!pin.isOutput && IsUnseenWithoutLink(*pin.Input()))
        text.push_back("Nothing is linked to it, so nothing is drawn.");
    return {label.empty() ? type : JoinTexts(label, "  ·  " + type), JoinLines(text)};
}

void Tooltip::Offer(Tip tip, Point pointer)
{
    const bool wasShown = !m_plate.IsEmpty();
    if (wasShown && tip == m_tip)
        return;
    Hide();
    m_tip = std::move(tip);
    m_pointer = pointer;
    if (!m_tip.title.empty())
        wasShown ? Show() : m_delay.StartOnce(kDelay);
}

void Tooltip::Hide()
{
    m_delay.Stop();
    m_window.Invalidate(std::exchange(m_plate, {}));
}

void Tooltip::Show()
{
    const SizeF text = m_tip.text.empty() ? SizeF{} : MeasureString(m_tip.text, kTextFont, {kWidestText, 0});
    const int width = std::ceil(std::max(text.width, MeasureString(m_tip.title, look::kBoldFont).width)) + 2 * kPadding;
    const int height = kTitleHeight + std::ceil(text.height) + kPadding + kPadding / 2;

    const Size window = m_window.GetSize();
    const Point corner = m_pointer + kBesidePointer;
    m_plate = {std::max(std::min(corner.x, window.width - width), 0),
               corner.y + height < window.height ? corner.y : m_pointer.y - kPadding - height, width, height};
    m_window.Invalidate(m_plate);
}

void Tooltip::Paint(Graphics& graphics) const
{
    if (m_plate.IsEmpty())
        return;
    look::FillPlate(graphics, look::kLine, m_plate);
    look::FillPlate(graphics, look::kWell, m_plate.Inflated(-1));
    const PointF corner = ToPointF(m_plate.TopLeft() + Point{kPadding, kPadding - 2});
    graphics.DrawStringAt(m_tip.title, look::kBoldFont, look::kText, corner);
    graphics.DrawString(m_tip.text, kTextFont, look::kDimText, {corner.x, corner.y + kTitleHeight, kWidestText, 0});
}
