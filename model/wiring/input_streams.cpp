// An input's part in a stream compile. With one link it only passes the calls on, and its owner's code reads the
// source's own slot. With several it takes a slot for itself and emits the code that adds them into it.

#include "asm/code_buffer.h"
#include "model/wiring/combining.h"
#include "model/wiring/data_layout.h"
#include "model/wiring/mix.h"
#include "model/wiring/stream_types.h"

namespace {

/// The second opcode byte of SSE instructions between xmm0 and [ebp + offset].
enum class MixStep : uint8_t { Load = 0x28, Add = 0x58, AddInts = 0xFE, Store = 0x29 };

void Emit(CodeBuffer& code, MixStep step, int offset)
{
    code.Append({0x0F, static_cast<uint8_t>(step), 0x85});
    code.AppendInt32(offset);
}

template <class OffsetOf>
void EmitSum(CodeBuffer& code, const CInstInput& input, OffsetOf offsetOf, int target)
{
    constexpr uint8_t kOtherOperands = 0x66; // makes addpd of addps, and lets paddd take an xmm register
    const bool doubles = IsDouble(input.GetType()), ints = input.GetType() == ConnectorType::PolyInt;
    const MixStep add = ints ? MixStep::AddInts : MixStep::Add;
    for (int part = 0; part < (doubles ? 2 : 1) * kVectorBytes; part += kVectorBytes) {
        for (CLink* link : input.Links()) {
            const bool first = link == input.Links().front();
            if ((doubles || ints) && !first)
                code.Append({kOtherOperands});
            Emit(code, first ? MixStep::Load : add, Over(*link, offsetOf) + part);
        }
        Emit(code, MixStep::Store, target + part);
    }
}

} // namespace

bool CInstInput::TakesStreams() const
{
    return IsCompiled(GetType()) || !IsSettled(GetType()) || GetOwner().HandsOnControls(GetIndex());
}

StreamMix* CInstInput::Mix()
{
    if (Links().size() < 2 || GetType() == ConnectorType::Frame) // frames don't add: the first link counts
        return nullptr;
    if (!m_streamMix)
        m_streamMix = std::make_unique<StreamMix>();
    return m_streamMix.get();
}

void CInstInput::AllocateOffsets(int id, DataLayout& layout)
{
    const auto step = layout.StepUpstream();
    if (!TakesStreams() || !layout.IsComplete())
        return;
    if (StreamMix* mix = Mix()) {
        if (!mix->allocation.Enter(id))
            return;
        mix->offset = IsDouble(GetType()) ? layout.Allocate(GetOwner(), 2 * kVectorBytes, DataLayout::Shape::Doubles)
                                          : layout.Allocate(GetOwner());
    }
    Each(Links(), [&](CLink& link) { link.Start().AllocateOffsets(id, layout); });
}

int CInstInput::GetOffset()
{
    if (!TakesStreams())
        return 0;
    if (const StreamMix* mix = Mix())
        return mix->offset;
    return First(Links(), [](CLink& link) { return link.Start().GetOffset(); });
}

void CInstInput::Compile(int id, int stage, CodeBuffer& code)
{
    StreamMix* mix = Mix();
    if (!TakesStreams() || (mix && !mix->stages[stage].Enter(id)))
        return;
    Each(Links(), [&](CLink& link) {
        if (!link.Start().IsControl())
            CallOwner<&CInst::R2L_Compile>(link.Start(), id, stage, code);
    });
    if (mix && stage == kStage1)
        EmitSum(
            code, *this, [](CLink& link) { return link.Start().GetOffset(); }, mix->offset);
}

void CInstInput::InitData(int id, CPolySection& section)
{
    StreamMix* mix = Mix();
    if (!TakesStreams() || (mix && !mix->gathering.Enter(id)))
        return;
    Each(Links(), [&](CLink& link) {
        if (!link.Start().IsControl())
            CallOwner<&CInst::R2L_InitData>(link.Start(), id, section);
    });
}

void CInstInput::InitSound(int id, CSoundProcess& process, int lane)
{
    StreamMix* mix = Mix();
    if (!TakesStreams() || (mix && !mix->lanes[lane].Enter(id)))
        return;
    Each(Links(), [&](CLink& link) {
        if (!link.Start().IsControl())
            CallOwner<&CInst::R2L_InitSound>(link.Start(), id, process, lane);
    });
}

void CInstInput::GetStreamCompileInsts(int id, InstList& found)
{
    if (!IsCompiled(GetType()))
        return;
    Each(Links(), [&](CLink& link) {
        CInstOutput& source = link.Start();
        if (link.AdmitCollection(id) && IsCompiled(source.GetType())) {
            CallOwner<&CInst::R2L_GetCompileInsts>(source, id, found);
            source.L2R_GetCompileInsts(id, found);
        }
    });
}

// The same for the elements of a bus

void CInstInput::BusAllocateOffsets(BusName bus, int id, DataLayout& layout)
{
    const auto step = layout.StepUpstream();
    StreamMix* mix = Mix();
    if (!layout.IsComplete() || (mix && !mix->allocation.Enter(id)))
        return;
    Each(Links(), [&](CLink& link) {
        layout.AddComponent(link.Start().GetOwner());
        CallOwner<&CInst::R2L_BusAllocateOffsets>(link.Start(), bus, id, layout);
    });
    if (!mix)
        return;

    StringArray names;
    BusGetNames(id, names);
    mix->busOffsets.clear();
    for (std::string& name : names)
        mix->busOffsets.emplace_back(std::move(name), layout.Allocate(GetOwner()));
}

int CInstInput::BusGetOffset(BusName bus)
{
    const StreamMix* mix = Mix();
    if (!mix)
        return First(Links(), [&](CLink& link) { return CallOwner<&CInst::R2L_BusGetOffset>(link.Start(), bus); });
    for (const auto& [name, offset] : mix->busOffsets)
        if (name == bus)
            return offset;
    return 0;
}

void CInstInput::BusCompile(BusName bus, int id, int stage, CodeBuffer& code)
{
    Each(Links(), [&](CLink& link) { CallOwner<&CInst::R2L_BusCompile>(link.Start(), bus, id, stage, code); });
    if (!Mix() || stage != kStage1)
        return;
    // An element that no source offers has offset 0, the zero that every unlinked input reads: nothing is stored there.
    const auto offsetOf = [&](CLink& link) { return CallOwner<&CInst::R2L_BusGetOffset>(link.Start(), bus); };
    if (const int target = BusGetOffset(bus))
        EmitSum(code, *this, offsetOf, target);
}

void CInstInput::BusInitSound(BusName bus, int id, CSoundProcess& process, int lane)
{
    if (StreamMix* mix = Mix(); mix && std::exchange(mix->lastBusStart, {id, lane, bus}) == std::tie(id, lane, bus))
        return;
    Each(Links(), [&](CLink& link) { CallOwner<&CInst::R2L_BusInitSound>(link.Start(), bus, id, process, lane); });
}

void CInstInput::R2L_BusGetCompileInsts(BusName bus, int id, InstList& found)
{
    Each(Links(), [&](CLink& link) {
        CInstOutput& source = link.Start();
        if (source.GetType() == ConnectorType::Bus) {
            CallOwner<&CInst::R2L_BusGetCompileInsts>(source, bus, id, found);
            source.L2R_BusGetCompileInsts(bus, id, found);
        }
    });
}
