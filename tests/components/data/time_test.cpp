// Triggers in time, and triggers that go round.

#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"

#include "catalogue/symbol.h"
#include "model/messages/midi_message.h"
#include "model/wiring/link.h"
#include "platform/text/text.h"
#include "platform/threads/timer.h"
#include "support/harmless_kinds.h"
#include "support/time_limit.h"

namespace {

using namespace std::chrono_literals;

class Timing : public SchematicTest {
protected:
    Ingredient Log(const LinkEnd& output, std::string name = {})
    {
        const Recipe module(*output.owner->GetParent());
        Probe& probe = Probe::AddTo(*module, {output.Output().GetType()}, {});
        output >> Ingredient(probe);
        probe.onTrigger = [=, this, &probe](int id) { log += name + probe.In(0).GetString(id) + " "; };
        return Ingredient(probe);
    }

    std::string After(std::chrono::milliseconds span)
    {
        time.Advance(span);
        return std::exchange(log, {});
    }

    static void Fire(Ingredient inst, int in = 0) { inst->L2R_Trigger(inst->NewTriggerId(), in); }

    SimulatedTime time;
    std::string log;
};

/// A thread that counts, and sleeps for 100 ms after each number.
struct SlowCount {
    SlowCount(const Recipe& module, int count)
        : thread(module.Add(Kind::TriggerThread)), loop(module.Add(Kind::IntLoop)), sleep(module.Add(Kind::Sleep))
    {
        module.Add(Kind::Int).Holding(count) >> loop["N"];
        module.Add(Kind::Int).Holding(1) >> loop["NoLim"];
        module.Add(Kind::Int).Holding(100) >> sleep["time"];
        loop[1] >> sleep;
        module->Contents().AddLink(thread->Out(0), loop->In(2)); // unannounced, or it would start the loop
    }

    Ingredient thread, loop, sleep;
};

using TriggerThread = Timing;

} // namespace

TEST_F(Timing, TickersKeepTheirRates)
{
    Log(root.Add(Kind::Ticker25), "25");
    const auto ticker = root.Add(Kind::Ticker40);
    Log(ticker, "40");
    EXPECT_EQ(After(85ms), "40 25 40 40 25 ");
    root->Contents().RemoveInst(*ticker);
    EXPECT_EQ(After(40ms), "25 ");
}

TEST_F(Timing, ASlideStepsToItsTargetAndStops)
{
    const auto target = root.Add(Kind::Float), slide = target >> root.Add(Kind::Slide);
    root.Add(Kind::Int).Holding(20) >> slide["Rate"];
    root.Add(Kind::Float).Holding(-0.375) >> slide["Step"];
    Log(slide);
    target.Holding(1);
    EXPECT_EQ(After(45ms), "0.375 0.75 ");
    EXPECT_EQ(After(1s), "1 ");
    target.Holding(0.5);
    EXPECT_EQ(After(1s), "0.625 0.5 ");
}

TEST_F(Timing, ALoopStopsAtAThousandAndRefusesToStartWithinItself)
{
    const auto loop = root.Add(Kind::IntLoop), steps = loop[1] >> root.Add(Kind::Counter);
    const CLink& back = *root->Connect(loop->Out(1), loop->In(2));
    root.Add(Kind::Int).Holding(5000) >> loop["N"];
    Fire(loop, 2);
    EXPECT_EQ(steps->Out(0).GetInt(0), 1000);
    EXPECT_TRUE(back.IsFrozen());
}

TEST_F(TriggerThread, SleepersGoOnInTheirOrderWhileOthersRun)
{
    const SlowCount first(root, 2), second(root, 2);
    Log(first.loop, "a");
    Log(first.loop[2], "done");
    Log(second.loop, "b");
    Log(first.sleep, "woke");
    Log(first.sleep, "twice");
    Fire(first.thread);
    EXPECT_EQ(log, "");
    EXPECT_EQ(After(50ms), "a0 ");
    Fire(second.thread);
    EXPECT_EQ(After(100ms), "b0 woke twice a1 ");
    EXPECT_EQ(After(1s), "b1 woke twice done ");
    EXPECT_FALSE(CLink::IsAnyCarrying());
}

TEST_F(TriggerThread, WhatASleeperStandsInMayBeDeleted)
{
    const Recipe module = root.Module();
    const SlowCount inModule(module, 1000), apart(root, 1'000'000'000);
    Log(apart.loop);
    Fire(inModule.thread);
    Fire(apart.thread);
    EXPECT_EQ(After(150ms), "0 1 ");
    for (const Ingredient inst : {Ingredient(module), apart.sleep, apart.loop, apart.thread})
        root->Contents().DeleteInst(*inst);
    EXPECT_EQ(After(200s), "");
    EXPECT_FALSE(CLink::IsAnyCarrying());
}

TEST_F(TriggerThread, ClosingUnwindsTheSleepers)
{
    auto other = std::make_unique<CSynth>(GetComponentFactory());
    const SlowCount count(Recipe(*other), 1'000'000'000);
    Log(count.sleep, "woke");
    Fire(count.thread);
    EXPECT_EQ(After(150ms), "woke ");
    Fire(count.thread); // and one that has not begun
    other.reset();
    EXPECT_EQ(After(1s), "");
    EXPECT_FALSE(CLink::IsAnyCarrying());
}

TEST_F(TriggerThread, AnEndlessLoopEndsOnItsStackToo)
{
    const auto thread = root.Add(Kind::TriggerThread), sum = root.Add(Kind::FloatAdd);
    const CLink& loop = *root->Contents().AddLink(sum->Out(0), sum->In(0));
    Log(thread).As<Probe>().onTrigger = [&](int id) { sum->Out(0).GetFloat(id); };
    Fire(thread);
    After(1ms);
    EXPECT_TRUE(loop.IsFrozen());
}

TEST_F(Timing, ALoopThatDoublesWhatIsLeftForLaterDiesOutAndAPlainOneGoesOn)
{
    for (const Kind kind : {Kind::TriggerThread, Kind::NoteEvent}) {
        for (const int branches : {1, 2}) {
            const auto inst = root.Add(kind);
            const int in = inst->InputCount() - 1;
            if (kind == Kind::NoteEvent)
                root.Add(Kind::Int).Holding(1) >> inst["Time"];
            Probe& probe = Log(inst).As<Probe>();
            int rounds = 0;
            probe.onTrigger = [&](int) {
                for (int branch = 0; branch < branches && ++rounds < 100'000; ++branch)
                    Fire(inst, in);
            };
            probe.onMidi = [&](const MidiMessage& message) {
                if (message.status == MidiMessage::kNoteOff)
                    probe.onTrigger(0);
            };
            Fire(inst, in);
            After(100ms);
            EXPECT_LT(std::exchange(rounds, 0), 20'000);
            After(30ms);
            EXPECT_EQ(rounds, branches == 1 ? 30 : 0);
            root->Contents().DeleteInst(probe);
            root->Contents().DeleteInst(*inst);
        }
    }
}

/// Every output is linked back to every input, and then one of those is triggered.
TEST_F(Timing, LoopsOfAnyComponentEnd)
{
    const int everyNth = CountFromEnvironment("LOOP_STRIDE", 17);
    int number = 0;
    for (const Kind kind : HarmlessKinds()) {
        const CSymbol* symbol = GetSymbol(kind);
        const int inputs = symbol->GetInputs().size(), outputs = symbol->GetOutputs().size();
        for (int triggered = 0; triggered < inputs; ++triggered) {
            if (number++ % everyNth != 0)
                continue;
            CSynth looped(GetComponentFactory());
            const Recipe module(looped);
            const auto inst = module.Add(symbol->GetKind()), seed = module.Add(Kind::String).Holding("2,1");
            for (int in = 0; in < inputs; ++in) {
                module->Contents().AddLink(seed->Out(0), *inst->GetInput(in));
                for (int out = 0; out < outputs; ++out)
                    module->Contents().AddLink(*inst->GetOutput(out), inst->In(in));
            }

            const std::clock_t start = std::clock();
            seed->Out(0).Links()[triggered]->NotifyEnds();
            for (int out = 0; out < outputs; ++out)
                inst->Out(out).GetFloat(looped.NewTriggerId()); // of an array, its size: printing millions is no loop
            EXPECT_LT(std::clock() - start, kASecondOfWork) << symbol->GetIdentifier() << " at " << triggered;
        }
    }
}
