#pragma once

#include "components/gui/properties/row_layout.h"
#include "model/inst.h"

enum class ModuleResource;

/// Binds a component to its row on a properties panel. The row is a built-in module whose connectors lead to the owner:
/// its inputs are the owner's value, its label, its units and then its own texts; its output is what the user chose.
class CPropObject {
public:
    enum RowInput { kValue, kLabel, kUnits, kList };

    CPropObject(CInst& owner, ModuleResource resource);
    ~CPropObject();

    /// Whether the owner is a property.
    bool IsOpen() const { return m_open; }
    void Toggle();

    /// The row's module comes and goes with the panel, and its layout stays.
    CInstCustom* GetTarget() const;
    void CreateTarget();
    void DestroyTarget();
    /// The owner has become live, or stopped being so.
    void FollowOwner();

    /// Has the row read an input again.
    void TriggerTarget(int id, RowInput input = kValue) const;
    /// Where the owner reads the row's value, when its PropSetText is called.
    CInstInput& TargetValue() const;

    void Save(ArchiveWriter& archive) const;
    /// The record's two halves.
    void LoadOpenFlag(ArchiveReader& archive);
    void LoadBinding(ArchiveReader& archive, int version);

private:
    struct Row;

    void FindFirstPlace();
    /// Makes the row or drops it, as an open panel needs.
    void FollowPanel();

    CInst& m_owner;
    ModuleResource m_resource;
    bool m_open = false;
    std::optional<RowLayout> m_layout; ///< none before the first row; out of date while there is one
    std::unique_ptr<Row> m_row;
};

/// For a module that has just got a properties panel: the properties that it holds already come onto it.
void GatherRows(CInstCustom& home);
