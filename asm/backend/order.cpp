#include "asm/backend/order.h"

#include <algorithm>
#include <climits>
#include <ranges>
#include <utility>

namespace backend {

namespace {

/// Nodes don't move further than this, or there would be more values under way than the caches like.
constexpr int kWindow = 200;
/// On average: it is long when it runs, and then the work behind it should have other things to do meanwhile.
constexpr int kRegionCycles = 32;

class Orderer {
public:
    explicit Orderer(const Graph& graph) : m_graph(graph) {}

    Schedule Run() &&
    {
        m_schedule.valueCount = m_graph.Size();
        SortOutSlots();
        m_facts.resize(m_graph.Size());
        FindWhatIsNeeded();
        FindWhatVaries();
        for (const Region& region : m_graph.regions)
            FindWhatToSkip(region);
        ListWork();
        SortByTime();
        WriteLoop();
        ChooseResidents();
        return std::move(m_schedule);
    }

private:
    struct Facts {
        bool isNeeded = false;
        bool varies = false;
        Value lastUser = kNoValue; ///< in the graph
        Value follows = kNoValue;  ///< the access to memory that it must not overtake
        const Region* skippedIn = nullptr;
        Value leader = kNoValue;         ///< of the nodes that move as one: itself, unless it is skipped
        int earliest = 0, due = INT_MAX; ///< of a leader, in cycles
        int place = -1, placeOfLastUse = -1;
        bool isCopied = false, isMergedInPlace = false;
    };

    bool IsSource(Value value) const { return m_graph[value].op == Op::Slot || m_graph[value].op == Op::Constant; }

    void ForEachOperand(Value value, auto visit) const
    {
        for (const Value operand : m_graph[value].Operands())
            if (operand != kNoValue)
                visit(operand);
    }

    // ---- What is to be done, and how often --------------------------------------------------------------------------

    void SortOutSlots()
    {
        for (const Slot& slot : m_graph.slots) {
            if (slot.after == kNoValue || slot.after == slot.before)
                continue;
            m_schedule.results.push_back({slot, slot.after});
            if (!slot.isSteady)
                m_changing.push_back(slot.before);
        }
    }

    void FindWhatIsNeeded()
    {
        const auto need = [&](Value value, Value user) {
            m_facts[value].isNeeded = true;
            m_facts[value].lastUser = std::max(m_facts[value].lastUser, user);
        };
        for (const Schedule::Result& result : m_schedule.results)
            need(result.value, m_graph.Size());
        if (m_graph.change != kNoValue)
            need(m_graph.change, m_graph.Size());

        for (Value value = m_graph.Size() - 1; value >= 0; --value) {
            const Node& node = m_graph[value];
            m_hasStores |= node.op == Op::Scatter;
            m_facts[value].isNeeded |= node.op == Op::Scatter || node.op == Op::Output;
            if (m_facts[value].isNeeded)
                ForEachOperand(value, [&](Value operand) { need(operand, value); });
        }
    }

    void FindWhatVaries()
    {
        for (const Value slot : m_changing)
            m_facts[slot].varies = true;
        Value lastAccess = kNoValue;
        for (Value value = 0; value < m_graph.Size(); ++value) {
            const Op op = m_graph[value].op;
            Facts& facts = m_facts[value];
            facts.leader = value;
            if (!facts.isNeeded)
                continue;
            const bool keepsItsTurn = m_hasStores && TraitsOf(op).lanes == Lanes::Memory;
            if (keepsItsTurn)
                facts.follows = std::exchange(lastAccess, value);
            facts.varies |= keepsItsTurn || op == Op::Counter || op == Op::Output;
            ForEachOperand(value, [&](Value operand) { facts.varies |= m_facts[operand].varies; });

            if (IsSource(value))
                m_schedule.sources.push_back(value);
            else if (!facts.varies)
                m_schedule.once.push_back(Compute(value));
        }
    }

    bool IsWork(Value value) const { return m_facts[value].isNeeded && m_facts[value].varies && !IsSource(value); }

    /// Not all of a region can be skipped: a node that was first made there may be found again by the code behind it.
    void FindWhatToSkip(const Region& region)
    {
        std::vector<Value> skipped;
        for (Value value = region.end - 1; value >= region.begin; --value) {
            if (!IsWork(value))
                continue;
            const auto keep = [&](Value operand) { m_facts[operand].lastUser = m_graph.Size(); };
            if (value >= region.selects)
                keep(m_graph[value].a);
            if (value >= region.selects || m_facts[value].lastUser < region.end)
                skipped.push_back(value);
            else
                ForEachOperand(value, keep);
        }
        if (std::ssize(skipped) < Region::kFewestNodes)
            return;
        for (const Value value : skipped) {
            m_facts[value].skippedIn = &region;
            m_facts[value].leader = skipped.front();
        }
    }

    // ---- In which order ---------------------------------------------------------------------------------------------

    /// In an order that would do, with what is skipped together.
    void ListWork()
    {
        for (Value value = 0; value < m_graph.Size(); ++value)
            if (IsWork(value))
                m_work.push_back(value);
        std::ranges::stable_sort(m_work, {}, [&](Value value) { return m_facts[value].leader; });
    }

    /// Visits the leaders that a node has to wait for, and says for how long.
    void ForEachWait(Value value, auto visit)
    {
        const Facts& facts = m_facts[value];
        const auto waitFor = [&](Value other) {
            if (other != kNoValue && IsWork(other) && m_facts[other].leader != facts.leader)
                visit(m_facts[m_facts[other].leader],
                      m_facts[other].skippedIn ? kRegionCycles : TraitsOf(m_graph[other].op).cycles);
        };
        ForEachOperand(value, waitFor);
        waitFor(facts.follows);
        if (facts.skippedIn)
            waitFor(facts.skippedIn->mask);
    }

    /// What nothing waits for comes as early as it can, and all else as late as that allows.
    void SortByTime()
    {
        for (int place = 0; const Value value : m_work) {
            Facts& own = m_facts[m_facts[value].leader];
            own.place = place++;
            ForEachWait(value, [&](Facts& other, int cycles) {
                own.earliest = std::max(own.earliest, other.earliest + cycles);
            });
        }
        for (const Value value : m_work | std::views::reverse) {
            Facts& own = m_facts[m_facts[value].leader];
            if (own.due == INT_MAX)
                own.due = own.earliest;
            ForEachWait(value, [&](Facts& other, int cycles) { other.due = std::min(other.due, own.due - cycles); });
        }
        std::ranges::stable_sort(m_work, {}, [&](Value value) {
            const Facts& leader = m_facts[m_facts[value].leader];
            return std::pair(leader.place / kWindow, leader.due);
        });
    }

    // ---- The loop ---------------------------------------------------------------------------------------------------

    /// Steps that come between the work, by the place that they precede.
    using Between = std::vector<std::vector<Step>>;

    void WriteLoop()
    {
        for (int place = 0; const Value value : m_work) {
            m_facts[value].place = place;
            ForEachOperand(value, [&](Value operand) { m_facts[operand].placeOfLastUse = place; });
            ++place;
        }
        Between between(m_work.size() + 1);
        CopyOldValues(between);
        CarryNewValues(between);

        std::vector<Step>& loop = m_schedule.loop;
        const Region* open = nullptr;
        for (size_t place = 0; place <= m_work.size(); ++place) {
            const Region* region = place < m_work.size() ? m_facts[m_work[place]].skippedIn : nullptr;
            if (open && region != open)
                loop.push_back({Step::Kind::Rejoin});
            loop.insert(loop.end(), between[place].begin(), between[place].end());
            if (region && region != open)
                BeginSkip(*region);
            if (place < m_work.size())
                loop.push_back(region && m_work[place] >= region->selects ? Merge(m_work[place])
                                                                          : Compute(m_work[place]));
            open = region;
        }
        loop.push_back(WithOne(Step::Kind::Repeat, m_graph.change));
    }

    /// The next place, or the one behind the region. A leader is the last of its region.
    int PlaceBehind(int place) const { return place < 0 ? 0 : m_facts[m_facts[m_work[place]].leader].place + 1; }

    /// In `x2 = x1; x1 = x;` the result of one slot is the old value of another, and must outlive it.
    void CopyOldValues(Between& between)
    {
        for (Schedule::Result& result : m_schedule.results) {
            const Value old = result.value;
            if (!IsSource(old) || !m_facts[old].varies)
                continue;
            m_facts[old].isCopied = true;
            result.value = m_schedule.valueCount++;
            between[PlaceBehind(m_facts[old].placeOfLastUse)].push_back(WithOne(Step::Kind::Copy, old, result.value));
        }
    }

    /// A slot takes its new value when there is one, and nothing needs the old any more.
    void CarryNewValues(Between& between)
    {
        for (auto& [slot, value] : m_schedule.results) {
            Facts& old = m_facts[slot.before];
            if (!old.isNeeded || !old.varies)
                continue;
            const Facts& source = m_facts[slot.after];
            if (source.skippedIn && m_graph[slot.after].a == slot.before && old.placeOfLastUse == source.place &&
                !old.isCopied) {
                old.isMergedInPlace = true;
                continue;
            }
            const int ready = IsSource(slot.after) ? (source.varies ? source.placeOfLastUse : -1) : source.place;
            between[PlaceBehind(std::max(ready, old.placeOfLastUse))].push_back(
                WithOne(Step::Kind::Carry, value, slot.before));
            value = slot.before;
        }
    }

    void BeginSkip(const Region& region)
    {
        for (Value value = region.selects; value < region.end; ++value)
            if (m_facts[value].skippedIn && !IsMergedInPlace(value))
                m_schedule.loop.push_back(WithOne(Step::Kind::Preset, m_graph[value].a, value));
        m_schedule.loop.push_back(WithOne(Step::Kind::Skip, region.mask));
    }

    bool IsMergedInPlace(Value select) const
    {
        const Value old = m_graph[select].a;
        return m_facts[old].isMergedInPlace && m_graph.slots[m_graph[old].number].after == select;
    }

    static Step WithOne(Step::Kind kind, Value operand, Value value = kNoValue)
    {
        return {kind, value, {operand, kNoValue, kNoValue}};
    }
    Step Compute(Value value) const { return {Step::Kind::Compute, value, m_graph[value].Operands()}; }
    Step Merge(Value select) const
    {
        const auto [old, merged, mask] = m_graph[select].Operands();
        return {Step::Kind::Merge, select, {kNoValue, merged, mask}, IsMergedInPlace(select) ? old : select};
    }

    // ---- Registers --------------------------------------------------------------------------------------------------

    /// A sample can't begin before the one before it has come round, and a way through memory adds to that.
    void ChooseResidents()
    {
        std::vector<std::pair<int, Value>> ranking;
        for (const auto& [slot, value] : m_schedule.results)
            if (value == slot.before)
                ranking.emplace_back(-CyclesRound(slot), slot.before);
        std::ranges::sort(ranking);
        std::ranges::copy(ranking | std::views::values, std::back_inserter(m_schedule.residents));
    }

    /// From its old value to its new one.
    int CyclesRound(const Slot& slot) const
    {
        if (slot.after < slot.before)
            return 0;
        std::vector<int> cycles(slot.after - slot.before + 1);
        cycles.front() = 1;
        for (Value value = slot.before + 1; value <= slot.after; ++value) {
            ForEachOperand(value, [&](Value operand) {
                if (int& own = cycles[value - slot.before]; operand >= slot.before && cycles[operand - slot.before])
                    own = std::max(own, cycles[operand - slot.before] + TraitsOf(m_graph[value].op).cycles);
            });
        }
        return cycles.back();
    }

    const Graph& m_graph;
    Schedule m_schedule;
    std::vector<Facts> m_facts;
    std::vector<Value> m_changing; ///< the Slot nodes that may differ from sample to sample
    std::vector<Value> m_work;     ///< the nodes that are computed for every sample
    bool m_hasStores = false;
};

} // namespace

Schedule Order(const Graph& graph)
{
    return Orderer(graph).Run();
}

} // namespace backend
