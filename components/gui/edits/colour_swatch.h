#pragma once

#include "model/properties/property.h"

/// "Colour": a swatch that opens the colour dialog.
class CInstColour : public CInstProperty {
public:
    explicit CInstColour(const Placement& placement) : CInstProperty(placement, ModuleResource::ColourControl) {}

private:
    std::optional<Colour> R2L_GetColor(int id, int out) override { return m_colour; }

    /// A colour's text: see typed_texts.h.
    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override;
    void PropReadRow(int id) override;
    void PropStartEdit() override;

    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
    bool IsClickArea(PointF at) override;
    void OnSchematicClick(CMouseMsg& message) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void SetColour(Colour colour, int id);

    Colour m_colour = kBlack;
    OncePerId m_change;
};
