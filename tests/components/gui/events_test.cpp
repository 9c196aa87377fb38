#include "engine/devices/midi/pc_keyboard.h"
#include "platform/threads/timer.h"
#include "platform/window/input.h"
#include "support/screen/panels.h"
#include "support/undo_point.h"

using namespace std::chrono_literals;

namespace {

class EventsTest : public PanelTest {
protected:
    int CountDuring(Probe& probe, std::chrono::milliseconds span)
    {
        probe.triggers = 0;
        time.Advance(span);
        return probe.triggers;
    }

    SimulatedTime time;
};

} // namespace

TEST_F(EventsTest, ATimerFollowsItsDurationFromStartToStop)
{
    const Ingredient timer = root.Add(Kind::Timer);
    const Ingredient duration = Number(root, 0), start = Number(root, 0), stop = Number(root, 0);
    duration >> timer["Dur"];
    start >> timer["Start"];
    stop >> timer["Stop"];
    Probe& ticks = Listen(timer);

    const struct {
        Ingredient input;
        float value;
        int ticksInASecond;
    } steps[] = {{start, 0, 0},     {duration, 100, 0}, {start, 0, 10}, {start, 0, 10},   {duration, 250, 4},
                 {duration, -5, 0}, {duration, 1, 100}, {stop, 0, 0},   {duration, 50, 0}};
    for (const auto& step : steps) {
        Set(step.input, step.value);
        EXPECT_EQ(CountDuring(ticks, 1s), step.ticksInASecond) << "step " << &step - steps;
    }
}

TEST_F(EventsTest, ATickerTicksWhileItsModuleIsInTheSchematic)
{
    const Recipe module = root.Module();
    Probe& ticks = Listen(module.Add(Kind::Ticker100));
    EXPECT_EQ(CountDuring(ticks, 1s), 100);
    const UndoPoint ticking(synth);
    root->Contents().RemoveInst(*module);
    EXPECT_EQ(CountDuring(ticks, 1s), 0);
    ticking.Return();
    EXPECT_EQ(CountDuring(ticks, 1s), 100);
}

TEST_F(EventsTest, EachAfterLoadFiresOnce)
{
    Probe &first = Listen(root.Add(Kind::AfterLoad)), &second = Listen(root.Module().Add(Kind::AfterLoad));
    root->Contents().DeleteInst(*root.Add(Kind::AfterLoad));
    synth.FireAfterLoad();
    EXPECT_EQ(first.triggers, 1);
    EXPECT_EQ(second.triggers, 1);
}

TEST_F(EventsTest, KeysAreHeardWhileEnabled)
{
    const Ingredient enable = Number(root, 0);
    const Ingredient down = enable >> root.Add(Kind::KeyDown), up = enable >> root.Add(Kind::KeyUp);
    Probe &presses = Listen(down), &releases = Listen(up);
    const auto type = [&keyboard = synth.Service<PcKeyboard>()] {
        keyboard.OnPcKeyDown({.virtualKey = 'A', .scanCode = 30});
        keyboard.OnPcKeyDown({.virtualKey = 'A', .scanCode = 30, .wasDown = true});
        keyboard.OnPcKeyUp({.virtualKey = 'A', .scanCode = 30, .wasDown = true, .isDown = false});
    };
    type();
    Set(enable, 1);
    type();
    EXPECT_EQ(presses.triggers, 2);
    EXPECT_EQ(releases.triggers, 1);
    EXPECT_EQ(FloatOf(down, 0), 'A');
    EXPECT_EQ(FloatOf(up, 2), 0xC01E);
}
