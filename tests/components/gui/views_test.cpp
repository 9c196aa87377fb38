#include "platform/threads/timer.h"
#include "support/screen/panels.h"

using namespace std::chrono_literals;

namespace {

class ViewsTest : public PanelTest {
protected:
    std::optional<RectF> AreaFrom(Ingredient source) { return Listen(source).In(0).GetArea(synth.NewTriggerId()); }
};

class RedrawTest : public PanelTest {
protected:
    void Fire() { trigger->Out(0).SendTrigger(synth.NewTriggerId()); }
    void FireAutomated(int times = 1)
    {
        const auto automating = synth.Automating();
        while (times-- > 0)
            Fire();
    }
    size_t TakeRedraws() { return std::exchange(view.redraws, {}).size(); }

    SimulatedTime time;
    Ingredient trigger{Probe::AddTo(*root, {}, {Trigger})};
};

} // namespace

TEST_F(ViewsTest, AViewTellsItsSizeAndWhenThatChanges)
{
    const Ingredient size = gui >> root.Add(Kind::ViewSize), area = gui >> root.Add(Kind::ViewArea);
    Probe &height = Listen(size, 1), &changes = Listen(area);
    gui.As<CInstModStart>().SetSize({30, 12});
    EXPECT_EQ(FloatOf(size, 1), 12);
    EXPECT_EQ(AreaFrom(area), (RectF{0, 0, 30, 12}));
    EXPECT_EQ(height.triggers, 1);
    EXPECT_EQ(changes.triggers, 1);

    const Ingredient later = root.Add(Kind::ViewSize), width = later >> root.Add(Kind::Float);
    EXPECT_EQ(FloatOf(width), 0);
    gui >> later;
    EXPECT_EQ(FloatOf(width), 30);
    root->Contents().DeleteLink(*later->In(0).Links().front());
    EXPECT_EQ(FloatOf(width), 0);
}

TEST_F(ViewsTest, AreasAreUnitedSplitAndConverted)
{
    const Ingredient united = root.Add(Kind::AreaUnion);
    EXPECT_EQ(AreaFrom(united), std::nullopt);
    AreaOf(root, {3, 1, 1, 4}) >> united[1];
    EXPECT_EQ(AreaFrom(united), (RectF{3, 1, 1, 4}));
    AreaOf(root, {0, 0, 2, 2}) >> united[0];
    EXPECT_EQ(AreaFrom(united), (RectF{0, 0, 4, 5}));

    const Ingredient pixels = united >> root.Add(Kind::GridToPixelArea);
    EXPECT_EQ(AreaFrom(pixels), (RectF{0, 0, 32, 40}));
    EXPECT_EQ(AreaFrom(pixels >> root.Add(Kind::PixelToGridArea)), (RectF{0, 0, 4, 5}));
    EXPECT_EQ(FloatOf((pixels >> root.Add(Kind::AreaToFloat))[3] >> root.Add(Kind::PixelToGrid)), 5);
}

TEST_F(ViewsTest, ClipCombinesItsAreaWithTheClipBeforeIt)
{
    const Ingredient mode = Number(root, 0), outer = root.Add(Kind::Clip), inner = root.Add(Kind::Clip);
    AreaOf(root, {0, 0, 2, 1}) >> outer[1];
    AreaOf(root, {1, 0, 2, 1}) >> inner[1];
    mode >> inner[2];
    gui >> outer >> inner >> Filled(root, {0, 0, 20, 20}, kWhite);

    const std::pair<int, std::string> cases[] = {{-1, ".#.."}, {0, ".#.."}, {1, "###."}, {2, "..#."},
                                                 {3, "#..."},  {4, "#.#."}, {7, "#.#."}};
    for (const auto& [number, expected] : cases) {
        Set(mode, number);
        const Image picture = Paint();
        std::string squares;
        for (const int x : {5, 15, 25, 35})
            squares += picture.Pixel(x, 5) == kWhite ? '#' : '.';
        EXPECT_EQ(squares, expected) << number;
    }
}

TEST_F(ViewsTest, FullScreenIsForThePlayerOnly)
{
    for (const auto& [role, toggles] : {std::pair{CSynth::Role::Editor, 0}, {CSynth::Role::Player, 1}}) {
        CSynth schematic(GetComponentFactory(), role);
        schematic.SetView(&view);
        const Recipe recipe(schematic.Root());
        const Ingredient toggle = Number(recipe, 0);
        toggle >> recipe.Add(Kind::FullScreen);
        view.fullScreenToggles = 0;
        Set(toggle, 0);
        EXPECT_EQ(view.fullScreenToggles, toggles);
    }
}

TEST_F(RedrawTest, AutomationRedrawsOnceATickUnlessHiResIsOn)
{
    const Ingredient redraw = trigger >> root.Add(Kind::Redraw)["DoIt"];
    gui >> redraw;
    Fire();
    EXPECT_EQ(TakeRedraws(), 1u);

    for (int millisecond = 0; millisecond < 1000; ++millisecond) {
        FireAutomated(3);
        time.Advance(1ms);
    }
    EXPECT_EQ(TakeRedraws(), 100u);

    Number(root, 1) >> redraw["HiRes"];
    FireAutomated(10);
    EXPECT_EQ(TakeRedraws(), 10u);
}

TEST_F(RedrawTest, ARedrawThatFallsDueWhileTheyAreSuspendedIsDropped)
{
    gui >> (trigger >> root.Add(Kind::Redraw)["DoIt"]);
    const Ingredient suspended = root.Add(Kind::SuspendRedraws);
    FireAutomated();
    {
        const auto busy = synth.Busy();
        EXPECT_EQ(FloatOf(suspended), 1);
        time.Advance(10ms);
    }
    time.Advance(100ms);
    EXPECT_EQ(TakeRedraws(), 0u);
}

TEST_F(RedrawTest, ADeferredAreaCoversWhereItWasAndWhereItIs)
{
    const Ingredient redraw = trigger >> root.Add(Kind::RedrawArea)["DoIt"];
    gui >> redraw;
    Fire(); // no area yet
    const Ingredient area = AreaOf(root, {1, 1, 2, 2}), shift = Number(root, 0);
    shift >> area >> redraw["Area"];

    FireAutomated();
    Set(shift, 4);
    time.Advance(10ms);
    Fire();
    root->Contents().DeleteInst(*area);
    Fire();
    const Rect both = Rect{120, 120, 60, 20}.Inflated(2), last = Rect{160, 120, 20, 20}.Inflated(2);
    EXPECT_EQ(view.redraws, (std::vector{both, last, last}));
}

TEST_F(RedrawTest, TheLimiterPassesTheFirstOfABurstAtOnceAndTheRestAsOne)
{
    Probe& passed = Listen(trigger >> root.Add(Kind::RedrawLimiter));
    time.Advance(50ms);
    for (int burst = 0; burst < 5; ++burst)
        Fire();
    EXPECT_EQ(passed.triggers, 1);
    time.Advance(50ms);
    EXPECT_EQ(passed.triggers, 2);

    FireAutomated();
    EXPECT_EQ(passed.triggers, 2);
    time.Advance(50ms);
    EXPECT_EQ(passed.triggers, 3);
}
