#include "code/events/event_program.h"
#include "platform/midi/midi_status.h"
#include "platform/text/text.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Events : public testing::Test, EventOutputs {
protected:
    std::vector<std::string> TakeSent() { return std::exchange(m_sent, {}); }

    void MoveKey(bool isDown)
    {
        m_isKeyDown = isDown;
        program.FireMidiEvent("in", isDown);
    }

    EventProgram program{*this};

private:
    /// The output called "again" is linked to the input called "go".
    void SendTriggerToOutput(std::string_view name) override
    {
        m_sent.push_back(Format("%s=%g", std::string(name).c_str(), program.GetEventVar(name)));
        if (name == "again")
            program.FireTrigger("go");
    }

    void SendMidiToOutput(std::string_view name, uint8_t status) override
    {
        m_sent.push_back(Format("%s:%d", std::string(name).c_str(), status));
        m_isSounding = status == midi::kNoteOn;
    }

    void EndNotesWithoutKey() override
    {
        if (!m_isKeyDown && std::exchange(m_isSounding, false))
            m_sent.push_back("end");
    }

    std::vector<std::string> m_sent;
    bool m_isKeyDown = false, m_isSounding = false;
};

} // namespace

TEST_F(Events, DeclarationsAndHandlersAreListed)
{
    program.SetText("floatin a; polyin  p ;\r\nmonooutm; floatout b;\r\na.trigger(){ b = 1.5;  b.trigger(); }"
                    "p.midievent(status, channel, data1, data2) { }");
    using enum ConnectorType;
    EXPECT_THAT(program.Globals().inputs, ElementsAre(EventConnector{"a", Float}, EventConnector{"p", Poly}));
    EXPECT_THAT(program.Globals().outputs, ElementsAre(EventConnector{"m", Mono}, EventConnector{"b", Float}));
    EXPECT_EQ(program.GetHandlersText(), "floatin a;polyin  p ;monooutm;floatout b;"
                                         "\r\n***** a.trigger *****\r\nb = 1.5;  b.trigger();"
                                         "\r\n***** p.midievent *****\r\n");
}

TEST_F(Events, ReadingStopsAtWhatDoesNotFit)
{
    struct Case {
        std::string text;
        size_t inputs, handlers;
    };
    const Case cases[] = {
        {"", 0, 0},
        {"floatin a; floatin ab; floatout a; floatin c; a.trigger(){}", 2, 1},
        {"floatin a; floatin 1x; floatin c; a.trigger(){}", 1, 1},
        {"floatin a; floatin my_x; a.trigger(){}", 1, 0},
        {"a.trigger(){} floatin a; a.trigger(){}", 0, 1},
        {"floatin a; /* no */ a.trigger(){}", 1, 0},
        {"a.midievent(s, channel, data1, data2){}", 0, 0},
        {"a.trigger(){ x = y; } b.trigger(){}", 0, 1},
        {"a.trigger(){ x = " + std::string(100'000, '('), 0, 1},
    };
    for (const auto& [text, inputs, handlers] : cases) {
        const EventText split = SplitEventCode(text);
        EXPECT_EQ(split.globals.inputs.size(), inputs) << text.substr(0, 80);
        EXPECT_EQ(split.handlers.size(), handlers) << text.substr(0, 80);
    }
}

TEST_F(Events, TheFirstHandlerOfTheInputRuns)
{
    program.SetText("go.trigger(){ x.trigger(); x = -4e1; x = 2*(3 + 1); x.trigger(); } go.trigger(){ y.trigger(); }");
    program.FireTrigger("Go");
    program.FireTrigger("go");
    EXPECT_THAT(TakeSent(), ElementsAre("x=0", "x=-40"));

    program.SetText("");
    EXPECT_EQ(program.GetEventVar("x"), -40);
}

TEST_F(Events, MidiIsSentOnlyAfterANoteOn)
{
    program.SetText("in.midievent(status,channel,data1,data2){ out.midievent(noteon); }"
                    "go.trigger(){ out.midievent(noteoff); }");
    program.FireTrigger("go");
    EXPECT_THAT(TakeSent(), IsEmpty());

    MoveKey(true);
    program.FireTrigger("go");
    EXPECT_THAT(TakeSent(), ElementsAre("out:144", "out:128"));

    MoveKey(false);
    program.FireTrigger("go");
    EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(Events, ANoteEndsByItsHandlerOrElseWithItsKey)
{
    SimulatedTime time;
    const std::string play = "in.midievent(status,channel,data1,data2){ out.midievent(noteon); ";
    const auto strike = [&] {
        MoveKey(true);
        time.Advance(500ms);
        MoveKey(false);
    };
    program.SetText(play + "}");
    strike();
    EXPECT_THAT(TakeSent(), ElementsAre("out:144", "end"));

    program.SetText(play + "sleep(); out.midievent(noteoff); }");
    strike();
    EXPECT_THAT(TakeSent(), ElementsAre("out:144"));
    time.Advance(500ms);
    EXPECT_THAT(TakeSent(), ElementsAre("out:128"));

    strike();
    program.SetText("");
    EXPECT_THAT(TakeSent(), ElementsAre("out:144", "end"));
}

TEST_F(Events, OnlyTheSleepingHandlerWaits)
{
    SimulatedTime time;
    program.SetText("slow.trigger(){ a.trigger(); sleep(); b.trigger(); sleep(); c.trigger(); }"
                    "quick.trigger(){ q.trigger(); }");
    program.FireTrigger("slow");
    time.Advance(500ms);
    program.FireTrigger("quick");
    program.FireTrigger("slow");
    time.Advance(499ms);
    EXPECT_THAT(TakeSent(), ElementsAre("a=0", "q=0", "a=0"));

    time.Advance(1002ms);
    EXPECT_THAT(TakeSent(), ElementsAre("b=0", "b=0", "c=0"));

    program.SetText("");
    time.Advance(5s);
    EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(Events, AHandlerThatSetsItselfOffComesToAnEnd)
{
    program.SetText("go.trigger(){ again.trigger(); again.trigger(); done.trigger(); }");
    for (int round = 0; round < 2; ++round) {
        program.FireTrigger("go");
        const std::vector<std::string> sent = TakeSent();
        EXPECT_EQ(sent.size(), 300u);
        EXPECT_EQ(sent.back(), "done=0");
    }
}

TEST_F(Events, HandlersThatMultiplyInTheirSleepStopGrowing)
{
    SimulatedTime time;
    program.SetText("go.trigger(){ sleep(); again.trigger(); again.trigger(); }");
    program.FireTrigger("go");
    time.Advance(11s);
    TakeSent();
    time.Advance(1s);
    const size_t first = TakeSent().size();
    time.Advance(1s);
    EXPECT_GT(first, 0u);
    EXPECT_EQ(TakeSent().size(), first);
}
