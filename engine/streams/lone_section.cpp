#include "engine/streams/lone_section.h"

#include "asm/running/entry_stub.h"
#include "engine/streams/stream_engine.h"
#include "model/inst.h"
#include "platform/messages.h"

#include <x86gprintrin.h>

namespace {

constexpr int kWarningSize = 90'000;

} // namespace

std::unique_ptr<CComp> CComp::CompileAll(CInstInput& input, const Warnings& warnings)
{
    CSynth& synth = input.GetOwner().GetSynth();
    if (synth.IsAtRest())
        return nullptr;
    DataLayout layout;
    input.AllocateOffsets(synth.NewTriggerId(), layout);
    const bool sharesComponents = StreamsOf(synth).PlaysAnyOf(layout.Components());

    std::unique_ptr<CComp> comp;
    try {
        if (layout.IsComplete())
            comp = std::make_unique<CComp>(input, std::move(layout), warnings);
        else
            ShowMessage("CComp::CompileAll> error: the streams need too much memory, or a chain of them is too long");
    } catch (const LowMemoryFull&) {
        TellThatLowMemoryIsFull();
    }
    if (sharesComponents)
        StreamsOf(synth).RestoreLayout();
    return comp && comp->m_code.CanRun() ? std::move(comp) : nullptr;
}

CComp::CComp(CInstInput& input, DataLayout layout, const Warnings& warnings)
    : m_input(input), m_layout(std::move(layout)), m_process(m_layout.Slots()), m_offset(input.GetOffset())
{
    const int id = input.GetOwner().NewTriggerId();
    m_code.Compile(StreamCode::Counting::FromStartOfSound,
                   [&](int stage, CodeBuffer& buffer) { input.Compile(id, stage, buffer); });
    if (m_code.CodeSize() > kWarningSize && warnings.sampleCode)
        ShowMessage(warnings.sampleCode);
    if (m_code.InitCodeSize() > kWarningSize && warnings.initCode)
        ShowMessage(warnings.initCode);

    for (int lane = 0; lane < kLaneCount; ++lane)
        for (CInst* starter : m_layout.Starters())
            starter->InitSound(id, m_process, lane);
    for (const auto& [owner, memory] : m_layout.Memories())
        memory->Empty();
    m_process.Block().SetAllLanes(kLaneMaskOffset, kAllOnes);
    m_layout.FeedControlsTo(*this);
    if (m_code.CanRun())
        StreamsOf(input.GetOwner().GetSynth()).ReportEndless(m_code.RunInitCode(m_process.Block(), 0));
}

CComp::~CComp()
{
    StreamsOf(m_input.GetOwner().GetSynth()).ReportRemoved(m_process);
}

float CComp::RunSample()
{
    // A component with memory of its own, such as a delay line, has only one for both threads. The
    // sound waits for one sample at the most.
    CSynth& synth = m_input.GetOwner().GetSynth();
    const std::scoped_lock lock(synth.EngineLock());
    const uint64_t start = __rdtsc();
    const LoopNumber endless =
        m_code.Enter([&] { return RunCode(m_code.SampleFunction(), m_process.Block().Address(), m_counter++); });
    m_cycles = __rdtsc() - start;
    StreamsOf(synth).ReportEndless(endless);
    return m_process.Block().Get<float>(m_offset, 0);
}
