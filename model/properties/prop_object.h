#pragma once

#include "model/inst.h"
#include "model/properties/row_layout.h"

enum class ModuleResource;

/// Binds a component to its row on a properties panel. The row is a built-in module whose connectors lead to the owner:
/// its inputs are the owner's value, its label, its units and then its own texts; its output is what the user chose.
///
/// The row exists only while it is visible; PropertyRows sees to that. Its layout stays.
class CPropObject {
public:
    enum RowInput : int { kValue, kLabel, kUnits, kList };

    CPropObject(CInst& owner, ModuleResource resource);
    ~CPropObject();

    CInst& GetOwner() const { return m_owner; }

    /// Whether the owner is a property.
    bool IsOpen() const { return m_open; }
    void Toggle();

    // The row's module

    CInstCustom* GetTarget() const;
    void CreateTarget();
    void DestroyTarget();
    /// The owner has become live, or stopped being so.
    void FollowOwner();

    /// Has the row read an input again, or all of them.
    void TriggerTarget(int id, RowInput input = kValue) const;
    void FillTarget() const;
    /// Where the owner reads the row's value, when its PropReadRow is called.
    CInstInput& TargetValue() const;

    // Its place on the panels that it reaches

    const RowLayout& GetLayout() const { return m_layout; }
    /// Moves a row that has no place yet, or lies on another, to one that is free. False when it could stay.
    bool FindPlace(const std::vector<RectF>& taken);
    /// The user has moved the row's views.
    void KeepLayout();

    void Save(ArchiveWriter& archive) const;
    /// The record's two halves.
    void LoadOpenFlag(ArchiveReader& archive);
    void LoadBinding(ArchiveReader& archive, int version);

private:
    struct Row;

    CInst& m_owner;
    ModuleResource m_resource;
    bool m_open = false;
    RowLayout m_layout;
    std::unique_ptr<Row> m_row;
};
