// Every component of a busy panel is deleted in turn, at every moment at which the panel calls out. The address
// sanitizer is the judge of most of it.

#include "model/panel/left_button.h"
#include "platform/threads/timer.h"
#include "platform/window/pointer.h"
#include "support/screen/panels.h"

using namespace std::chrono_literals;

namespace {

/// A knob in a module, reached over a wireless link, that hides the cursor and is redrawn by timers.
class BusyPanel : public PanelTest {
public:
    BusyPanel()
    {
        gui >> root.WirelessOut(View, {}, "");
        const Recipe knob = root.Module();
        const Ingredient inner = knob.WirelessIn(View, {}, "") >> AddGui(knob, {10, 10});
        const Ingredient area = inner >> knob.Add(Kind::ViewArea), one = Number(knob, 1);

        const Ingredient mouse = inner >> (area >> knob.Add(Kind::MouseArea)[1]);
        const Ingredient value = mouse >> knob.Add(Kind::YDragAccumulate), drag = mouse >> knob.Add(Kind::MouseDrag);
        one >> value["curs"];
        one >> drag["curs"];

        const Ingredient timer = Number(knob, 10) >> knob.Add(Kind::Timer), ticker = knob.Add(Kind::Ticker100);
        value["Dragging"] >> timer["Start"];
        const Ingredient limiter = value >> knob.Add(Kind::RedrawLimiter);
        const Ingredient redraw = inner >> (area >> knob.Add(Kind::RedrawArea)[1]);
        for (const Ingredient source : {limiter, timer, ticker})
            source >> redraw["DoIt"];

        for (const Ingredient source : {value, drag, limiter, timer, ticker})
            Listen(source).onTrigger = [this](int) { Moment(); };
        Listen(value, 4).onTrigger = [this](int) { Moment(); };
        Listen(redraw >> knob.Add(Kind::Clip)).onDraw = [this](const DrawRequest&) { Moment(); };
        root.Finish();

        root->ForEachModule([&](CInstCustom& module) {
            for (const auto& inst : module.Insts())
                m_insts.push_back(inst.get());
        });
    }

    int InstCount() const { return m_insts.size(); }

    /// False when the session had not so many moments.
    bool PlayAndDelete(int victim, int moment)
    {
        m_victim = m_insts[victim];
        m_momentsLeft = moment;

        Send(MouseCode::LeftDown, {5, 5});
        Pause();
        {
            const auto automating = synth.Automating();
            Send(MouseCode::CapturedMove, {5, 7});
        }
        Pause();
        m_time.Advance(10ms);
        Pause();
        Paint();
        Pause();
        Release({5, 7});

        EXPECT_FALSE(IsPointerHidden());
        EXPECT_FALSE(synth.Service<LeftButton>().IsTaken());

        const bool deleted = !std::exchange(m_victim, nullptr);
        Pause();
        m_time.Advance(20ms);
        Send(MouseCode::LeftDown, {5, 5});
        Paint(); // and the schematic closes in the middle of a drag
        return deleted;
    }

private:
    void TestBody() override {}

    void Moment()
    {
        if (m_victim && m_momentsLeft-- == 0) {
            CInst& victim = *std::exchange(m_victim, nullptr);
            victim.GetParent()->Contents().DeleteInst(victim);
        }
    }

    /// Between two events. What was deleted during the last goes for good with the next deletion.
    void Pause()
    {
        Moment();
        root->ForEachModule(
            [](CInstCustom& module) { module.Contents().DeleteInst(*module.AddInst(Kind::ViewSize, {})); });
    }

    SimulatedTime m_time;
    InstList m_insts;
    CInst* m_victim = nullptr;
    int m_momentsLeft = 0;
};

} // namespace

TEST(Deletion, InTheMiddleOfADragATickOrARedrawLeavesNothingDangling)
{
    const int count = BusyPanel().InstCount();
    for (int victim = 0; victim < count; ++victim) {
        int moment = 0;
        for (; BusyPanel().PlayAndDelete(victim, moment); ++moment)
            ASSERT_FALSE(HasFailure() || IsPointerHidden()) << "component " << victim << " at moment " << moment;
        EXPECT_GE(moment, 12);
    }
}
