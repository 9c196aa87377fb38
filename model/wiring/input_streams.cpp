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

void EmitSum(CodeBuffer& code, const CInstInput& input, int target)
{
    constexpr uint8_t kOtherOperands = 0x66; // makes addpd of addps, and lets paddd take an xmm register
    const bool doubles = IsDouble(input.GetType()), ints = input.GetType() == ConnectorType::PolyInt;
    const MixStep add = ints ? MixStep::AddInts : MixStep::Add;
    const auto offsetOf = [](CLink& link) { return link.Start().GetOffset(); };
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
    return IsCompiled(GetType()) || !IsSettled(GetType()) || GetType() == ConnectorType::Bus ||
           GetOwner().HandsOnControls(GetIndex());
}

StreamMix* CInstInput::Mix()
{
    // Frames don't add: the first link counts. A bus adds each of its channels by itself.
    if (Links().size() < 2 || GetType() == ConnectorType::Frame || GetType() == ConnectorType::Bus)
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
        EmitSum(code, *this, mix->offset);
}

void CInstInput::GetEnvelopes(int id, CPolySection& section)
{
    StreamMix* mix = Mix();
    if (!TakesStreams() || (mix && !mix->gathering.Enter(id)))
        return;
    Each(Links(), [&](CLink& link) {
        if (!link.Start().IsControl())
            CallOwner<&CInst::R2L_GetEnvelopes>(link.Start(), id, section);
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
