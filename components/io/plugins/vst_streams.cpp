#include "components/io/plugins/vst_streams.h"

#include "components/io/plugins/vst_plugin.h"
#include "engine/host/host_player.h"
#include "model/host.h"
#include "platform/text/text.h"

#include <algorithm>

VstStreams::VstStreams(CVSTPlugin& plugin)
    : m_plugin(plugin), m_inputs(plugin.InputCount()), m_outputs(plugin.OutputCount()),
      m_inputSlices(m_inputs.size() + 1), m_outputSlices(m_outputs.size() + 1) // never a null pointer
{
}

std::string VstStreams::GlueText(int firstInput, int firstOutput) const
{
    std::string text =
        Format("mov eax,%d; mov eax,[eax]; and eax,%d; shl eax,2;", AddressOf(m_ringIndex), kRingSize - 1);
    for (int in = 0; in < std::ssize(m_inputs); ++in)
        text += Format("push eax; add eax,%d; fld in%d[0]; fstp [eax]; pop eax;", AddressOf(m_inputs.Ptr() + in),
                       firstInput + in);
    for (int out = 0; out < std::ssize(m_outputs); ++out)
        text += Format("push eax; add eax,%d; fld [eax]; fstp out%d[0]; pop eax;", AddressOf(m_outputs.Ptr() + out),
                       firstOutput + out);
    return text + Format("mov eax,%d; inc [eax];", AddressOf(m_ringIndex));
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

// ---- The audio thread -----------------------------------------------------------------------------------------------

void VstStreams::ProcessBuffer(int frames) noexcept
{
    FlushMidiEvents();
    if (m_outputs.empty())
        return;
    const int delay = m_delay = std::max(m_delay.load(), frames);
    for (int done = 0; done < frames;) {
        const int from = (*m_ringIndex + done - delay) % kRingSize, to = (*m_ringIndex + done) % kRingSize;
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
