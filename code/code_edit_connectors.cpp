// How the code component's connectors and body follow its text.

#include "code/code_edit.h"

#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"

#include <algorithm>

namespace {

/// Of each side: a schematic file counts them in a byte.
constexpr size_t kMostDeclarations = 255;

/// What the body has around its edit area, in grid squares.
constexpr Size kMargins{4, 2};

std::span<const CodeConnector> Limited(std::span<const CodeConnector> declarations)
{
    return declarations.first(std::min(declarations.size(), kMostDeclarations));
}

/// A connector that isn't declared is a nameless Template.
CodeConnector At(std::span<const CodeConnector> declarations, size_t index)
{
    return index < declarations.size() ? declarations[index]
                                       : CodeConnector{"", static_cast<int>(ConnectorType::Template)};
}

ConnectorType TypeOf(const CodeConnector& declaration)
{
    return ToConnectorType(declaration.type).value_or(ConnectorType::Template);
}

} // namespace

// What the code declares

std::span<const CodeConnector> CInstCodeEdit::DeclaredInputs() const
{
    return Limited(GetCode()->Inputs());
}

std::span<const CodeConnector> CInstCodeEdit::DeclaredOutputs() const
{
    return Limited(GetCode()->Outputs());
}

std::string CInstCodeEdit::GetInputVariable(int in) const
{
    return At(DeclaredInputs(), in).name;
}

std::string CInstCodeEdit::GetOutputVariable(int out) const
{
    return out == kTextOutput ? "" : At(DeclaredOutputs(), out - 1).name;
}

ConnectorType CInstCodeEdit::DeclaredType(const CInstInput& input) const
{
    return TypeOf(At(DeclaredInputs(), input.GetIndex()));
}

ConnectorType CInstCodeEdit::DeclaredType(const CInstOutput& output) const
{
    return output.GetIndex() == kTextOutput ? output.GetType() : TypeOf(At(DeclaredOutputs(), output.GetIndex() - 1));
}

// Coming and going

void CInstCodeEdit::RebuildConnectors()
{
    DropSurplusInputs();
    DropSurplusOutputs();
    GrowTo(DeclaredInputs().size(), DeclaredOutputs().size() + 1);
    NameConnectors();

    // Those around it follow the new types. The streams are open again, and the consumers say anew what they need.
    Wire wire;
    for (const auto& input : Inputs())
        wire.AddSourcesOf(*input);
    for (const auto& output : Outputs())
        wire.AddConsumersOf(*output);
    wire.SettleRelays();
    for (const auto& input : Inputs())
        input->SetInOutType(NewTriggerId(), ConnectorType::Stream);
    CInst::L2R_ReLinkAll(NewTriggerId(), 0);
}

void CInstCodeEdit::GrowTo(int inputs, int outputs)
{
    while (InputCount() < inputs)
        AddInput(std::make_unique<CInstInput>(*this, Pin{ConnectorType::Template}));
    while (OutputCount() < outputs)
        AddOutput(std::make_unique<CInstOutput>(*this, Pin{ConnectorType::Template}));
    ArrangeConnectors();
}

void CInstCodeEdit::DropSurplusInputs()
{
    while (InputCount() > std::ssize(DeclaredInputs()) && !Inputs().back()->IsLinked())
        Drop(TakeInput(InputCount() - 1));
}

void CInstCodeEdit::DropSurplusOutputs()
{
    while (OutputCount() > std::ssize(DeclaredOutputs()) + 1 && !Outputs().back()->IsLinked())
        Drop(TakeOutput(OutputCount() - 1));
}

void CInstCodeEdit::OnInputLinksChanged(int in)
{
    GrowTo(in + 1, 0);
    DropSurplusInputs();
}

void CInstCodeEdit::OnOutputLinksChanged(int out)
{
    GrowTo(0, out + 1);
    DropSurplusOutputs();
}

void CInstCodeEdit::NameConnectors()
{
    for (const auto& input : Inputs()) {
        input->SetName(GetInputVariable(input->GetIndex()));
        input->SetType(DeclaredType(*input));
    }
    for (const auto& output : Outputs()) {
        output->SetName(GetOutputVariable(output->GetIndex()));
        output->SetType(DeclaredType(*output));
    }
}

// Stream types

void CInstCodeEdit::L2R_ReLinkAll(int id, int in)
{
    if (const CInstInput* input = GetInput(in); input && IsStream(input->GetType()) && !IsOpenStream(input->GetType()))
        In(in).SetInOutType(NewTriggerId(), input->GetType());
    CInst::L2R_ReLinkAll(id, in);
}

void CInstCodeEdit::R2L_SetInOutType(int id, ConnectorType type, int out)
{
    if (out < OutputCount() && IsOpenStream(DeclaredType(Out(out))))
        CInst::R2L_SetInOutType(id, type, out);
}

// The body

Rect CInstCodeEdit::GetRect(float zoom) const
{
    return ToPixels({-1, -1, m_editSize.width + kMargins.width, m_editSize.height + kMargins.height}, zoom);
}

void CInstCodeEdit::SetWidth(Size size)
{
    m_editSize = {std::max(size.width - kMargins.width, 1), size.height - kMargins.height};
    ArrangeConnectors();
}

void CInstCodeEdit::ArrangeConnectors()
{
    m_editSize.height = std::max(m_editSize.height, 2 * std::max(InputCount() + 1, OutputCount()));
    for (int in = 0; in < InputCount(); ++in)
        In(in).SetPinOffset({0, 2 * in + 3});
    for (int out = 0; out < OutputCount(); ++out)
        Out(out).SetPinOffset({m_editSize.width + 2, 2 * out + 1});
}
