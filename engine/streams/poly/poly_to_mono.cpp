#include "engine/streams/poly/poly_to_mono.h"

#include "asm/engine_dialect.h"
#include "engine/streams/poly/poly_source.h"
#include "engine/streams/poly/voice_loop.h"
#include "engine/streams/stream_engine.h"
#include "platform/messages.h"
#include "platform/text/text.h"

#include <algorithm>

namespace {

constexpr int kListingOutput = 1;

} // namespace

void CInstPolyToMono::Register()
{
    StreamsOf(GetSynth()).PolyToMonos().Add(*this);
}

void CInstPolyToMono::Unregister()
{
    StreamsOf(GetSynth()).PolyToMonos().Remove(*this);
}

std::string CInstPolyToMono::GetHelp() const
{
    return m_lacksVoices && In(0).IsLinked() ? "Silent, because no Voices to Poly leads here." : CInst::GetHelp();
}

// Its part in the mono code

void CInstPolyToMono::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (m_allocation.Enter(id))
        m_monoOffset = layout.Allocate(*this);
}

void CInstPolyToMono::R2L_Compile(int id, int, CodeBuffer& code, int)
{
    const auto loop = m_loop.lock();
    m_lacksVoices = !loop || loop->monoPass != id;
    if (m_lacksVoices) // their last sum may still stand here
        AssembleCopy(kUnlinkedOffset, m_monoOffset, code);
    else if (!loop->position)
        loop->Compile(In(0).GetOffset(), m_monoOffset, code);
}

// Its section

CInstPolyToMono::Survey CInstPolyToMono::SurveySection()
{
    DataLayout alone;
    In(0).AllocateOffsets(NewTriggerId(), alone);
    m_sectionDataSize = alone.Size();
    Survey survey{{alone.Components().begin(), alone.Components().end()}};

    std::vector<CInstPolySource*> sources = StreamsOf(GetSynth()).PolySources().Members();
    std::erase_if(sources, [&](const CInst* source) { return !survey.members.contains(source); });
    // The first by the links, which a file keeps, unlike the order in which components have joined the engine.
    std::ranges::sort(sources, {}, [&](const CInst* source) { return std::ranges::find(alone.Components(), source); });
    survey.source = sources.empty() ? nullptr : sources.front();
    if (!std::exchange(m_hasSecondSource, sources.size() > 1) && m_hasSecondSource)
        ShowMessage("Two sources of voices feed one Poly to Mono, and only the first is heard. Give each its own.");
    return survey;
}

void CInstPolyToMono::vCompile(int id, StreamCode& code)
{
    code.Compile(StreamCode::Counting::FromStartOfVoice,
                 [&](int stage, CodeBuffer& buffer) { In(0).Compile(id, stage, buffer); });
    if (code.CodeSize() > StreamCode::kWarningSize)
        ShowMessage("CInstPolyToMono::vCompile> error: code exceeded");
    if (code.InitCodeSize() > StreamCode::kWarningSize)
        ShowMessage("CInstPolyToMono::vCompile> error: init code exceeded");
}

void CInstPolyToMono::L2R_GetCompileInsts(int id, InstList& found, int)
{
    if (m_collection.Enter(id))
        found.push_back(this);
}

void CInstPolyToMono::L2R_ReLink(int id, int)
{
    StreamsOf(GetSynth()).ReLink(id, StreamEngine::Rerouted::PolySection);
}

void CInstPolyToMono::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        In(0).SetInOutType(NewTriggerId(), ConnectorType::Poly);
}

// The listing

void CInstPolyToMono::AnnounceListing()
{
    if (kListingOutput < OutputCount())
        Out(kListingOutput).SendTrigger(NewTriggerId());
}

std::string CInstPolyToMono::R2L_GetString(int, CInstReference*, int)
{
    const std::shared_ptr<const VoiceLoop> loop = m_loop.lock();
    return Format("Data Size=%d\r\n", m_sectionDataSize) +
           (loop ? loop->section.Listing() : StreamCode::ListingOf({}, {}));
}
