#include "wiring_fixture.h"

#include "support/sound/stream_rig.h"

#include <pthread.h>
#include <thread>

namespace {

class Loops : public WiringFixture {
protected:
    std::vector<Probe*> Ring(ConnectorType type, int length)
    {
        std::vector<Probe*> ring;
        for (int i = 0; i < length; ++i)
            ring.push_back(&Add({type}, {type}));
        for (int i = 0; i < length; ++i)
            Link(*ring[i], *ring[(i + 1) % length]);
        return ring;
    }

    int FrozenLinks() { return std::ranges::count_if(root.Contents().Links(), &CLink::IsFrozen); }

    static void WithStackOf(size_t megabytes, std::function<void()> work)
    {
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        pthread_attr_setstacksize(&attributes, megabytes << 20);
        const auto run = [](void* work) -> void* { return (*static_cast<std::function<void()>*>(work))(), nullptr; };
        pthread_t thread;
        ASSERT_EQ(pthread_create(&thread, &attributes, run, &work), 0);
        pthread_join(thread, nullptr);
        pthread_attr_destroy(&attributes);
    }
};

} // namespace

TEST_F(Loops, WhatOnlyComesByOftenIsNone)
{
    Probe &source = Source(Trigger), &sink = Sink(Trigger);
    const CLink& link = Link(source, sink);
    sink.triggers = 0;

    const int id = NewId();
    for (int arrival = 1; arrival <= 1200; ++arrival)
        source.Out(0).SendTrigger(id);
    EXPECT_FALSE(link.IsFrozen());
    EXPECT_EQ(sink.triggers, 1200);
}

TEST_F(Loops, AFloatFeedbackWithTwoBranchesEnds)
{
    const ScopedValue unhurried(Journey::timeForLoops, std::chrono::minutes(1));
    Probe& adder = Add({Float, Float}, {Float});
    Link(adder, adder, 0);
    Link(adder, adder, 1);
    adder.onGetFloat = [&](int id) { return 1 + adder.In(0).GetFloat(id) + adder.In(1).GetFloat(id); };
    WithStackOf(8, [&] { EXPECT_GT(adder.Out(0).GetFloat(NewId()), 1000); });
    EXPECT_EQ(FrozenLinks(), 2);

    adder.onGetFloat = [](int) { return 7; };
    EXPECT_EQ(adder.In(0).GetFloat(NewId()), 7);
    EXPECT_EQ(FrozenLinks(), 1);
}

TEST_F(Loops, TwentyGuardedLinksEndOnAnyStack)
{
    const auto ring = Ring(Int, 20);
    for (Probe* probe : ring)
        probe->onGetInt = [probe](int id) { return 1 + probe->In(0).GetInt(id); };
    for (const size_t megabytes : {8, 1}) {
        WithStackOf(megabytes, [&] { EXPECT_GT(ring[0]->Out(0).GetInt(NewId()), 100); });
        EXPECT_GT(FrozenLinks(), 0);
    }
}

TEST_F(Loops, TriggersEndWhetherTheyKeepTheirIdOrNot)
{
    const auto ring = Ring(Trigger, 3);
    for (const bool freshIds : {false, true}) {
        for (Probe* probe : ring)
            probe->onTrigger = [&, probe](int id) { probe->Out(0).SendTrigger(freshIds ? NewId() : id); };
        WithStackOf(8, [&] { ring[0]->Out(0).SendTrigger(NewId()); });
        EXPECT_GT(FrozenLinks(), 0);
    }
}

TEST_F(Loops, ATextThatDoublesEveryRoundEndsEmpty)
{
    CInst& text = *root.AddInst(Kind::String, {});
    Link(text, text);
    Link(text, text);
    text.PropSetValues({"echo"});
    EXPECT_EQ(text.Out(0).GetString(NewId()), "");
    EXPECT_GT(FrozenLinks(), 0);
}

TEST_F(Loops, ACostlyLoopFreezesLongBeforeItsCountsAreUsedUp)
{
    int rounds = 0;
    const auto work = [&](int) {
        if (++rounds < 400) // enough to tell
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return 0.0f;
    };
    for (const int costlyInput : {0, 1}) { // on the way in, and on the way back
        Probe &adder = Add({Float, Float}, {Float}), &costly = Source(Float);
        Link(costly, adder, costlyInput);
        const CLink& loop = Link(adder, adder, 1 - costlyInput);
        costly.onGetFloat = work;
        adder.onGetFloat = [&](int id) {
            const float first = adder.In(0).GetFloat(id);
            return first + adder.In(1).GetFloat(id);
        };
        rounds = 0;
        adder.Out(0).GetFloat(NewId());
        EXPECT_LT(rounds, 70) << costlyInput;
        EXPECT_TRUE(loop.IsFrozen());
    }
}

TEST_F(Loops, ThoseThatOneEventSetsOffShareTheirTime)
{
    Probe& source = Source(Trigger);
    int rounds = 0;
    for (int loops = 0; loops < 20; ++loops) {
        Probe& loop = *Ring(Trigger, 1).front();
        Link(source, loop);
        loop.onTrigger = [&](int id) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            if (++rounds < 2000) // enough to tell
                loop.Out(0).SendTrigger(id);
        };
    }
    for (const int allowed : {250, 25}) { // the second time, they are known
        rounds = 0;
        source.Out(0).SendTrigger(NewId());
        EXPECT_LE(rounds, allowed + 20 * 8);
        EXPECT_EQ(FrozenLinks(), 20);
    }
}

TEST_F(Loops, ATextThatGrowsByOneRoundAtEachEventEndsEmptyToo)
{
    CInst &text = *root.AddInst(Kind::String, {}), &twice = *root.AddInst(Kind::StringAdd, {});
    Link(text, twice, 0);
    Link(text, twice, 1);
    Link(twice, text);
    text.PropSetValues({"echo"});
    size_t longest = 0;
    for (int event = 0; event < 20; ++event) {
        text.Out(0).SendTrigger(NewId());
        longest = std::max(longest, text.Out(0).GetString(NewId()).size());
    }
    EXPECT_EQ(longest, 64u << 10);
}

TEST_F(Loops, ListsOfTextsThatDoubleEveryRoundStayShort)
{
    CInst &text = *root.AddInst(Kind::String, {}), &list = *root.AddInst(Kind::StringToStringArray, {});
    CInst& sort = *root.AddInst(Kind::SortStringArray, {});
    text.PropSetValues({"echo"});
    Link(text, list);
    Link(list, sort);
    Link(sort, sort);
    Link(sort, sort);
    for (int event = 0; event < 20; ++event) {
        text.Out(0).SendTrigger(NewId());
        size_t length = 0;
        for (const std::string& entry : *sort.R2L_GetStringArray(NewId(), 0))
            length += entry.size();
        EXPECT_LE(length, 256u << 10);
    }
}

TEST_F(Loops, ATextThatDoublesAtEachEventStaysShort)
{
    CInst &text = *root.AddInst(Kind::String, {}), &hold = *root.AddInst(Kind::StringSampleAndHold, {});
    text.PropSetValues({"echo"});
    Link(text, hold);
    Link(hold, hold);
    Link(hold, hold);
    for (int event = 0; event < 40; ++event) {
        hold.L2R_Trigger(NewId(), 1);
        EXPECT_LE(hold.Out(0).GetString(NewId()).size(), 256u << 10);
    }
}

TEST_F(Loops, ATextThatDoublesAsNumbersAtEachEventStaysShort)
{
    CInst &text = *root.AddInst(Kind::String, {}), &hold = *root.AddInst(Kind::StringSampleAndHold, {});
    CInst& transform = *root.AddInst(Kind::Fft, {});
    text.PropSetValues({"1, 2"});
    Link(text, hold);
    hold.L2R_Trigger(NewId(), 1);
    Link(hold, transform);
    Link(transform, hold);
    Link(transform, hold);
    size_t longest = 0;
    for (int event = 0; event < 20; ++event) {
        hold.L2R_Trigger(NewId(), 1);
        longest = std::max(longest, hold.Out(0).GetString(NewId()).size());
    }
    EXPECT_GT(longest, 64u << 10);
    EXPECT_LE(longest, 256u << 10);
}

TEST_F(Loops, AListThatWasPulledOutlastsANewText)
{
    CInst &text = *root.AddInst(Kind::String, {}), &split = *root.AddInst(Kind::StringArraySplit, {});
    Probe& position = Source(Int);
    text.PropSetValues({"a,b,c"});
    Link(text, split, 0);
    Link(position, split, 1);
    position.onGetInt = [&](int) { return text.PropSetValues({"x,y,z"}), 2; };
    EXPECT_EQ(*split.R2L_GetStringArray(NewId(), 0), (::StringArray{"a", "b"}));
}

TEST_F(Loops, LongWorkWithoutALoopIsNotCutShort)
{
    std::vector<Probe*> chain{&Source(Int)};
    while (chain.size() < 40) {
        Probe& next = Add({Int}, {Int});
        Link(*chain.back(), next);
        next.onTrigger = [&next](int id) { next.Out(0).SendTrigger(id); };
        next.onGetInt = [&next](int id) { return 1 + next.In(0).GetInt(id); };
        chain.push_back(&next);
    }
    chain.back()->onTrigger = [&](int id) {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        EXPECT_EQ(chain.back()->In(0).GetInt(id), 38);
    };
    chain.front()->Out(0).SendTrigger(NewId());
    EXPECT_EQ(FrozenLinks(), 0);
}

TEST_F(Loops, ALongTextIsNotHeldOnceForEveryRound)
{
    struct Counted : WithConnectors<CInst> {
        using WithConnectors::WithConnectors;
        std::string R2L_GetString(int, CInstReference*, int) override
        {
            return std::string(++pulls < 20 ? 4 << 20 : 0, 'x');
        }
        int pulls = 0;
    };
    const Recipe recipe(root), wire = recipe.Module();
    const auto text = AddOwn<Counted>(recipe, std::vector<ConnectorType>(), std::vector{String});
    wire.Input(String) >> wire.Output(String);
    text >> wire >> wire;
    text.As<Counted>().pulls = 0;
    wire->In(0).GetString(NewId());
    EXPECT_LE(text.As<Counted>().pulls, 5);
    EXPECT_GT(FrozenLinks(), 0);
}
