// When an event is over, every box shows what its components answer if they are all asked anew, and so does the sound,
// whatever ways the event took. FIRST_SEED and NETWORKS choose the schematics.

#include "support/schematic.h"
#include "support/sound/stream_rig.h"

#include "catalogue/symbol.h"
#include "components/gui/displays/signal_displays.h"
#include "model/file/outline.h"
#include "model/wiring/can_link.h"
#include "model/wiring/link.h"
#include "model/wiring/relay.h"
#include "model/wiring/stream_types.h"
#include "platform/text/text.h"
#include "support/fixtures.h"
#include "support/harmless_kinds.h"

#include <random>

namespace {

using K = Kind;

// clang-format off
/// They take something in without a word.
constexpr K kSilent[] = {
    K::MultiLineEdit, K::TriggerBlocker, K::TimingInfo, K::EditControl, K::PopupListControl, K::DropListControl,
    K::Slide, K::FloatArrayDraw, K::BiquadFrequencyResponse, K::BiquadPhaseResponse};

/// They answer by what went before, or by the clock.
constexpr K kForgetful[] = {
    K::Slide, K::GraphToFloat, K::ShiftFloatArray, K::PresetManager, K::VstParameterArray, K::SignalAnalyser, K::Debug,
    K::ModulePropertiesGui};

/// They do something with a value when it comes, and answer by all that they have done.
constexpr K kDoers[] = {K::OldFloatArray,    K::XDragAccumulate, K::YDragAccumulate,
                        K::XyDragAccumulate, K::MidiInSelect,    K::MidiOutSelect};
// clang-format on

bool IsAmong(std::span<const K> kinds, K kind)
{
    return std::ranges::count(kinds, kind) > 0;
}

/// What a text box can be linked to.
bool HasText(const Connector& connector)
{
    using enum ConnectorType;
    const ConnectorType type = connector.GetType();
    return type == Float || type == Int || type == String || type == Boolean || type == ConnectorType::FloatArray ||
           type == ConnectorType::IntArray || type == ConnectorType::StringArray;
}

/// Those that turn values into others, and need no triggers, streams or views for it.
std::vector<K> KindsForNetworks()
{
    const auto isForNetworks = [](K kind) {
        CSynth synth(GetComponentFactory());
        const Ingredient inst = Recipe(synth).Add(kind);
        const auto isOther = [](const auto& input) {
            return input->GetType() == ConnectorType::Trigger || IsStream(input->GetType());
        };
        return !IsAmong(kSilent, kind) && !IsAmong(kForgetful, kind) && !IsAmong(kDoers, kind) && !inst->AsModule() &&
               std::ranges::any_of(inst->Inputs(), HasText, &std::unique_ptr<CInstInput>::operator*) &&
               std::ranges::any_of(inst->Outputs(), HasText, &std::unique_ptr<CInstOutput>::operator*) &&
               std::ranges::none_of(inst->Inputs(), isOther) && !dynamic_cast<CInstRelay*>(&*inst);
    };
    std::vector<K> kinds;
    std::ranges::copy_if(HarmlessKinds(), std::back_inserter(kinds), isForNetworks);
    return kinds;
}

/// Links lead from earlier components to later ones, by wire, bus or radio, or through a module.
class Network {
public:
    Network(CSynth& synth, unsigned seed) : m_root(synth), m_random(seed)
    {
        for (int i = 0; i < kSources; ++i)
            m_cast.push_back(m_root.Add(K::String).Holding(Text()));
        static const std::vector<K> kKinds = KindsForNetworks();
        constexpr K kBoxes[] = {K::Float, K::Int, K::String, K::TextBox};
        for (int i = 0; i < 20; ++i) {
            const Ingredient inst = m_root.Add(Below(5) ? kKinds[Below(kKinds.size())] : kBoxes[Below(4)]);
            for (const auto& input : inst->Inputs())
                for (int links = !HasText(*input) ? 0 : Below(5) ? 1 : 2; links > 0; --links)
                    Join(inst[input->GetIndex()]);
            m_cast.push_back(inst);
        }
        while (!m_heard)
            if (CInstOutput& output = AnyOutput(); output.IsControl())
                m_root->Contents().AddLink(*(m_heard = &output), m_sound->In(0));
        m_root.Finish();
    }

    void TypeSomething() { m_cast[Below(kSources)]->PropSetValues({Text()}); }

    /// What can be seen, and heard.
    StringArray Look() const { return LookFor(m_sound.As<TestOutput>().Play(4).back()); }

    /// The same, when all have been asked anew from the sources on. A trigger would turn the switches, so with one
    /// among them it is only announced.
    StringArray AskAnew() const
    {
        const bool hasSwitch = std::ranges::any_of(m_cast, IsSwitch);
        for (const Ingredient& inst : m_cast)
            for (const auto& output : inst->Outputs())
                if (hasSwitch)
                    output->DelayTrigger();
        for (const Ingredient& inst : m_cast)
            for (const auto& input : inst->Inputs())
                if (input->IsLinked())
                    hasSwitch ? inst->L2R_AnnounceTrigger(inst->NewTriggerId(), input->GetIndex())
                              : inst->L2R_Trigger(inst->NewTriggerId(), input->GetIndex());
        if (!hasSwitch)
            return Look();
        for (const Ingredient& inst : m_cast)
            if (IsBox(*inst))
                inst->Out(0).GetString(inst->NewTriggerId());
        const float heard = m_heard->GetFloat(m_root->NewTriggerId());
        return LookFor(std::isfinite(heard) ? heard : 0); // as the sound has it
    }

private:
    static constexpr int kSources = 2;

    StringArray LookFor(float heard) const
    {
        StringArray seen{Format("%g", heard)};
        for (const Ingredient& inst : m_cast)
            seen.push_back(inst->GetName() + ' ' + (IsBox(*inst) ? inst->PropGetValues().front() : ""));
        return seen;
    }

    static bool IsBox(const CInst& inst)
    {
        const K kind = inst.GetKind();
        return kind == K::Float || kind == K::Int || kind == K::String || kind == K::TextBox;
    }
    static bool IsSwitch(const Ingredient& inst) { return inst->ActsOn(0) && inst->KeepsWhenUnlinked(); }

    int Below(int count) { return m_random() % count; }
    std::string Text() { return Format("%d,%d,%d,%d", 1 + Below(9), Below(9), Below(9), 1 + Below(9)); }
    CInstOutput& AnyOutput()
    {
        for (;;)
            if (const auto& outputs = m_cast[Below(m_cast.size())]->Outputs(); !outputs.empty())
                if (CInstOutput& output = *outputs[Below(outputs.size())]; HasText(output))
                    return output;
    }

    void Join(const LinkEnd& end)
    {
        CInstOutput* output = &AnyOutput();
        while (!CanLink(output->GetType(), end.Input().GetType()))
            output = &AnyOutput();
        if (end.Input().GetOwner().GetKind() == K::FloatArrayResample && end.Input().GetIndex() == 1)
            output = &m_cast.front()->Out(0); // a length that is computed may be millions
        const Ingredient owner(output->GetOwner());
        const LinkEnd start = owner[output->GetIndex()];
        switch (Below(6)) {
        case 0: {
            const Recipe module = m_root.Module();
            module.Input(output->GetType()) >> module.Output(output->GetType());
            start >> module >> end;
            break;
        }
        case 1: {
            CInst*& bus = m_buses[output];
            if (!bus) {
                bus = &*(m_root.Add(K::String).Holding("a") >> m_root.Add(K::BusCreate));
                start >> Ingredient(*bus)[1];
            }
            const auto extract = m_root.Add(K::String).Holding("a") >> m_root.Add(K::BusExtract);
            Ingredient(*bus) >> extract[1];
            extract >> end;
            break;
        }
        case 2: {
            const std::string channel = Format("channel %d", ++m_channels);
            start >> m_root.WirelessOut(output->GetType(), {}, channel);
            const Recipe module = m_root.Module();
            module.WirelessIn(output->GetType(), {}, channel) >> module.Output(output->GetType());
            module >> end;
            break;
        }
        default: start >> end;
        }
    }

    Recipe m_root;
    std::mt19937 m_random;
    std::vector<Ingredient> m_cast;
    std::map<CInstOutput*, CInst*> m_buses;
    int m_channels = 0;
    Ingredient m_sound = AddOwn<TestOutput>(m_root);
    CInstOutput* m_heard = nullptr;
};

StringArray Answers(const CInst& inst)
{
    StringArray answers;
    for (const auto& output : inst.Outputs())
        if (HasText(*output))
            answers.push_back(output->GetString(inst.NewTriggerId()));
    return answers;
}

} // namespace

TEST(FreshValues, AreWhatEveryEventLeavesBehind)
{
    const int first = CountFromEnvironment("FIRST_SEED", 1), count = CountFromEnvironment("NETWORKS", 200);
    for (int seed = first; seed < first + count; ++seed) {
        CSynth synth(GetComponentFactory());
        Network network(synth, seed);
        for (int event = 0; event < 8; ++event) {
            network.TypeSomething();
            const StringArray seen = network.Look();
            const Journey::Cause cause;
            ASSERT_EQ(seen, network.AskAnew()) << "seed " << seed << ", event " << event << '\n' << Outline(synth);
        }
    }
}

TEST(FreshValues, AreThoseOfEveryKindAndOfItsFile)
{
    for (const Kind kind : HarmlessKinds()) {
        for (int in = 0, count = 1; in < count; ++in) {
            CSynth synth(GetComponentFactory());
            const Recipe root(synth);
            const Ingredient inst = root.Add(kind), source = root.Add(K::String);
            if (count = inst->InputCount(); in == count || !HasText(inst->In(in)))
                continue;
            SCOPED_TRACE(inst->GetName() + ", " + inst->In(in).GetName());

            // One box hears of an event before the component does, the other from it.
            const Ingredient early = root.Add(K::String), late = root.Add(K::String);
            source >> early;
            for (const auto& input : inst->Inputs())
                if (const int index = input->GetIndex(); HasText(*input))
                    (index == in ? source : root.Add(K::String).Holding("2")) >> inst[index];
            for (const auto& output : inst->Outputs())
                for (const Ingredient& box : {early, late})
                    if (HasText(*output))
                        inst[output->GetIndex()] >> box;

            const auto check = [&](const char* event) {
                if (!IsAmong(kSilent, kind)) {
                    for (const Ingredient& box : {early, late})
                        EXPECT_EQ(box->PropGetValues().front(), box->In(0).GetString(synth.NewTriggerId())) << event;
                }
                if (!IsAmong(kForgetful, kind)) {
                    const auto again = LoadModuleFile(SaveModuleFile(*root, {}), GetComponentFactory()).synth;
                    EXPECT_EQ(Answers(*inst), Answers(*again->Root().Insts().front())) << event;
                }
            };
            for (const char* text : {"1", "3"}) {
                source->PropSetValues({text});
                check(text);
            }
            root->Contents().DeleteLink(*inst->In(in).Links().front());
            check("unlinked");
        }
    }
    TakeMessages();
}

TEST_F(SchematicTest, WholeNumbersStayWholeHoweverOftenAndByWhateverWayTheyAreRead)
{
    const auto number = root.Add(K::Int), bus = root.Add(K::String).Holding("a") >> root.Add(K::BusCreate);
    number >> bus[1];
    const auto extract = root.Add(K::String).Holding("a") >> root.Add(K::BusExtract);
    bus >> extract[1];
    const auto shown = extract >> root.Add(K::Int), formatted = root.Add(K::FormatString);
    root.Add(K::String).Holding("%d") >> formatted[1];
    number >> formatted;
    Ingredient sum = number;
    for (int doubling = 0; doubling < 12; ++doubling) {
        const auto add = root.Add(K::IntAdd);
        sum >> add[0];
        sum >> add[1];
        sum = add;
    }
    const auto product = sum >> root.Add(K::Int);

    number->PropSetValues({"123457"});
    EXPECT_EQ(product->PropGetValues().front(), "505679872");
    number->PropSetValues({"123456789"});
    EXPECT_EQ(shown->PropGetValues().front(), "123456789");
    EXPECT_EQ(formatted->Out(0).GetString(synth.NewTriggerId()), "123456789");
}

TEST_F(SchematicTest, AnotherTypeOfAPortIsToldBehindIt)
{
    const Recipe module = root.Module();
    const auto port = module.Input(ConnectorType::Float), shown = port >> module.Add(K::Float);
    root.Add(K::Float).Holding("2.5") >> module;
    port->SetOutputType(0, ConnectorType::Int);
    EXPECT_EQ(shown->PropGetValues().front(), "2");
}

TEST_F(SchematicTest, AnotherTypeOfASelectorIsToldBehindIt)
{
    const auto selector = root.Add(K::Selector), bus = selector >> root.Add(K::BusExtract);
    EXPECT_EQ(bus->OutputCount(), 0); // for no name
    selector >> root.Add(K::Float);
    EXPECT_EQ(bus->OutputCount(), 1); // for "0"
}

TEST_F(SchematicTest, ASpectrumIsThatOfItsInputAfterALoadToo)
{
    const auto display = root.Add(K::String).Holding("1,0,-1,0,1,0,-1,0") >> root.Add(K::FftDisplay);
    const auto again = Reloaded();
    const float peak = display.As<SpectrumDisplay>().GetPeakFrequency();
    EXPECT_GT(peak, 10'000);
    EXPECT_EQ(dynamic_cast<SpectrumDisplay&>(*again->Root().FindChildByKind(K::FftDisplay)).GetPeakFrequency(), peak);
}
