#pragma once

#include "model/messages/mouse_message.h"
#include "model/properties/property.h"

/// A button on the schematic, which can be offered on a properties panel too.
class CInstButtonTrigger : public CInstProperty {
public:
    explicit CInstButtonTrigger(const Placement& placement) : CInstProperty(placement, ModuleResource::PushButton) {}

private:
    static constexpr int kVersionWithProperty = 59;
    static constexpr RectF kButton{1, 2, 2, 2};

    bool IsClickArea(PointF at) override { return kButton.Contains(at); }
    void PropReadRow(int id) override { Out(0).SendTrigger(id); }

    void OnSchematicClick(CMouseMsg& message) override
    {
        if (message.code == MouseCode::LeftDown)
            Out(0).SendTrigger(NewTriggerId());
    }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        if (version >= kVersionWithProperty)
            CInstProperty::LoadExtra(archive, version);
    }
};
