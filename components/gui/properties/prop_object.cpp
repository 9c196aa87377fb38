#include "components/gui/properties/prop_object.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/editing/user_edit.h"
#include "model/module/module_resource.h"
#include "model/synth.h"
#include "model/wireless/matching.h"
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
        m_owner.PropSetText(id);
    }

    CInst& m_owner;
    CLink m_link;
};

/// The nearest module around a component that has a properties panel, or else the one that holds it.
CInstCustom& HomeOf(const CInst& inst)
{
    for (CInstCustom* module = inst.GetParent(); module; module = module->GetParent())
        if (module->Panels().GetGui(PanelKind::Properties))
            return *module;
    return *inst.GetParent();
}

bool IsUnderOpenPanel(const CInst& inst)
{
    const CInstCustom* module = inst.GetParent();
    return module && (module->Panels().Shows(PanelKind::Properties) || IsUnderOpenPanel(*module));
}

/// Makes the rows that are missing within a module, and answers their owners.
InstList CallUpRows(CInstCustom& home)
{
    InstList owners;
    home.ForEachModule([&](CInstCustom& module) {
        for (const auto& child : module.Insts())
            if (child->PropIsShown() && !child->PropGetDialog())
                owners.push_back(child.get());
    });
    std::ranges::for_each(owners, &CInst::PropCreate);
    return owners;
}

} // namespace

void GatherRows(CInstCustom& home)
{
    const InstList calledUp = CallUpRows(home);
    GrowPanelToItsRows(home);
    for (CInst* owner : calledUp)
        IsUnderOpenPanel(*owner) ? owner->PropWrite() : owner->PropDestroy();
}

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
    if (!m_layout)
        FindFirstPlace();
    FollowPanel();
}

void CPropObject::FindFirstPlace()
{
    // The other rows must be there to be kept clear of, though the panel may be closed.
    CInstCustom& home = HomeOf(m_owner);
    const InstList calledUp = CallUpRows(home);
    PlaceBelowTheOthers(*m_row->module, home);
    std::ranges::for_each(calledUp, &CInst::PropDestroy);
}

void CPropObject::FollowPanel()
{
    if (m_open && IsUnderOpenPanel(m_owner)) {
        CreateTarget();
        m_owner.PropWrite();
    } else {
        DestroyTarget();
    }
    FollowOwner();
    RelinkWireless(m_owner.GetSynth(), kPropertiesChannel);
    m_owner.GetSynth().Redraw();
}

// The row

CInstCustom* CPropObject::GetTarget() const
{
    return m_row ? m_row->module.get() : nullptr;
}

void CPropObject::CreateTarget()
{
    if (m_row)
        return;
    m_row = std::make_unique<Row>(m_owner, m_resource);
    if (m_layout)
        m_layout->ApplyTo(*m_row->module);
    else
        m_layout.emplace();
    FollowOwner();
}

void CPropObject::DestroyTarget()
{
    if (!m_row || CLink::IsAnyCarrying()) // the event may be passing through the row; it does no harm by staying
        return;
    if (m_layout)
        m_layout = RowLayout::Of(*m_row->module);
    m_row.reset();
}

void CPropObject::FollowOwner()
{
    if (m_row)
        m_row->module->SetLive(m_open && m_owner.IsLive());
}

void CPropObject::TriggerTarget(int id, RowInput input) const
{
    if (m_row && m_open)
        m_row->module->L2R_Trigger(id, input);
}

CInstInput& CPropObject::TargetValue() const
{
    return m_row->output->In(0);
}

// The record

void CPropObject::Save(ArchiveWriter& archive) const
{
    archive.WriteBool(m_open);
    archive.WriteBool(m_layout.has_value());
    if (m_layout)
        (m_row ? RowLayout::Of(*m_row->module) : *m_layout).Save(archive);
}

void CPropObject::LoadOpenFlag(ArchiveReader& archive)
{
    m_open = archive.ReadBool();
}

void CPropObject::LoadBinding(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithBinding && archive.ReadBool()) // a button is its own label
        m_layout = RowLayout::Load(archive, version, m_owner.GetKind() == Kind::TriggerButton ? 1 : 2);
    else
        m_layout = m_open ? std::optional(RowLayout{}) : std::nullopt;

    // Undo has a living component read its record, and a copy may come into a module whose panel is open.
    if (m_row && m_layout)
        m_layout->ApplyTo(*m_row->module);
    if (!m_owner.GetSynth().IsLoading() && (m_row ? !m_open : m_open && IsUnderOpenPanel(m_owner)))
        FollowPanel();
}
