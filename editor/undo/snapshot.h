#pragma once

#include "model/file/record_context.h"
#include "model/module/module.h"
#include "model/wiring/link.h"

#include <unordered_map>

/// What a component holds, as its record has it.
struct InstContent {
    Bytes record;
    std::vector<size_t> numbers; ///< in the record: see ArchiveWriter
    RecordContext context{.purpose = RecordContext::Purpose::Undo};

    /// Reads it anew, into the memory that it has.
    void Read(CInst& inst);
    bool operator==(const InstContent&) const = default;
};

/// A link by value. Connectors come and go with their links, so the link itself can't be kept for later.
struct LinkState {
    /// A module's connector moves in the list when its port does, so it is named as the outside of that port.
    struct End {
        static constexpr int kOutside = -1;
        CInst* inst;
        int connector;
        bool operator==(const End&) const = default;
    };

    End start, end;
    CLink::Orders orders;
    std::vector<Point> bends;

    static LinkState Of(const CLink& link);
    bool JoinsTheSameAs(const LinkState& other) const { return start == other.start && end == other.end; }
    bool operator==(const LinkState&) const = default;
};

/// All that an edit can change about one component.
struct InstState {
    WeakRef<CInst> inst;
    Point pos;
    std::string label;
    InstContent content;
    StringArray values;               ///< that the user can type. The content tells of them too
    std::vector<ConnectorType> types; ///< of the inputs, then the outputs
    // Of a module:
    InstList children;
    std::vector<LinkState> links;

    /// Reads it anew, into the memory that it has. `known` is an earlier one of the same component, or null.
    void Read(CInst& inst, const InstState* known);
    /// Calls with each field in which the two differ. Answers whether there was one.
    template <class Visit>
    bool ForEachDifference(const InstState& other, Visit visit) const
    {
        const auto differs = [&](auto... fields) {
            return (int(this->*fields != other.*fields && (visit(fields), true)) + ...) > 0;
        };
        return differs(&InstState::pos, &InstState::label, &InstState::content, &InstState::values, &InstState::types,
                       &InstState::children, &InstState::links);
    }
};

/// The state of every component of a living schematic.
using Snapshot = std::unordered_map<const CInst*, InstState>;

/// How far from a module something can have changed.
enum class Reach { Everything, Children };

/// The states that differ between two moments. A component that was added in between is only in `after`, a removed one
/// only in `before`.
struct StateChanges {
    Reach reach;
    Snapshot before, after;
};

StateChanges ChangesSince(const Snapshot& then, CInstCustom& module, Reach reach = Reach::Everything);
/// Copies only what has changed since the snapshot was taken, which may also be empty.
void BringUpToDate(Snapshot& snapshot, CInstCustom& module, Reach reach = Reach::Everything);

/// What follows from a change of a schematic. Any of it may set off triggers.
struct Aftermath {
    std::function<void()> wireUp = [] {};  ///< once the components and links are in place
    std::function<void()> compile = [] {}; ///< once their types are
    std::function<void()> adapt = [] {};   ///< once the values are back: what now is chosen otherwise
};

/// Brings the living components to the states of a snapshot, and touches only what differs. What the new links and the
/// aftermath overwrite is put back. No file is saved and no program is run once more for it.
void Restore(CInstCustom& module, const Snapshot& goal, const Aftermath& aftermath, Reach reach = Reach::Everything);
