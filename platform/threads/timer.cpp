#include "platform/threads/timer.h"

#include "platform/threads/ui_thread.h"

#include <QTimer>

#include <algorithm>
#include <atomic>
#include <optional>
#include <vector>

using namespace std::chrono;

struct Timer::State {
    std::function<void()> tick;
    QTimer clock;
    bool running = false;
    nanoseconds due{}; ///< in simulated time

    /// In the order of starting, which is the order of ticks that fall due together.
    static inline std::vector<State*> allRunning;
    static inline std::optional<nanoseconds> simulatedNow;
    static inline std::atomic<bool> isSimulated = false;

    void Start(milliseconds period, bool once)
    {
        Stop();
        clock.setInterval(std::max(period, 1ms));
        clock.setSingleShot(once);
        running = true;
        allRunning.push_back(this);
        Wind();
    }

    void Stop()
    {
        clock.stop();
        if (std::exchange(running, false))
            std::erase(allRunning, this);
    }

    void Wind()
    {
        if (simulatedNow) {
            clock.stop();
            due = *simulatedNow + clock.intervalAsDuration();
        } else {
            clock.start();
        }
    }

    void Tick()
    {
        if (clock.isSingleShot())
            Stop();
        BackgroundListener::Run(tick);
    }

    static void Follow(std::optional<nanoseconds> simulated)
    {
        simulatedNow = simulated;
        isSimulated = simulated.has_value();
        for (State* timer : allRunning)
            timer->Wind();
    }
};

Timer::Timer(std::function<void()> tick) : m_state(std::make_unique<State>())
{
    m_state->tick = std::move(tick);
    m_state->clock.setTimerType(Qt::PreciseTimer);
    m_state->clock.callOnTimeout([state = m_state.get()] { state->Tick(); });
}

Timer::~Timer()
{
    Stop();
}

void Timer::Start(milliseconds period)
{
    m_state->Start(period, false);
}

void Timer::StartOnce(milliseconds delay)
{
    m_state->Start(delay, true);
}

void Timer::Stop()
{
    m_state->Stop();
}

bool Timer::IsRunning() const
{
    return m_state->running;
}

SimulatedTime::SimulatedTime()
{
    Timer::State::Follow(0ns);
}

SimulatedTime::~SimulatedTime()
{
    Timer::State::Follow(std::nullopt);
}

bool SimulatedTime::Rules()
{
    return Timer::State::isSimulated;
}

void SimulatedTime::AdvanceTo(int64_t frames, int sampleRate)
{
    Advance(nanoseconds(frames * std::nano::den / sampleRate) - *Timer::State::simulatedNow);
}

int64_t SimulatedTime::NextTick(int sampleRate) const
{
    nanoseconds next = nanoseconds::max() / 1'000'000;
    for (const Timer::State* timer : Timer::State::allRunning)
        next = std::min(next, timer->due);
    return next.count() * sampleRate / std::nano::den;
}

void SimulatedTime::Advance(nanoseconds span)
{
    using State = Timer::State;
    const nanoseconds end = *State::simulatedNow + span;
    while (!State::allRunning.empty()) {
        State* next = std::ranges::min(State::allRunning, {}, &State::due);
        if (next->due > end)
            break;
        State::simulatedNow = next->due;
        next->Wind();
        next->Tick();
    }
    State::simulatedNow = end;
}
