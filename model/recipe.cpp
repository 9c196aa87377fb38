#include "model/recipe.h"

#include "catalogue/symbol.h"
#include "model/contents/auto_layout.h"
#include "model/synth.h"
#include "model/wireless/matching.h"
#include "model/wiring/can_link.h"
#include "model/wiring/connector_labels.h"
#include "platform/text/text.h"

namespace {

/// Until the layout: it gives ports the order of their coming.
Point PlaceInRows(int index)
{
    constexpr int kMargin = 4, kColumns = 15;
    constexpr Size kCell{16, 12};
    return {kMargin + index % kColumns * kCell.width, kMargin + index / kColumns * kCell.height};
}

bool IsOnGrid(Point at)
{
    return std::in_range<uint8_t>(at.x) && std::in_range<uint8_t>(at.y);
}

/// The index that an end stands for among the connectors of one side; -1 for an unknown name.
template <class Connectors>
int IndexOf(const LinkEnd& end, const Connectors& connectors)
{
    if (end.name.empty())
        return end.index;
    for (const auto& connector : connectors)
        if (LabelOf(*connector) == end.name || connector->GetName() == end.name)
            return connector->GetIndex();
    return -1;
}

std::string NameOf(const LinkEnd& end)
{
    return end.name.empty() ? std::to_string(end.index) : '"' + end.name + '"';
}

/// The components that were given no place, until Finish lays them out.
struct Unplaced : SynthService {
    explicit Unplaced(CSynth&) {}
    std::vector<WeakRef<CInst>> insts;
};

void LayOutUnplaced(CSynth& synth)
{
    std::map<CInstCustom*, InstList> byModule;
    for (const auto& inst : std::exchange(synth.Service<Unplaced>().insts, {}))
        if (inst && inst->IsLive())
            byModule[inst->GetParent()].push_back(inst.Get());
    for (const auto& [module, insts] : byModule)
        LayOut(insts);
}

} // namespace

// Ingredients

Ingredient Ingredient::Holding(std::string text) const
{
    if (!m_inst->PropSetValues({std::move(text)}))
        Fail("holds no value");
    return *this;
}

Ingredient Ingredient::Holding(double number) const
{
    return Holding(Format("%.10g", number)); // all digits of an Int, and more than those of a Float
}

Ingredient Ingredient::Sized(Size size) const
{
    if (!m_inst->IsSizeable())
        Fail("has a fixed size");
    m_inst->SetWidth(size);
    return *this;
}

Ingredient Ingredient::Typed(ConnectorType type) const
{
    if (m_inst->IsInputTypeChoosable(0))
        m_inst->SetInputType(0, type);
    else if (m_inst->IsOutputTypeChoosable(0))
        m_inst->SetOutputType(0, type);
    else
        Fail("has no type to choose");
    return *this;
}

Ingredient Ingredient::Read(ByteSpan record) const
{
    ArchiveReader reader(record);
    try {
        m_inst->LoadExtra(reader, GetSchematicVersion());
    } catch (const ArchiveError& error) {
        Fail(std::string("refuses its record: ") + error.what());
    }
    if (reader.BytesLeft() > 0)
        Fail("has a shorter record");
    return *this;
}

LinkEnd Ingredient::operator[](int index) const
{
    return {*this, index};
}

LinkEnd Ingredient::operator[](std::string name) const
{
    return {*this, 0, std::move(name)};
}

void Ingredient::Fail(const std::string& complaint) const
{
    const std::string kind(m_inst->GetSymbol().GetIdentifier());
    const Point at = m_inst->GetPos();
    throw RecipeError(
        Format("%s \"%s\" at %d,%d %s", kind.c_str(), m_inst->GetLabel().c_str(), at.x, at.y, complaint.c_str()));
}

// Links

CInstOutput& LinkEnd::Output() const
{
    const int found = IndexOf(*this, owner->Outputs());
    if (CInstOutput* output = found >= 0 ? owner->GetOutput(found) : nullptr)
        return *output;
    owner.Fail("has no output " + NameOf(*this));
}

CInstInput& LinkEnd::Input() const
{
    const int found = IndexOf(*this, owner->Inputs());
    if (CInstInput* input = found >= 0 ? owner->GetInput(found) : nullptr)
        return *input;
    owner.Fail("has no input " + NameOf(*this));
}

Ingredient operator>>(const LinkEnd& from, const LinkEnd& to)
{
    CInstOutput& start = from.Output();
    CInstInput& end = to.Input();
    if (const std::string reason = WhyNotCarry(start, end); !reason.empty())
        to.owner.Fail("refuses a link at input " + NameOf(to) + ": " + reason);
    CInstCustom* module = to.owner->GetParent();
    if (!module || !module->Connect(start, end))
        to.owner.Fail("can only be linked within the module that holds it");
    return to.owner;
}

// Modules

Recipe::Recipe(CSynth& synth) : Recipe(synth.Root()) {}

Ingredient Recipe::Add(Kind kind, Place at, std::string label) const
{
    CInstCustom& module = **this;
    if (at && !IsOnGrid(*at))
        Fail(Format("has no place %d,%d on its grid", at->x, at->y));
    CInst* inst = module.AddInst(kind, at.value_or(PlaceInRows(module.Insts().size())));
    if (!inst)
        Fail(Format("can't take a component of kind %d", static_cast<int>(kind)));
    inst->SetLabel(std::move(label));
    if (!at)
        module.GetSynth().Service<Unplaced>().insts.emplace_back(inst);
    return Ingredient(*inst);
}

Recipe Recipe::Module(Place at, std::string label) const
{
    return Recipe(Add(Kind::Module, at, std::move(label)).As<CInstCustom>());
}

Ingredient Recipe::Input(ConnectorType type, Place at, std::string label) const
{
    return Add(Kind::ModuleInput, at, std::move(label)).Typed(type);
}

Ingredient Recipe::Output(ConnectorType type, Place at, std::string label) const
{
    return Add(Kind::ModuleOutput, at, std::move(label)).Typed(type);
}

Ingredient Recipe::WirelessOut(ConnectorType type, Place at, std::string label) const
{
    return Add(Kind::WirelessOutput, at, std::move(label)).Typed(type);
}

Ingredient Recipe::WirelessIn(ConnectorType type, Place at, std::string label) const
{
    return Add(Kind::WirelessInput, at, std::move(label)).Typed(type);
}

void Recipe::Finish() const
{
    CSynth& synth = (*this)->GetSynth();
    LayOutUnplaced(synth);
    RelinkAllWireless(synth);
    synth.ResetVoices(); // which compiles
}
