#include "model/inst.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/file/record_context.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "model/wiring/midi_ways.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"
#include "platform/files/archive.h"

namespace {

template <class Side>
using Connectors = std::vector<std::unique_ptr<Side>>;

template <class Side>
Side& Append(Connectors<Side>& connectors, std::unique_ptr<Side> connector)
{
    connector->SetIndex(connectors.size());
    return *connectors.emplace_back(std::move(connector));
}

template <class Side>
std::unique_ptr<Side> Take(Connectors<Side>& connectors, size_t index)
{
    auto taken = std::move(connectors[index]);
    connectors.erase(connectors.begin() + index);
    for (; index < connectors.size(); ++index)
        connectors[index]->SetIndex(index);
    return taken;
}

template <class Side>
Side* At(const Connectors<Side>& connectors, size_t index)
{
    return index < connectors.size() ? connectors[index].get() : nullptr;
}

} // namespace

CInst::CInst(const Placement& placement)
    : m_synth(placement.synth), m_parent(placement.parent), m_symbol(placement.symbol), m_x(placement.at.x),
      m_y(placement.at.y)
{
    m_synth.QueueAfterLoad(*this);
    if (GetKind() == Kind::Module) // its ports give it its connectors
        return;
    for (const Pin& pin : m_symbol.GetOutputs())
        AddOutput(std::make_unique<CInstOutput>(*this, pin));
    for (const Pin& pin : m_symbol.GetInputs())
        AddInput(std::make_unique<CInstInput>(*this, pin));
}

CInst::~CInst() = default;

Kind CInst::GetKind() const
{
    return m_symbol.GetKind();
}

std::string CInst::GetName() const
{
    return std::string(m_symbol.GetDisplayName());
}

std::string CInst::GetHelp() const
{
    return std::string(m_symbol.GetHelp());
}

bool CInst::IsHighLevel() const
{
    using enum ConnectorType;
    constexpr Tag kLowTags[] = {Tag::Low,  Tag::Element, Tag::Maths,  Tag::Compare, Tag::Convert, Tag::Flow, Tag::Gui,
                                Tag::Code, Tag::Array,   Tag::Bitmap, Tag::System,  Tag::Wave,    Tag::Other};
    constexpr ConnectorType kLowTypes[] = {
        View,        Area,  Graph,      Mouse,    Colour,    Pen,     Font,       StringFormat, Bitmap,
        Pointer,     Frame, FloatArray, IntArray, Preset,    Mono4,   PointArray, Rule,         BitmapArray,
        StringArray, Mem,   MemArray,   MemMono,  MemStereo, PolyInt, MonoInt,    MonoBoolean,  Bus};

    return m_symbol.HasTag(Tag::High) ||
           (std::ranges::none_of(kLowTags, [&](Tag tag) { return m_symbol.HasTag(tag); }) &&
            std::ranges::none_of(kLowTypes, [&](ConnectorType type) { return HasConnectorType(type); }));
}

void CInst::SetPos(Point at)
{
    m_x = at.x;
    m_y = at.y;
}

// Connectors

CInstInput* CInst::GetInput(int index)
{
    return At(m_inputs, index);
}

CInstOutput* CInst::GetOutput(int index)
{
    return At(m_outputs, index);
}

CInstInput& CInst::AddInput(std::unique_ptr<CInstInput> input)
{
    return Append(m_inputs, std::move(input));
}

CInstOutput& CInst::AddOutput(std::unique_ptr<CInstOutput> output)
{
    return Append(m_outputs, std::move(output));
}

std::unique_ptr<CInstInput> CInst::TakeInput(int index)
{
    return Take(m_inputs, index);
}

std::unique_ptr<CInstOutput> CInst::TakeOutput(int index)
{
    return Take(m_outputs, index);
}

void CInst::Drop(std::shared_ptr<Connector> connector)
{
    connector->EndLinks();
    m_dropped.push_back(std::move(connector));
    if (!CLink::IsAnyCarrying())
        m_dropped.clear();
}

bool CInst::HasConnectorType(ConnectorType type) const
{
    if (GetKind() != Kind::Module)
        return m_symbol.HasConnectorType(type);
    const auto hasType = [&](const auto& connector) { return connector->GetType() == type; };
    return std::ranges::any_of(m_inputs, hasType) || std::ranges::any_of(m_outputs, hasType);
}

// Life

void CInst::EndLinks()
{
    for (int out = 0; out < OutputCount(); ++out)
        Out(out).EndLinks();
    for (int in = 0; in < InputCount(); ++in)
        In(in).EndLinks();
}

void CInst::SetLive(bool live)
{
    if (std::exchange(m_live, live) == live)
        return;
    if (!live && !m_synth.IsClosing())
        m_synth.Service<MidiWays>().ReleaseKeysOf(*this);
    if (live)
        Register();
    else
        Unregister();
}

void CInst::SaveBin(ArchiveWriter& archive)
{
    CountRecord(archive, false);
    archive.WriteU16(static_cast<uint16_t>(GetKind()));
    archive.WriteU8(m_x);
    archive.WriteU8(m_y);
    archive.WriteText(m_label);
    SaveExtra(archive);
}

void CInst::LoadBin(ArchiveReader& archive, int version)
{
    CountRecord(archive, false);
    m_x = archive.ReadU8();
    m_y = archive.ReadU8();
    m_label = archive.ReadText();
    LoadExtra(archive, version);
}

// How Stream connectors follow their links

ConnectorType CInst::DeclaredType(const CInstInput& input) const
{
    const auto pins = m_symbol.GetInputs();
    return input.GetIndex() < std::ssize(pins) ? pins[input.GetIndex()].type : ConnectorType::None;
}

ConnectorType CInst::DeclaredType(const CInstOutput& output) const
{
    const auto pins = m_symbol.GetOutputs();
    return output.GetIndex() < std::ssize(pins) ? pins[output.GetIndex()].type : ConnectorType::None;
}

void CInst::R2L_GetSources(Wire& wire, int out)
{
    if (out < OutputCount() && IsSettled(Out(out).GetType())) // one that is going may have left already
        wire.sources.push_back(&Out(out));
}

void CInst::L2R_GetConsumers(Wire& wire, int in)
{
    if (in < InputCount() && IsSettled(In(in).GetType()))
        wire.consumers.push_back(&In(in));
}

void CInst::R2L_SetInOutType(int id, ConnectorType type, int)
{
    if (!m_typeRequest.Enter(id))
        return;
    for (const auto& input : m_inputs) {
        if (IsOpenStream(DeclaredType(*input))) {
            input->SetType(AdaptStream(input->GetType(), type));
            input->SetInOutType(id, type);
        }
    }
    for (const auto& output : m_outputs)
        if (IsOpenStream(DeclaredType(*output)))
            output->SetType(AdaptStream(output->GetType(), type));
}

void CInst::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        for (int out = 0; out < OutputCount(); ++out)
            Out(out).ReLinkAll(id);
}

void CInst::L2R_RelinkInLinksChanged(int id, int)
{
    if (m_relinkPass.Enter(id))
        for (int out = 0; out < OutputCount(); ++out)
            Out(out).RelinkInLinksChanged(id);
}

void CInst::SetInputType(int in, ConnectorType type)
{
    if (CInstInput* input = At(m_inputs, in))
        input->SetType(type);
}

void CInst::SetOutputType(int out, ConnectorType type)
{
    if (CInstOutput* output = At(m_outputs, out))
        output->SetType(type);
}
