#include "components/io/plugins/vst_streams.h"

#include "components/io/plugins/vst_plugin.h"
#include "engine/host/host_player.h"
#include "engine/streams/stream_engine.h"
#include "model/host.h"
#include "platform/text/text.h"

#include <algorithm>

VstStreams::VstStreams(const StreamEngine& engine, CVSTPlugin& plugin)
    : m_engine(engine), m_plugin(plugin), m_inputs(plugin.InputCount()), m_outputs(plugin.OutputCount()),
      m_inputSlices(m_inputs.size() + 1), m_outputSlices(m_outputs.size() + 1) // never a null pointer
{
}

std::string VstStreams::GlueText(int firstInput, int firstOutput) const
{
    std::string text = InputRings::PlaceText();
    for (int in = 0; in < std::ssize(m_inputs); ++in)
        text += Format("push eax; add eax,%d; fld in%d[0]; fstp [eax]; pop eax;", AddressOf(m_inputs.Ptr() + in),
                       firstInput + in);
    for (int out = 0; out < std::ssize(m_outputs); ++out)
        text += Format("push eax; add eax,%d; fld [eax]; fstp out%d[0]; pop eax;", AddressOf(m_outputs.Ptr() + out),
                       firstOutput + out);
    return text;
}

void VstStreams::Restart(std::span<BufferTask* const> upstream)
{
    m_delay = IsPluginMode() ? HostPlayer::kGrid : 0;
    m_latency = 0;
    for (const BufferTask* task : upstream)
        if (const auto* other = dynamic_cast<const VstStreams*>(task))
            m_latency = std::max(m_latency, other->GetLatency());
    m_latency += m_delay + std::max(m_plugin.Effect().latency, 0);
}

/// Samples are numbered from 0 again, and what lies before that is from another moment.
void VstStreams::Empty()
{
    const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
    for (auto& ring : m_inputs)
        ring.fill(0);
}

// ---- The audio thread -----------------------------------------------------------------------------------------------

void VstStreams::ProcessBuffer(int frames) noexcept
{
    FlushMidiEvents();
    if (m_outputs.empty())
        return;
    const uint32_t number = m_engine.GetSampleCount();
    const int delay = m_delay = std::max(m_delay.load(), frames);
    for (int done = 0; done < frames;) {
        const int from = (number + done - delay) % kRingSize, to = (number + done) % kRingSize;
        const int count = std::min({frames - done, CVSTPlugin::kBlockSize, kRingSize - from, kRingSize - to});
        std::ranges::transform(m_inputs, m_inputSlices.begin(), [from](auto& ring) { return &ring[from]; });
        std::ranges::transform(m_outputs, m_outputSlices.begin(), [to](auto& ring) { return &ring[to]; });
        m_plugin.Process(m_inputSlices.data(), m_outputSlices.data(), count);
        done += count;
    }
}

void VstStreams::FlushMidiEvents() noexcept
{
    m_eventList.count = 0;
    m_midi.Drain([this](const VstMidiEvent& event) {
        const int place = m_eventList.count++;
        m_eventList.events[place] = &(m_events[place] = event).head;
    });
    if (m_eventList.count > 0)
        m_plugin.Dispatch(vst::Command::ProcessEvents, 0, 0, &m_eventList);
}
