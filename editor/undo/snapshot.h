#pragma once

#include "model/bitmaps/bitmap.h"
#include "model/file/attachments.h"
#include "model/module/module.h"
#include "platform/bytes.h"

#include <unordered_map>

/// What a component holds, as its record has it.
struct InstContent {
    Bytes record;
    std::vector<SharedBitmap> pictures; ///< that the record names by their places here
    Attachments attachments;            ///< likewise
    StringArray values;                 ///< that the user can type

    static InstContent Of(CInst& inst);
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
    int orderAtStart, orderAtEnd;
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
    std::vector<ConnectorType> types; ///< of the inputs, then the outputs
    // Of a module:
    InstList children;
    std::vector<LinkState> links;
    CInst* shownGui = nullptr; ///< of several, its record doesn't say which

    static InstState Of(CInst& inst);
};

/// The state of every component of a living schematic.
using Snapshot = std::unordered_map<const CInst*, InstState>;

Snapshot TakeSnapshot(CInstCustom& root);

/// What follows from every change of a schematic. Either may set off triggers.
struct Aftermath {
    std::function<void()> wireUp;  ///< once the components and links are in place
    std::function<void()> compile; ///< once their types are
};

/// Brings the living components to the states of a snapshot, and touches only what differs. What the new links and the
/// aftermath overwrite is put back. No file is saved and no program is run once more for it.
void Restore(CInstCustom& root, const Snapshot& goal, const Aftermath& aftermath);
