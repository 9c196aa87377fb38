#include "app/plugin/audio_server.h"

#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr auto kPulse = 1s;
/// A busy host may take its time between two blocks of a bounce.
constexpr int kPulsesToRest = 5;

} // namespace

void AudioServer::Start()
{
    m_thread =
        std::jthread(std::bind_front(&AudioServer::Run, this), m_shared.identity.inputs, m_shared.identity.outputs);
}

AudioServer::~AudioServer()
{
    m_thread.request_stop();
    m_shared.block.asked.Set(m_shared.block.done.Get() + 1); // wakes it
}

void AudioServer::Run(std::stop_token stop, int inputCount, int outputCount)
{
    channel::Block& block = m_shared.block;
    const std::vector<const float*> inputs(block.inputs, block.inputs + inputCount);
    const std::vector<float*> outputs(block.outputs, block.outputs + outputCount);
    Scheduling scheduling;
    int pulsesAlone = 0, pulsesIdle = 0;
    block.player = ThisThread();

    while (true) {
        const uint32_t number = block.done.Get() + 1;
        const bool isAsked = block.asked.WaitFor(number, Clock::now() + kPulse);
        if (stop.stop_requested())
            return;
        if (!isAsked) {
            // The user-interface thread should have seen that the stub has gone, but it may be stuck.
            if (channel::IsClosed(channel::kSocket) && ++pulsesAlone > 2)
                std::_Exit(EXIT_FAILURE);
            if (++pulsesIdle == kPulsesToRest)
                m_player.Rest();
            continue;
        }
        pulsesIdle = 0;

        if (std::exchange(scheduling, block.scheduling) != block.scheduling)
            scheduling.JustBelow().ApplyTo(ThisThread());
        m_player.Process({inputs, outputs, block.frames, block.transport, block.midiIn, block.midiOut,
                          !m_shared.fromHost.IsEmpty(), block.patience});
        if (scheduling.IsRealTime())
            UseAnyProcessor(ThisThread());
        block.done.Set(number);
    }
}
