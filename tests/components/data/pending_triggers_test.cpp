// A component that is asked before a trigger has reached it reads the new value early, if that trigger will come at
// all. So of every kind it is known beforehand which outputs will send one, and being asked too early changes no
// component.

#include "support/schematic.h"

#include "model/wiring/can_link.h"
#include "model/wiring/link.h"
#include "model/wiring/stream_types.h"
#include "support/fixtures.h"
#include "support/harmless_kinds.h"
#include "support/probe.h"
#include "support/time_limit.h"

#include <random>

namespace {

using K = Kind;

/// They answer by chance, or by the clock.
constexpr K kFickle[] = {K::RandomNumber, K::SignalAnalyser, K::Time};
/// They tell of each output by itself, and each time of a new event.
constexpr K kPiecemeal[] = {K::Debug, K::PresetManager, K::WaveFile};

bool IsAmong(std::span<const K> kinds, K kind)
{
    return std::ranges::count(kinds, kind) > 0;
}

bool IsTrigger(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Trigger;
}

/// Whether it tells of values by triggers.
bool HasValue(const Connector& connector)
{
    using enum ConnectorType;
    const ConnectorType type = connector.GetType();
    return !IsTrigger(connector) && !IsStream(type) && type != View && type != Mouse && type != Midi &&
           type != Voices && type != Preset && type != Bus && type != Template;
}

/// A component with a text box at each input. A probe hears of each event before the component does.
class Trial {
public:
    Trial(K kind, int in) : m_inst(m_root.Add(kind)), m_source(m_root.Add(K::String))
    {
        m_root->Contents().AddLink(m_source->Out(0), m_early.In(0));
        for (const auto& input : m_inst->Inputs())
            if (CanLink(ConnectorType::String, input->GetType()) && !IsStream(input->GetType()))
                m_root->Contents().AddLink((input->GetIndex() == in ? m_source : AddBox())->Out(0), *input);
        for (const auto& output : m_inst->Outputs())
            if (HasValue(*output)) {
                m_listeners.push_back(&Probe::AddTo(*m_root, {output->GetType()}, {}));
                m_root->Contents().AddLink(*output, m_listeners.back()->In(0));
            }
    }

    const CInst& Inst() const { return *m_inst; }

    /// Types into one of the other boxes.
    void Prepare(size_t box, const char* text)
    {
        if (!m_boxes.empty())
            m_boxes[box % m_boxes.size()]->PropSetValues({text});
    }

    /// Types into the box at the input, and answers which outputs tell of it.
    std::vector<bool> Tell(const char* text)
    {
        for (Probe* listener : m_listeners)
            listener->triggers = 0;
        m_source->PropSetValues({text});
        return Told();
    }

    /// The same, where `before` and `during` become what was expected when the event began, and at the first trigger.
    std::vector<bool> TellAndAsk(const char* text, std::vector<bool>& before, std::vector<bool>& during)
    {
        m_early.onTrigger = [&](int id) { before = Expected(id); };
        for (Probe* listener : m_listeners)
            listener->onTrigger = [&](int id) { during = during.empty() ? Expected(id) : during; };
        const std::vector<bool> told = Tell(text);
        for (Probe* probe : m_listeners)
            probe->onTrigger = [](int) {};
        m_early.onTrigger = [](int) {};
        return told;
    }

    StringArray Look()
    {
        ArchiveWriter record;
        m_inst->SaveExtra(record);
        StringArray seen{std::string(record.Written().begin(), record.Written().end())};
        for (const auto& output : m_inst->Outputs())
            seen.push_back(output->GetString(m_synth.NewTriggerId()));
        return seen;
    }

private:
    Ingredient AddBox() { return m_boxes.emplace_back(m_root.Add(K::String)); }

    std::vector<bool> Told() const
    {
        std::vector<bool> told;
        for (const Probe* listener : m_listeners)
            told.push_back(listener->triggers > 0);
        return told;
    }

    std::vector<bool> Expected(int id) const
    {
        std::vector<bool> expected = Told();
        for (size_t i = 0; i < expected.size(); ++i)
            expected[i] = expected[i] || m_listeners[i]->In(0).HasPendingTrigger(id);
        return expected;
    }

    CSynth m_synth{GetComponentFactory()};
    Recipe m_root{m_synth};
    Ingredient m_inst, m_source;
    Probe& m_early = Probe::AddTo(*m_root, {ConnectorType::String}, {});
    std::vector<Ingredient> m_boxes;
    std::vector<Probe*> m_listeners;
};

} // namespace

TEST(PendingTriggers, AreExpectedOfEveryKindWhereTheyComeAndNowhereElse)
{
    constexpr const char* kTexts[] = {"0", "1", "2", "3", "1,2,3", "True", "", "0.5", "-1", "a"};
    for (const K kind : HarmlessKinds()) {
        for (int in = 0, count = 1; in < count; ++in) {
            Trial asked(kind, in), leftAlone(kind, in);
            count = asked.Inst().InputCount();
            if (IsAmong(kFickle, kind) || in == count || !asked.Inst().In(in).IsLinked())
                continue;
            SCOPED_TRACE(asked.Inst().GetName() + ", " + asked.Inst().In(in).GetName());

            std::mt19937 random(in);
            for (int event = 0; event < 20; ++event) {
                const size_t box = random();
                const char *text = kTexts[random() % std::size(kTexts)], *other = kTexts[random() % std::size(kTexts)];
                for (Trial* trial : {&asked, &leftAlone})
                    trial->Prepare(box, other);
                const std::vector<bool> told = leftAlone.Tell(text);
                std::vector<bool> before, during;
                EXPECT_EQ(asked.TellAndAsk(text, before, during), told);
                if (asked.Inst().ActsOn(in)) // the action waits for its turn, and may tell of more
                    EXPECT_TRUE(std::ranges::equal(before, told, std::less_equal<bool>()));
                else
                    EXPECT_EQ(before, told);
                EXPECT_TRUE(during == told || during.empty() || IsAmong(kPiecemeal, kind));
                ASSERT_EQ(asked.Look(), leftAlone.Look());
            }
        }
    }
    TakeMessages();
}

TEST(Triggers, ChangeNothingWhenTheyComeAgainUnlessTheComponentActsOnThem)
{
    constexpr const char* kTexts[][4] = {{"1", "2", "3", "4"}, {"Red", "Green", "Blue", "Yellow"}};
    for (const K kind : HarmlessKinds()) {
        for (const auto& texts : kTexts) {
            Trial trial(kind, 0);
            for (int box = 0; box < std::ssize(texts); ++box)
                trial.Prepare(box, texts[box]);
            const auto tellAgain = [&](const auto& input) {
                for (const CLink* link : input->Links())
                    link->Start().SendTrigger(trial.Inst().NewTriggerId());
            };
            const auto& inputs = trial.Inst().Inputs();
            std::ranges::for_each(inputs, tellAgain); // what came first may have been limited by what came last
            for (const auto& input : inputs) {
                const StringArray before = trial.Look();
                if (IsAmong(kFickle, kind) || trial.Inst().ActsOn(input->GetIndex()))
                    continue;
                tellAgain(input);
                EXPECT_EQ(trial.Look(), before) << trial.Inst().GetName() << ", " << input->GetName();
            }
        }
    }
    TakeMessages();
}

TEST_F(SchematicTest, NothingIsReadEarlyThatIsHeldBack)
{
    const auto source = root.Add(K::Float), hold = root.Add(K::FloatSampleAndHold), box = root.Add(K::Float);
    const auto sum = root.Add(K::FloatAdd), seen = root.Add(K::Float);
    source >> hold >> box >> sum[1];
    source >> sum >> seen;
    box->PropSetValues({"50"});
    source->PropSetValues({"2"});
    EXPECT_EQ(box->PropGetValues().front(), "50");
    EXPECT_EQ(seen->PropGetValues().front(), "52");
}

TEST_F(SchematicTest, ATriggerIsPassedOnThoughItsValueWasReadEarly)
{
    for (const K kind : {K::IntAdd, K::FloatPower}) {
        const auto source = root.Add(K::Int), first = root.Add(K::Counter), second = root.Add(K::Counter);
        const auto result = root.Add(kind), count = root.Add(K::Counter), asking = root.Add(K::IntSampleAndHold);
        source >> first >> second >> result >> count >> asking[1];
        first >> result;
        source >> result[1];
        result >> asking;
        source->PropSetValues({"1"});
        EXPECT_EQ(count->Out(0).GetInt(synth.NewTriggerId()), 3);
    }
}

TEST_F(SchematicTest, EveryTriggerIsPassedOnWhileTheIdsWrap)
{
    const auto source = root.Add(K::Int), first = root.Add(K::Counter), second = root.Add(K::Counter);
    const auto sum = root.Add(K::IntAdd), count = root.Add(K::Counter);
    source >> first >> sum >> count;
    source >> second >> sum[1];
    for (int round = 1; round <= 100; ++round) {
        source->PropSetValues({"1"});
        ASSERT_EQ(count->Out(0).GetInt(synth.NewTriggerId()), 2 * round);
    }
    EXPECT_LT(synth.NewTriggerId(), 0);
}

TEST_F(SchematicTest, AsManyTriggersArePassedOnWhetherTheirValuesAreReadEarlyOrNot)
{
    const auto countBehind = [&](const Ingredient& select, int first, int second, bool isReadEarly) {
        const auto source = root.Add(K::Int), count = root.Add(K::Counter), text = root.Add(K::StringAdd);
        if (isReadEarly)
            source >> text >> root.Add(K::String);
        select >> text[1];
        source >> select[first];
        source >> select[second];
        source->PropSetValues({"0"});
        select >> count;
        for (const char* value : {"1", "2", "0", "0", "1"})
            source->PropSetValues({value});
        return count->Out(0).GetInt(synth.NewTriggerId());
    };
    for (const K kind : {K::FloatSelect, K::IntSelect, K::StringSelect, K::Selector})
        for (const int first : {0, 1, 2})
            for (const int second : {(first + 1) % 3, (first + 2) % 3})
                EXPECT_EQ(countBehind(root.Add(kind), first, second, true),
                          countBehind(root.Add(kind), first, second, false))
                    << root.Add(kind)->GetName() << " by " << first << " and " << second;
}

TEST_F(SchematicTest, AKnobIsStoredThoughTheStoreButtonDoesSomethingElseToo)
{
    const auto knob = root.Add(K::Float), store = root.Add(K::Int), recall = root.Add(K::Int);
    const auto memory = root.Add(K::FloatArray), recalled = root.Add(K::FloatArrayGetAt);
    store >> root.Add(K::Counter);
    store >> memory[2];
    recall >> recalled[2];
    knob >> memory >> recalled >> knob;
    knob->PropSetValues({"10"});
    store->PropSetValues({"1"});
    EXPECT_EQ(knob->PropGetValues().front(), "10");
    EXPECT_EQ(memory->Out(0).GetString(synth.NewTriggerId()), "10.000000\r\n");
}

TEST_F(SchematicTest, AnAnswerThatNothingComesHoldsOnlyUntilSomethingDoes)
{
    const auto source = root.Add(K::Int), sum = root.Add(K::IntAdd), box = root.Add(K::Int), late = root.Add(K::Int);
    const auto sampled = root.Add(K::IntSampleAndHold), idle = root.Add(K::IntSampleAndHold);
    source >> root.Add(K::Int);
    source >> sum >> box;
    box >> sampled[1];
    box >> late >> sampled;
    late >> idle >> sum[1]; // so the box, which asks for its sum, leads to a question to itself
    source->PropSetValues({"5"});
    EXPECT_EQ(sampled->Out(0).GetInt(synth.NewTriggerId()), 5);
}

TEST_F(SchematicTest, ValuesThatAreHeldBackInManyLoopsDelayNoEvent)
{
    const auto source = root.Add(K::Float), sum = root.Add(K::FloatAdd);
    std::vector<Ingredient> held;
    for (int count = 0; count < 12; ++count)
        held.push_back(root.Add(K::FloatSampleAndHold));
    source >> held.front();
    for (const Ingredient& from : held)
        for (const Ingredient& to : held)
            if (&*from != &*to)
                from >> to;
    source >> sum >> root.Add(K::Float);
    held.back() >> sum[1];
    const std::clock_t start = std::clock();
    source->PropSetValues({"1"});
    EXPECT_LT(std::clock() - start, kASecondOfWork);
}
