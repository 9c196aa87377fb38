#include "engine/host/bounce_clock.h"

void BounceClock::Start()
{
    m_time.emplace();
    m_frames = m_nextTick = 0;
}

void BounceClock::Stop()
{
    m_time.reset();
    m_nextTick = 0; // it is due to start again with the next block
}

void BounceClock::RunPendingWork(int sampleRate)
{
    m_requestsSeen = CountUiRequests(); // before, since one turn may leave work for the next
    RunPendingUiWork();
    m_nextTick = m_time->NextTick(sampleRate);
}
