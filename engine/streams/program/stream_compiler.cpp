#include "engine/streams/program/stream_compiler.h"

#include "engine/streams/poly/poly_source.h"
#include "engine/streams/poly/voice_loop.h"
#include "engine/streams/stream_component.h"
#include "engine/streams/stream_engine.h"
#include "platform/messages.h"

#include <algorithm>

StreamCompiler::StreamCompiler(StreamEngine& engine) : m_engine(engine), m_synth(engine.GetSynth())
{
    for (CInstPolyToMono* polyToMono : m_engine.PolyToMonos().Members())
        m_sections[polyToMono] = {polyToMono->SurveySection()};
    DataLayout monoAlone;
    LayOutMono(m_synth.NewTriggerId(), monoAlone);
    LayOut();
    PlanSections();

    const std::set members(monoAlone.Components().begin(), monoAlone.Components().end());
    std::ranges::copy_if(m_layout.Slots(), std::back_inserter(m_monoSlots),
                         [&](const DataLayout::Slot& slot) { return members.contains(slot.owner); });
    std::ranges::copy(monoAlone.Starters(), std::back_inserter(m_monoStarters));
}

bool StreamCompiler::KeepsDataOf(const StreamProgram& program) const
{
    return m_layout.IsComplete() && std::ranges::equal(m_layout.Slots(), program.m_layout.Slots()) &&
           std::ranges::equal(m_layout.Components(), program.m_layout.Components()) &&
           m_monoSlots == program.m_monoSlots &&
           std::ranges::equal(m_plans, program.m_polyParts, {}, {}, &StreamProgram::PolyPart::plan);
}

std::unique_ptr<StreamProgram> StreamCompiler::Compile(const StreamProgram* before)
{
    if (!m_layout.IsComplete()) {
        ShowMessage("CSynth::Compile> error: the streams need too much memory, or a chain of them is too long");
        return nullptr;
    }
    auto program = std::make_unique<StreamProgram>(std::move(m_layout));
    program->m_monoSlots = std::move(m_monoSlots);
    for (PolyPlan& plan : m_plans) {
        auto bank = std::make_unique<VoiceBank>(m_engine, plan.slots, plan.source->GetVoiceOffsets(m_allocationId));
        plan.source->SetBank(*bank);
        program->m_polyParts.push_back({std::move(plan), std::move(bank)});
    }

    std::optional<ProgramCode> code = WriteCode(*program, CompileOccasion::Compile);
    if (!code)
        return nullptr;
    for (size_t i = 0; i < code->sections.size(); ++i)
        program->m_polyParts[i].bank->SetInitialValues(code->sections[i].Variables());
    program->SwapCode(*code);

    const int start = m_synth.NewTriggerId();
    for (int lane = 0; lane < kLaneCount; ++lane)
        for (CInst* starter : m_monoStarters)
            starter->InitSound(start, program->m_process, lane);
    program->ReadControls();
    program->PrepareToFollow(before);
    return program;
}

std::vector<CInstInput*> StreamCompiler::Channels() const
{
    std::vector<CInstInput*> channels;
    for (const SoundOutput* sink : m_engine.Sinks())
        for (const auto& input : sink->GetOwner().Inputs())
            if (channels.size() < StreamProgram::kMaxChannels)
                channels.push_back(input.get());
    return channels;
}

// The data

void StreamCompiler::LayOut()
{
    const int id = m_allocationId = m_synth.NewTriggerId();
    for (CInstPolyToMono* polyToMono : m_engine.PolyToMonos().Members()) {
        polyToMono->In(0).AllocateOffsets(id, m_layout);
        m_sections[polyToMono].end = m_layout.Size();
    }
    LayOutMono(id, m_layout);
}

void StreamCompiler::LayOutMono(int id, DataLayout& layout) const
{
    layout.BeginMono();
    for (CInstInput* channel : Channels())
        channel->AllocateOffsets(id, layout);
    for (CInstDynBase2* probe : m_engine.Probes().Members())
        probe->R2L_AllocateOffsets(id, layout, 0);
}

/// The source upstream plays a section. Where there is none, any that is linked to it may.
void StreamCompiler::FindSourcesAside()
{
    const auto lacksSource = [](const auto& section) { return !section.second.source; };
    for (CInstPolySource* source : m_engine.PolySources().Members())
        if (std::ranges::any_of(m_sections, lacksSource))
            for (const CInst* found : source->CollectConsumers(m_synth.NewTriggerId()))
                if (const auto section = m_sections.find(found); section != m_sections.end() && lacksSource(*section))
                    section->second.source = source;
}

void StreamCompiler::PlanSections()
{
    FindSourcesAside();
    for (CInstPolySource* source : m_engine.PolySources().Members()) {
        PolyPlan plan{source};
        std::ranges::copy_if(m_engine.PolyToMonos().Members(), std::back_inserter(plan.consumers),
                             [&](const CInstPolyToMono* polyToMono) {
                                 return polyToMono->IsPlacedBy(m_allocationId) &&
                                        m_sections.at(polyToMono).source == source;
                             });
        if (plan.consumers.empty())
            continue;
        const auto inAnySection = [&](const CInst* component, int offset) {
            return std::ranges::any_of(plan.consumers, [&](const CInst* consumer) {
                const Section& section = m_sections.at(consumer);
                return offset < section.end && section.members.contains(component);
            });
        };
        std::ranges::copy_if(m_layout.Slots(), std::back_inserter(plan.slots),
                             [&](const DataLayout::Slot& slot) { return inAnySection(slot.owner, slot.offset); });
        std::ranges::copy_if(m_layout.Starters(), std::back_inserter(plan.starters),
                             [&](const CInst* starter) { return inAnySection(starter, 0); });
        MarkInitialised(plan);
        m_plans.push_back(std::move(plan));
    }
}

/// Gives code that has to be initialised another number while it is heard. So when a selector brings it in, its data
/// starts anew, as after another text, and all other data goes on from where it was.
void StreamCompiler::MarkInitialised(PolyPlan& plan) const
{
    CPolySection heard;
    const int gather = m_synth.NewTriggerId();
    for (CInstPolyToMono* consumer : plan.consumers)
        consumer->In(0).GetEnvelopes(gather, heard);
    const std::set<const CInst*> initialised(heard.Initialised().begin(), heard.Initialised().end());
    for (DataLayout::Slot& slot : plan.slots)
        if (initialised.contains(slot.owner))
            slot.code = ~slot.code;
}

// The code

std::optional<ProgramCode> StreamCompiler::WriteCode(const StreamProgram& program, CompileOccasion occasion)
{
    const int monoPass = m_synth.NewTriggerId();
    std::vector<Loops> loopsOfBanks;
    for (const auto& [plan, bank] : program.m_polyParts) {
        Loops& loops = loopsOfBanks.emplace_back();
        for (CInstPolyToMono* consumer : plan.consumers) {
            loops.emplace_back(new VoiceLoop{consumer, monoPass, program.m_process.Block().Address(), bank->Table()});
            consumer->SetLoop(loops.back());
        }
    }

    ProgramCode code{.mono = WriteMonoCode(monoPass, occasion)};
    for (CInstInput* channel : Channels()) // a Template input is one that the device has no channel for
        code.channelOffsets.push_back(channel->GetType() == ConnectorType::Template ? kUnlinkedOffset
                                                                                    : channel->GetOffset());
    bool canRun = code.mono->CanRun();
    for (size_t i = 0; i < loopsOfBanks.size(); ++i) {
        Loops& loops = loopsOfBanks[i];
        code.sections.push_back(WriteSection(program.m_polyParts[i].plan, loops));
        canRun &= std::ranges::all_of(loops, [](const auto& loop) { return loop->section.CanRun(); });
    }
    return canRun ? std::optional(std::move(code)) : std::nullopt;
}

std::unique_ptr<StreamCode> StreamCompiler::WriteMonoCode(int id, CompileOccasion occasion)
{
    auto code = std::make_unique<StreamCode>();
    code->Compile(StreamCode::Counting::FromStartOfSound, [&](int stage, CodeBuffer& buffer) {
        for (CInstInput* channel : Channels())
            channel->Compile(id, stage, buffer);
        for (CInstDynBase2* probe : m_engine.Probes().Members())
            probe->R2L_Compile(id, stage, buffer, 0);
    });
    const std::vector<SoundOutput*> sinks = m_engine.Sinks();
    WarnIfTooLong(sinks.empty() ? nullptr : sinks.front(), *code, occasion);
    return code;
}

CPolySection StreamCompiler::WriteSection(const PolyPlan& plan, Loops& loops)
{
    // What two consumers share, as left and right do, is compiled into the one that runs first, and the other reads it.
    // One that runs only the first process can't do that for another.
    std::ranges::stable_sort(loops, {}, [](const auto& loop) {
        return std::tuple(!loop->position, loop->component->IsFirstChannelOnly(), loop->position);
    });

    CPolySection section;
    const int compile = m_synth.NewTriggerId(), gather = m_synth.NewTriggerId();
    for (const auto& loop : loops) {
        loop->component->vCompile(compile, loop->section);
        section.AddLoop(loop);
        if (loop->position)
            loop->component->In(0).GetEnvelopes(gather, section);
    }
    for (CInst* starter : plan.starters)
        starter->InitData(section);
    return section;
}
