#pragma once

#include "components/gui/edits/edit_base.h"
#include "model/messages/mouse_message.h"
#include "platform/files/archive.h"

/// A box that says "True" or "False", and changes its mind at every click.
class CInstEditBool : public CInstEditBase {
public:
    explicit CInstEditBool(const Placement& placement) : CInstEditBase(placement, ModuleResource::CheckBox) {}

private:
    bool R2L_GetBoolean(int id, int out) override { return m_value; }

    void OnSchematicClick(CMouseMsg& message) override
    {
        if (message.code == MouseCode::LeftDown)
            PropStartEdit();
    }

    void PropStartEdit() override
    {
        const UserEdit edit(*this);
        m_value = !m_value;
        SendValue(NewTriggerId());
    }

    bool PropIsMultiLine() const override { return false; }
    std::optional<int> HitTestEdit(PointF at) override { return BodyCursor::kHand; }

    void SaveExtra(ArchiveWriter& archive) override
    {
        CInstEditBase::SaveExtra(archive);
        archive.WriteBool(m_value);
    }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        CInstEditBase::LoadExtra(archive, version);
        m_value = archive.ReadBool();
    }

    std::string GetText() const override { return m_value ? "True" : "False"; }
    void SetText(const std::string& text) override { m_value = text == "True"; }
    void Read(CInstInput& input, int id) override { m_value = input.GetBoolean(id); }

    bool m_value = false;
};
