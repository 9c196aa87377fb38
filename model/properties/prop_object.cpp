#include "model/properties/prop_object.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/editing/user_edit.h"
#include "model/module/module_resource.h"
#include "model/properties/property_rows.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/files/archive.h"

namespace {

constexpr int kVersionWithBinding = 54;

Placement Nowhere(CInst& owner, Kind kind)
{
    return {owner.GetSynth(), nullptr, *GetSymbol(kind), {}};
}

/// Feeds one of the row's inputs from the owner.
class CInstAllInProp : public CInst {
public:
    CInstAllInProp(CInst& owner, CInstInput& input)
        : CInst(Nowhere(owner, Kind::ModuleInput)), m_owner(owner), m_link(Out(0), input)
    {
        Out(0).SetType(input.GetType());
    }

private:
    float R2L_GetFloat(int id, int) override { return m_owner.Out(0).GetFloat(id); }
    int R2L_GetInt(int id, int) override { return m_owner.Out(0).GetInt(id); }
    bool R2L_GetBoolean(int id, int) override { return m_owner.Out(0).GetBoolean(id); }
    std::optional<Colour> R2L_GetColor(int id, int) override { return m_owner.R2L_GetColor(id, 0); }

    std::string R2L_GetString(int id, CInstReference*, int) override
    {
        switch (const int input = m_link.End().GetIndex()) {
        case CPropObject::kValue: return m_owner.Out(0).GetString(id);
        case CPropObject::kLabel: return m_owner.GetLabel();
        case CPropObject::kUnits: return {};
        default: return m_owner.R2L_GetString(id, nullptr, input);
        }
    }

    CInst& m_owner;
    CLink m_link;
};

/// Tells the owner when the row's output changes.
class CInstAllOutProp : public CInst {
public:
    CInstAllOutProp(CInst& owner, CInstOutput& output)
        : CInst(Nowhere(owner, Kind::ModuleOutput)), m_owner(owner), m_link(output, In(0))
    {
        In(0).SetType(output.GetType());
    }

private:
    void L2R_Trigger(int id, int) override
    {
        const UserEdit edit(m_owner);
        m_owner.PropReadRow(id);
    }

    CInst& m_owner;
    CLink m_link;
};

} // namespace

struct CPropObject::Row {
    Row(CInst& owner, ModuleResource resource) : module(LoadModuleResource(resource, owner))
    {
        for (const auto& input : module->Inputs())
            inputs.push_back(std::make_unique<CInstAllInProp>(owner, *input));
        if (module->OutputCount() > 0)
            output.emplace(owner, module->Out(0));
    }

    ~Row() { module->SetLive(false); }

    std::unique_ptr<CInstCustom> module;
    std::vector<std::unique_ptr<CInstAllInProp>> inputs;
    std::optional<CInstAllOutProp> output;
};

CPropObject::CPropObject(CInst& owner, ModuleResource resource) : m_owner(owner), m_resource(resource) {}

CPropObject::~CPropObject() = default;

void CPropObject::Toggle()
{
    m_open = !m_open;
    if (!m_open)
        DestroyTarget();
    FollowOwner();
    m_owner.GetSynth().Service<PropertyRows>().Follow();
}

// The row's module

CInstCustom* CPropObject::GetTarget() const
{
    return m_row ? m_row->module.get() : nullptr;
}

void CPropObject::CreateTarget()
{
    if (!m_row) {
        m_row = std::make_unique<Row>(m_owner, m_resource);
        m_layout.ApplyTo(*m_row->module);
        FollowOwner();
    }
    m_layout.ApplyOrderTo(*m_row->module); // every relink numbers them anew, and a load would begin with these
}

void CPropObject::DestroyTarget()
{
    if (!CLink::IsAnyCarrying()) // the event may be passing through the row; it does no harm by staying
        m_row.reset();
}

void CPropObject::FollowOwner()
{
    const bool isShown = m_open && m_owner.IsLive();
    auto& properties = m_owner.GetSynth().Service<PropertyRows>().Properties();
    isShown ? properties.Add(*this) : properties.Remove(*this);
    if (m_row)
        m_row->module->SetLive(isShown);
}

void CPropObject::TriggerTarget(int id, RowInput input) const
{
    if (m_row && m_open)
        m_row->module->L2R_Trigger(id, input);
}

void CPropObject::FillTarget() const
{
    for (int input = m_row ? m_row->module->InputCount() : 0; input-- > 0;) // a list before the choice from it
        TriggerTarget(m_owner.NewTriggerId(), RowInput{input});
}

CInstInput& CPropObject::TargetValue() const
{
    return m_row->output->In(0);
}

// Its place on the panel

bool CPropObject::FindPlace(const std::vector<RectF>& taken)
{
    const bool isNew = m_layout.IsEmpty();
    if (!m_layout.IsComplete()) {
        CreateTarget();
        KeepLayout();
    }
    const bool hasMoved = m_layout.MoveClearOf(taken);
    if (hasMoved && m_row)
        m_layout.ApplyTo(*m_row->module);
    return isNew || hasMoved;
}

void CPropObject::KeepLayout()
{
    if (m_row)
        m_layout = RowLayout::Of(*m_row->module);
}

// The record

void CPropObject::Save(ArchiveWriter& archive) const
{
    const bool hasBinding = m_open || !m_layout.IsEmpty();
    archive.WriteBool(m_open);
    archive.WriteBool(hasBinding);
    if (hasBinding)
        m_layout.Save(archive);
}

void CPropObject::LoadOpenFlag(ArchiveReader& archive)
{
    m_open = archive.ReadBool();
}

void CPropObject::LoadBinding(ArchiveReader& archive, int version)
{
    const bool hasBinding = version >= kVersionWithBinding && archive.ReadBool();
    m_layout =
        hasBinding ? RowLayout::Load(archive, version, m_owner.GetKind() == Kind::TriggerButton ? 1 : 2) : RowLayout{};
    if (m_row) // undo has a living component read its record
        m_open && !m_layout.IsEmpty() ? m_layout.ApplyTo(*m_row->module) : DestroyTarget();
    FollowOwner();
}
