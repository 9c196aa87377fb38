#pragma once

#include "components/gui/displays/plot.h"
#include "model/inst.h"

/// A component whose body on the schematic is a resizable plot of an array of values.
class CInstDispBase : public CInst {
public:
    explicit CInstDispBase(const Placement& placement, const PlotStyle& style = {}) : CInst(placement), m_style(style)
    {
    }

    void Draw(Graphics& graphics, float zoom) override;
    Rect GetRect(float zoom) const override;

    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

protected:
    virtual std::span<const float> GetValues() const = 0;

    /// Grid lines and their labels, which lie between the panel and the curve.
    virtual void DrawGrid(const Plot& plot) const {}

private:
    void Resize(SizeF size);

    PlotStyle m_style;
    SizeF m_size{40, 20}; ///< grid squares
};
