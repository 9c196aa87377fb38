#include "stepper.h"

#include "../kit/formula.h"
#include "../kit/remark.h"

namespace {

using Type = ConnectorType;

constexpr int kMillisecondsOfATick = 10;
constexpr int kVelocity = 110;

Recipe AddClock(const Recipe& parent, Point at)
{
    const Recipe clock = parent.Module(at, "Clock");
    Remark(clock, "Lets every nth tick through. It takes a new n only with a step, so that the beat goes on while the "
                  "knob is turned.");
    const auto ticks = clock.Input(Type::Float, {}, "Step"), running = clock.Input(Type::Boolean, {}, "Run");

    const auto divider = clock.Add(Kind::Ticker100) >> clock.Add(Kind::TriggerDiv);
    Formula::Apply(Kind::IntSampleAndHold, {ticks, divider}) >> divider[1];
    Formula::Apply(Kind::TriggerSwitch, {divider, running}) >> clock.Output(Type::Trigger);
    return clock;
}

Recipe AddDirection(const Recipe& parent, Point at)
{
    const Recipe direction = parent.Module(at, "Direction");
    Remark(direction, "The way to go: 1 forwards, -1 backwards. It is chosen at the first step and at the last, which "
                      "turns back when bouncing.");
    const auto bounce = direction.Input(Type::Boolean, {}, "Bounce");
    const auto position = direction.Input(Type::Int, {}, "At"), count = direction.Input(Type::Int, {}, "Steps");

    const Formula isLast = Formula::Apply(Kind::FloatEquals, {position, Formula(count) - 1});
    const Formula isFirst = Formula::Apply(Kind::IntEquals, {position, 0});

    // At a step only: while a tune is read, its last step passes by.
    const Formula atEnd = Formula::Apply(Kind::TriggerSwitch, {position, isFirst + isLast});
    const Formula goesBack = Formula::Apply(Kind::IntSampleAndHold, {isLast * bounce, atEnd});
    (1 - 2 * goesBack) >> direction.Output(Type::Int);
    return direction;
}

} // namespace

Recipe AddStepper(const Recipe& parent, Point at)
{
    const Recipe stepper = parent.Module(at, "Stepper");
    Remark(stepper, "At each beat of the clock the direction is added to the position, which wraps round.");
    const auto count = stepper.Input(Type::FloatArray, {3, 11}, "Notes"); // as a number, an array is its size
    const Recipe clock = AddClock(stepper, {50, 20}), direction = AddDirection(stepper, {30, 28});
    stepper.Input(Type::Float, {3, 21}, "Step") >> clock["Step"];
    stepper.Input(Type::Boolean, {3, 27}, "Play") >> clock["Run"];
    stepper.Input(Type::Boolean, {3, 33}, "Bounce") >> direction["Bounce"];
    count >> direction["Steps"];

    // Links into one input add up. The count among them keeps the sum above 0.
    const auto next = stepper.Add(Kind::IntModulus, {64, 10}, "Next");
    const auto position = next >> stepper.Add(Kind::IntSampleAndHold, {76, 20});
    for (const Ingredient term : {position, Ingredient(direction), count})
        term >> next[0];
    count >> next[1];
    clock >> position[1];
    position >> direction["At"];
    position >> stepper.Output(Type::Int, {90, 20}, "Position");
    position.Record(-1); // the first beat plays the first step
    return stepper;
}

Recipe AddPlayer(const Recipe& parent, Point at)
{
    const Recipe player = parent.Module(at, "Player");
    Remark(player, "Looks the note up and plays it, unless it is 0.");
    const auto note = player.Input(Type::FloatArray, {}, "Notes") >> player.Add(Kind::FloatArrayGetAt);
    const auto position = player.Input(Type::Int, {}, "Position");
    position >> note["Index"];
    position >> note["Get"];

    const auto event = player.Add(Kind::NoteEvent);
    note >> event["Note"];
    Formula(kVelocity) >> event["Vel"];
    const Formula step = player.Input(Type::Float, {}, "Step"), percent = player.Input(Type::Float, {}, "Length");
    (percent / 100 * step * kMillisecondsOfATick) >> event["Time"];
    Formula::Apply(Kind::TriggerSwitch, {note[1], note[0]}) >> event["Send"];
    event >> player.Output(Type::Midi, {}, "MIDI");
    return player;
}
