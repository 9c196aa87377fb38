#include "model/references/reference.h"

#include "model/module/module.h"
#include "model/wiring/wire.h"
#include "platform/files/archive.h"

namespace {

constexpr int kPointerInput = 0;
constexpr int kFirstMirror = 1;
/// A link's record names its connector with one byte.
constexpr int kMostConnectors = UINT8_MAX + 1;

constexpr int kOutputColumn = 6;
constexpr int kWidth = 8;
constexpr int kFewestRows = 3;

bool IsSpare(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Template && !connector.IsLinked();
}

template <class Connectors>
void SaveTypes(ArchiveWriter& archive, const Connectors& connectors, size_t first)
{
    archive.WriteI32(connectors.size() - first);
    for (size_t i = first; i < connectors.size(); ++i)
        archive.WriteI32(static_cast<int>(connectors[i]->GetType()));
}

std::vector<ConnectorType> LoadTypes(ArchiveReader& archive, size_t most)
{
    std::vector<ConnectorType> types(archive.ReadCount(sizeof(int32_t)));
    if (types.size() > most)
        throw ArchiveError("A reference has too many connectors.");
    for (ConnectorType& type : types)
        type = ToConnectorType(archive.ReadI32()).value_or(ConnectorType::Template);
    return types;
}

int CountRefVars(CInst& inst)
{
    int count = inst.GetRefVarText().has_value();
    if (const CInstCustom* module = inst.AsModule())
        for (const auto& child : module->Insts())
            count += CountRefVars(*child);
    return count;
}

} // namespace

// The module

void CInstReference::FollowPointer()
{
    CInstCustom* module = In(kPointerInput).GetInstCustom(NewTriggerId());
    if (m_module == module && m_bound == (module != nullptr))
        return;
    m_module = module;
    m_bound = module != nullptr;
    ClearVars();
    if (!module)
        for (int in = kFirstMirror; in < InputCount(); ++in)
            In(in).SetType(ConnectorType::Template);
    MirrorInputs();
}

void CInstReference::MirrorInputs()
{
    if (m_module)
        for (const auto& original : m_module->Inputs())
            HaveInput(kFirstMirror + original->GetIndex(), original->GetType());

    Wire wire; // what leads to it follows the new types
    for (const auto& input : Inputs())
        wire.AddSourcesOf(*input);
    wire.SettleRelays();
}

std::string CInstReference::GetMirroredString(int id, int moduleInput)
{
    CInstInput* mirror = GetInput(kFirstMirror + moduleInput);
    return mirror ? mirror->GetString(id) : "";
}

// Variables

CRefVarString* CInstReference::FindVar(const CInst& edit)
{
    const auto found = std::ranges::find_if(m_vars, [&](const CRefVarString& var) { return var.StandsFor(edit); });
    return found != m_vars.end() ? &*found : nullptr;
}

void CInstReference::ClearVars()
{
    m_vars.clear();
    if (m_module)
        CollectVars(*m_module.Get());
}

int CInstReference::GetVarBase(const CInstCustom& module) const
{
    int base = 0;
    for (const CInst* inst = &module; inst->GetParent() && inst != m_module.Get(); inst = inst->GetParent())
        for (int before = 0; before < inst->GetIndexInParent(); ++before)
            base += CountRefVars(*inst->GetParent()->Insts()[before]);
    return base;
}

void CInstReference::CollectVars(const CInstCustom& module)
{
    for (const auto& child : module.Insts()) {
        if (const CInstCustom* inner = child->AsModule())
            CollectVars(*inner);
        else if (std::optional<std::string> text = child->GetRefVarText())
            m_vars.emplace_back(child.get(), std::move(*text));
    }
}

// Connectors

void CInstReference::HaveInput(int in, ConnectorType type)
{
    if (in == InputCount() && in < kMostConnectors)
        AddInput(std::make_unique<CInstInput>(*this, Pin{type, 0, 2 * in + 1}));
    SetInputType(in, type);
}

void CInstReference::HaveOutput(int out, ConnectorType type)
{
    if (out == OutputCount() && out < kMostConnectors)
        AddOutput(std::make_unique<CInstOutput>(*this, Pin{type, kOutputColumn, 2 * out + 3}));
    SetOutputType(out, type);
}

void CInstReference::OnModuleLoaded()
{
    FollowPointer(); // so that this belongs to an edit, and drawing changes nothing
    MirrorInputs();  // the edit may have been within the module
    AdjustInputs();
    AdjustOutputs();
}

void CInstReference::AdjustInputs()
{
    if (Inputs().back()->IsLinked())
        HaveInput(InputCount(), ConnectorType::Template);
    for (int last = InputCount() - 1; last > kFirstMirror && IsSpare(In(last)) && IsSpare(In(last - 1)); --last)
        Drop(TakeInput(last));
}

void CInstReference::AdjustOutputs()
{
    if (Outputs().empty() || Outputs().back()->IsLinked())
        HaveOutput(OutputCount(), ConnectorType::Template);
    for (int last = OutputCount() - 1; last > 0 && IsSpare(Out(last)) && IsSpare(Out(last - 1)); --last)
        Drop(TakeOutput(last));
}

void CInstReference::SaveExtra(ArchiveWriter& archive)
{
    SaveTypes(archive, Inputs(), kFirstMirror);
    SaveTypes(archive, Outputs(), 0);
}

void CInstReference::LoadExtra(ArchiveReader& archive, int)
{
    const std::vector<ConnectorType> inputs = LoadTypes(archive, kMostConnectors - kFirstMirror);
    const std::vector<ConnectorType> outputs = LoadTypes(archive, kMostConnectors);
    while (InputCount() > kFirstMirror + std::ssize(inputs))
        Drop(TakeInput(InputCount() - 1));
    while (OutputCount() > std::ssize(outputs))
        Drop(TakeOutput(OutputCount() - 1));
    for (int in = kFirstMirror; const ConnectorType type : inputs)
        HaveInput(in++, type);
    for (int out = 0; const ConnectorType type : outputs)
        HaveOutput(out++, type);
}

// Looks

void CInstReference::Draw(Graphics& graphics, float zoom)
{
    FollowPointer();
    if (!m_module)
        return CInst::Draw(graphics, zoom);
    m_module->DrawInPlaceOf(graphics, zoom, ToPointF(GetPos()), this);
    DrawConnectors(graphics, zoom, ToPointF(GetPos()));
}

Rect CInstReference::GetRect(float zoom) const
{
    const int rows = std::max({kFewestRows, InputCount(), OutputCount() + 1});
    return ToPixels({-1, 0, kWidth, 2 * rows}, zoom);
}
