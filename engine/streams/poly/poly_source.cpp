#include "engine/streams/poly/poly_source.h"

#include "asm/engine_dialect.h"
#include "asm/units/stage.h"
#include "catalogue/kinds.h"
#include "engine/streams/stream_engine.h"
#include "model/wiring/wire.h"
#include "platform/messages.h"
#include "platform/text/text.h"

void CInstPolySource::Register()
{
    StreamsOf(GetSynth()).PolySources().Add(*this);
}

void CInstPolySource::Unregister()
{
    StreamEngine& engine = StreamsOf(GetSynth());
    engine.PolySources().Remove(*this);
    if (VoiceBank* bank = GetBank())
        engine.ReportEnded(bank->FreeLanes(VoiceBank::Which::All));
}

std::vector<VoiceLane> CInstPolySource::UsedLanes() const
{
    return m_bank ? m_bank->UsedLanes() : std::vector<VoiceLane>();
}

std::vector<VoiceLane> CInstPolySource::HeldLanes() const
{
    std::vector<VoiceLane> lanes = UsedLanes();
    std::erase_if(lanes, [](VoiceLane used) { return !used.process->IsGateOn(used.lane); });
    return lanes;
}

void CInstPolySource::ReleaseHeldLanes()
{
    for (const VoiceLane held : HeldLanes())
        m_bank->ReleaseVoice(held);
}

void CInstPolySource::ReleaseLostVoices()
{
    Wire wire;
    wire.goesAllTheWay = true;
    wire.AddSourcesOf(In(0));
    for (size_t i = 0; i < wire.sources.size(); ++i) // a Filter Layer passes voices on
        for (const auto& input : wire.sources[i]->GetOwner().Inputs())
            if (input->GetType() == ConnectorType::Voices)
                wire.AddSourcesOf(*input);
    for (const VoiceLane held : HeldLanes()) {
        const CInst* allocator = held.GetVoice().source.Get();
        const auto isItsOwn = [&](const CInstOutput* source) { return &source->GetOwner() == allocator; };
        if (allocator && std::ranges::none_of(wire.sources, isItsOwn))
            m_bank->ReleaseVoice(held);
    }
}

// The compile

InstList CInstPolySource::CollectConsumers(int id)
{
    InstList found;
    for (const auto& output : Outputs())
        output->L2R_GetCompileInsts(id, found);
    return found;
}

void CInstPolySource::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (!m_allocation.Enter(id))
        return;
    m_outOffsets.resize(OutputCount());
    for (int& offset : m_outOffsets)
        offset = layout.Allocate(*this);
}

VoiceOffsets CInstPolySource::GetVoiceOffsets(int allocationId) const
{
    if (!m_allocation.HasSeen(allocationId))
        return {};
    const auto offset = [this](Output out) { return out < OutputCount() ? m_outOffsets[out] : CVar::kUnplaced; };
    return {offset(kFrequency), offset(kPitch), offset(kVelocity), offset(kVoiceTag), offset(kPan)};
}

int CInstPolySource::R2L_GetOffset(int out)
{
    if (out == kTriggerCounter)
        return kTriggerCounterOffset;
    if (out < std::ssize(m_outOffsets))
        return m_outOffsets[out];
    ShowMessage(
        Format("CInstMidiToPoly::R2L_GetOffset> m_outOffsets.GetSize()=%zu outIndex=%d", m_outOffsets.size(), out));
    return kUnlinkedOffset;
}

void CInstPolySource::R2L_Compile(int id, int stage, CodeBuffer& code, int out)
{
    if (out == kGate && stage == kStage1 && m_gateCopy.Enter(id))
        AssembleCopy(kGateOffset, m_outOffsets[kGate], code);
}

// The listing

std::string CInstPolySource::R2L_GetString(int, CInstReference*, int)
{
    if (!m_bank || m_bank->Processes().empty())
        return "No Sound Processes";

    std::string text = Format("Sound Processes = %zu\n", m_bank->Processes().size());
    if (CInst* source = m_bank->Processes().front()->GetVoice(0).source.Get();
        source && source->GetKind() == Kind::HostVoices)
        text += source->R2L_GetString(NewTriggerId(), nullptr, 0);
    int number = 0;
    for (const auto& process : m_bank->Processes()) {
        int notes = 0;
        std::string lanes;
        for (int lane = 0; lane < kLaneCount; ++lane) {
            notes += !process->IsFree(lane);
            lanes += DescribeLane(*process, lane);
        }
        text += Format("\n***** Process %d : Notes = %d ****\n\n", ++number, notes) + lanes;
    }
    return text;
}

std::string CInstPolySource::DescribeLane(const CSoundProcess& process, int lane) const
{
    const VoiceEvent& voice = process.GetVoice(lane);
    const std::string tag = kVoiceTag < OutputCount() ? Format("tag=%f ", static_cast<double>(voice.layer)) : "";
    return Format("Channel %d midi=%d note=%s %schannel=%s releases=%d\n", lane + 1, voice.note,
                  process.IsGateOn(lane) ? "On" : "Off", tag.c_str(), process.IsFree(lane) ? "Free" : "Used",
                  process.CountHoldingEnvelopes(lane));
}
