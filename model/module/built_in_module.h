#pragma once

#include "model/module/module_resource.h"

/// A component that is a built-in module within, and an ordinary one from outside: it is drawn from its symbol,
/// and its record holds nothing of what is inside. The module must have a port for each of the symbol's pins.
class CInstCustomPrimitive : public CInstCustom {
public:
    CInstCustom* AsModule() override { return nullptr; }

    void Draw(Graphics& graphics, float zoom) override { CInst::Draw(graphics, zoom); }
    void DrawSymbol(Graphics& graphics, float zoom, Point at) override { CInst::DrawSymbol(graphics, zoom, at); }
    Rect GetRect(float zoom) const override { return CInst::GetRect(zoom); }
    bool IsSizeable() const override { return false; }
    /// The connectors stay where the symbol has its pins.
    void RecalcSize() override;

    void SaveBin(ArchiveWriter& archive) override { CInst::SaveBin(archive); }
    void LoadBin(ArchiveReader& archive, int version) override { CInst::LoadBin(archive, version); }
    void SaveExtra(ArchiveWriter&) override {}
    void LoadExtra(ArchiveReader&, int) override {}

protected:
    CInstCustomPrimitive(const Placement& placement, ModuleResource id);
};
