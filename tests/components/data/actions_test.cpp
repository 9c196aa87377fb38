// Counters, stores and gates end as in a plain model, whatever ways an event takes, and whatever is looked at
// meanwhile. FIRST_SEED, NETWORKS and COMPONENTS choose the schematics.

#include "support/schematic.h"

#include "model/file/outline.h"
#include "platform/text/text.h"
#include "support/fixtures.h"

#include <numeric>
#include <random>

namespace {

using K = Kind;

constexpr K kKinds[] = {K::Int,      K::IntAdd,        K::Counter,      K::IntSampleAndHold, K::FloatSampleAndHold,
                        K::IntArray, K::IntArrayGetAt, K::TriggerSwitch};
enum { kCount, kReset };                        // of a Counter
enum { kHeld, kSample };                        // of a sample and hold
enum { kPassed, kOpen };                        // of a Trigger Switch
enum { kValue, kIndex, kSet, kClear, kAssign }; // of an array
enum { kArray, kIndexToGet, kGet };             // of a Get At
enum { kEntries, kChanged, kSize };             // an array's outputs

/// What an event does, told as simply as it can be: values are worked out anew whenever they are asked for, and a
/// trigger goes down the links in their order. What it makes a component do is an event of its own.
class Model {
public:
    struct End {
        int part, connector;
        bool operator==(const End&) const = default;
    };

    int Add(K kind, int inputs, int outputs)
    {
        m_parts.push_back({kind, std::vector<std::vector<End>>(inputs), std::vector<std::vector<End>>(outputs)});
        return m_parts.size() - 1;
    }

    /// False when they are linked already.
    bool Link(End from, End to)
    {
        std::vector<End>& sources = m_parts[to.part].sources[to.connector];
        if (std::ranges::count(sources, from) > 0)
            return false;
        sources.push_back(from);
        m_parts[from.part].targets[from.connector].push_back(to);
        return true;
    }

    void Type(int box, int value)
    {
        m_parts[box].value = value;
        Send(box, 0, ++m_lastEvent);
    }

    int Value(End output) const
    {
        const Part& part = m_parts[output.part];
        if (part.kind == K::IntAdd || (part.kind == K::Int && !part.sources[0].empty()))
            return std::accumulate(part.sources.begin(), part.sources.end(), 0,
                                   [&](int sum, const auto& sources) { return sum + Sum(sources); });
        return output.connector == kSize ? part.entries.size() : part.value;
    }

    const IntArray& Entries(int array) const { return m_parts[array].entries; }
    /// Then it is of no use any more.
    bool IsTooBig() const { return m_isTooBig; }

private:
    struct Part {
        K kind;
        std::vector<std::vector<End>> sources, targets; ///< by connector
        int value = 0;
        IntArray entries;
        int lastEvent = -1;
    };

    int Sum(const std::vector<End>& sources) const
    {
        int sum = 0;
        for (const End& source : sources)
            sum += Value(source);
        return sum;
    }

    int SumOfEntries(const std::vector<End>& arrays, int index) const
    {
        int sum = 0;
        for (const End& array : arrays)
            sum += HasIndex(Entries(array.part), index) ? Entries(array.part)[index] : 0;
        return sum;
    }

    void Send(int from, int output, int event)
    {
        for (const End& target : m_parts[from].targets[output])
            Take(target, event);
    }

    void Take(End input, int event)
    {
        Part& part = m_parts[input.part];
        const auto read = [&](int in) { return Sum(part.sources[in]); };
        const auto isRepeat = [&] { return std::exchange(part.lastEvent, event) == event; };
        const auto tell = [&](std::initializer_list<int> outputs) {
            const int action = ++m_lastEvent;
            for (const int output : outputs)
                Send(input.part, output, action);
        };
        switch (part.kind) {
        case K::Int: Send(input.part, 0, event); break;
        case K::IntAdd:
            if (!isRepeat())
                Send(input.part, 0, event);
            break;
        case K::Counter:
            part.value = input.connector == kReset ? 0 : part.value + 1;
            tell({0});
            break;
        case K::IntSampleAndHold:
        case K::FloatSampleAndHold:
            if (input.connector != kSample || (part.kind == K::IntSampleAndHold && isRepeat()))
                break;
            part.value = read(kHeld);
            tell({0});
            break;
        case K::TriggerSwitch:
            if (input.connector == kPassed && !isRepeat() &&
                std::ranges::any_of(part.sources[kOpen], [&](const End& source) { return Value(source) != 0; }))
                tell({0});
            break;
        case K::IntArray:
            if (input.connector == kSet && Set(part.entries, read(kIndex), read(kValue)))
                tell({kEntries, kChanged, kSize});
            else if (input.connector == kSet)
                tell({kEntries, kChanged});
            if (input.connector == kClear) {
                part.entries.clear();
                tell({kEntries, kSize});
            }
            break;
        case K::IntArrayGetAt:
            if (input.connector != kGet)
                break;
            part.value = SumOfEntries(part.sources[kArray], read(kIndexToGet));
            tell({0, 1});
            break;
        default: break;
        }
    }

    static bool HasIndex(const IntArray& entries, int index) { return index >= 0 && index < std::ssize(entries); }

    /// Whether it grows.
    bool Set(IntArray& entries, int index, int value)
    {
        constexpr int kMostEntries = 1000;
        m_isTooBig |= index < 0 || index >= kMostEntries;
        const bool grows = !m_isTooBig && !HasIndex(entries, index);
        if (grows)
            entries.resize(index + 1);
        if (!m_isTooBig)
            entries[index] = value;
        return grows;
    }

    std::vector<Part> m_parts;
    int m_lastEvent = 0;
    bool m_isTooBig = false;
};

/// The model beside the components that it stands for.
class Network {
public:
    Network(unsigned seed, int size) : m_random(seed)
    {
        while (std::ssize(m_insts) < size) {
            const K kind = std::ssize(m_insts) < kBoxes ? K::Int : kKinds[Below(std::size(kKinds))];
            const Ingredient inst = m_insts.emplace_back(m_root.Add(kind));
            m_model.Add(kind, inst->InputCount(), inst->OutputCount());
        }
        std::vector<Model::End> inputs;
        for (int part = kBoxes; part < size; ++part)
            for (int in = 0; in < m_insts[part]->InputCount(); ++in)
                for (int links = CountLinks(m_insts[part]->GetKind(), in); links > 0; --links)
                    inputs.push_back({part, in});
        std::ranges::shuffle(inputs, m_random);
        for (const Model::End& input : inputs)
            Join(input);
    }

    void TypeSomething()
    {
        const int box = Below(kBoxes), value = Below(5);
        m_model.Type(box, value);
        if (!m_model.IsTooBig())
            m_insts[box].Holding(value);
    }

    bool IsTooBig() const { return m_model.IsTooBig(); }

    StringArray Expected() const
    {
        return Look(
            [&](int part) {
                return m_model.Value({part, 0});
            },
            [&](int part) { return m_model.Entries(part); });
    }

    StringArray Seen() const
    {
        return Look([&](int part) { return m_insts[part]->Out(0).GetInt(m_root->NewTriggerId()); },
                    [&](int part) { return *m_insts[part]->R2L_GetIntArray(m_root->NewTriggerId(), 0); });
    }

    std::string Describe() const { return Outline(m_root->GetSynth()); }

private:
    static constexpr int kBoxes = 2;

    int Below(int count) { return m_random() % count; }

    int CountLinks(K kind, int in)
    {
        if (kind == K::IntArray && in == kAssign)
            return 0;
        const bool clears = (kind == K::Counter && in == kReset) || (kind == K::IntArray && in == kClear);
        return clears ? Below(4) == 0 : 1 + (Below(8) == 0);
    }

    /// No trigger goes on from there, so that a link may lead back.
    bool IsDeadEnd(const Model::End& input) const
    {
        const K kind = m_insts[input.part]->GetKind();
        const bool isTrigger = m_insts[input.part]->In(input.connector).GetType() == ConnectorType::Trigger;
        return !isTrigger && kind != K::Int && kind != K::IntAdd;
    }

    void Join(const Model::End& input)
    {
        const ConnectorType type = m_insts[input.part]->In(input.connector).GetType();
        for (int tries = 0; tries < 40; ++tries) {
            const int from = Below(IsDeadEnd(input) ? m_insts.size() : input.part);
            CInst& source = *m_insts[from];
            CInstOutput& output = source.Out(Below(source.OutputCount()));
            const bool fits = type == ConnectorType::Trigger || output.GetType() == type ||
                              (type != ConnectorType::IntArray && output.IsControl());
            if (from == input.part || !fits || !m_model.Link({from, output.GetIndex()}, input))
                continue;
            m_root->Contents().AddLink(output, m_insts[input.part]->In(input.connector));
            return;
        }
    }

    StringArray Look(const std::function<int(int)>& value, const std::function<IntArray(int)>& entries) const
    {
        StringArray seen;
        for (int part = 0; part < std::ssize(m_insts); ++part) {
            std::string& text = seen.emplace_back(m_insts[part]->GetName());
            if (m_insts[part]->GetKind() != K::IntArray)
                text += Format(" %d", value(part));
            else
                for (const int entry : entries(part))
                    text += Format(" %d", entry);
        }
        return seen;
    }

    CSynth m_synth{GetComponentFactory()};
    Recipe m_root{m_synth};
    std::mt19937 m_random;
    std::vector<Ingredient> m_insts;
    Model m_model;
};

} // namespace

TEST(Actions, AreThoseOfAPlainModel)
{
    const int first = CountFromEnvironment("FIRST_SEED", 1), count = CountFromEnvironment("NETWORKS", 1000);
    const int size = CountFromEnvironment("COMPONENTS", 8);
    for (int seed = first; seed < first + count; ++seed) {
        Network network(seed, size);
        for (int event = 0; event < 8; ++event) {
            network.TypeSomething();
            if (network.IsTooBig())
                break;
            ASSERT_EQ(network.Seen(), network.Expected()) << "seed " << seed << ", event " << event << '\n'
                                                          << network.Describe();
        }
    }
}
