#pragma once

#include "model/module/module_resource.h"
#include "model/properties/prop_object.h"

/// Makes a component one that the user can offer as a row on the properties panel of a module around it. The component
/// overrides PropReadRow to hear from the row, and tells Row() when its value changes.
template <class Base>
class WithProperty : public Base {
public:
    bool KeepsWhenUnlinked() const override { return true; }
    bool PropIsEditable() const override { return true; }
    bool PropIsShown() const override { return m_row.IsOpen(); }
    CInstCustom* PropGetDialog() const override { return m_row.GetTarget(); }
    void PropToggle() override { m_row.Toggle(); }
    void PropCreate() override { m_row.CreateTarget(); }

    void Register() override { m_row.FollowOwner(); }
    void Unregister() override { m_row.FollowOwner(); }

    void SaveExtra(ArchiveWriter& archive) override
    {
        Base::SaveExtra(archive);
        m_row.Save(archive);
    }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        Base::LoadExtra(archive, version);
        m_row.LoadOpenFlag(archive);
        m_row.LoadBinding(archive, version);
    }

protected:
    template <class... More>
    WithProperty(const Placement& placement, ModuleResource row, const More&... more)
        : Base(placement, more...), m_row(*this, row)
    {
    }

    CPropObject& Row() { return m_row; }

private:
    CPropObject m_row;
};

/// A property in a standard box.
class CInstProperty : public WithProperty<CInst> {
protected:
    CInstProperty(const Placement& placement, ModuleResource row) : WithProperty(placement, row) {}

    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
};

/// The lobe with a "P" that hangs from the lower right corner of a property's body, given on the grid.
void DrawPanelMark(Graphics& graphics, float zoom, PointF corner, Colour colour);
