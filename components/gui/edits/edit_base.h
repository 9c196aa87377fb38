#pragma once

#include "components/gui/edits/property_record.h"
#include "model/inst.h"

/// A box on the schematic that holds one value and shows it as text. A trigger at its input replaces the value.
class CInstEditBase : public CInst {
public:
    using CInst::CInst;

    /// As if the first of the values had been typed into the box.
    bool PropSetValues(const StringArray& values) override;
    StringArray PropGetValues() const override { return {GetText()}; }

    std::optional<std::string> GetRefVarText() const override;

    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void Draw(Graphics& graphics, float zoom) override;
    void DrawAt(Graphics& graphics, PointF pixel, float zoom) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void L2R_Trigger(int id, int in) override;

protected:
    virtual std::string GetText() const = 0;
    virtual void SetText(const std::string& text) = 0;
    virtual void ReadInput(int id) = 0;

    void SendValue(int id);
    /// Before a pull is answered: when a trigger is fanning out, the puller may have had it before this box has.
    void CatchUp(int id);

    /// The kinds whose text each reference to their module has a copy of.
    bool IsInReferenceMode() const;

private:
    std::string GetShownText() const;
    void SetBoxWidth(float width);

    float m_boxWidth = 10;
    PropertyRecord m_property;
    int m_lastSendId = -1;
    OncePerId m_pull;
};
