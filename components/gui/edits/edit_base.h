#pragma once

#include "model/editing/text_field.h"
#include "model/editing/typing.h"
#include "model/properties/property.h"

/// A box on the schematic that holds one value and shows it as text. The user types into it, here or in its row on a
/// properties panel, and a trigger at its input replaces the value.
class CInstEditBase : public WithTextField<CInstProperty> {
public:
    explicit CInstEditBase(const Placement& placement, ModuleResource row = ModuleResource::EditControl);

    /// As if the first of the values had been typed into the box.
    bool PropSetValues(const StringArray& values) override;
    StringArray PropGetValues() const override { return {GetText()}; }
    void PropReadRow(int id) override;
    bool PropIsMultiLine() const override { return true; }
    std::optional<std::string> GetRefVarText() const override;

    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void Draw(Graphics& graphics, float zoom) override;

    void Unregister() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void L2R_Trigger(int id, int in) override;

protected:
    virtual std::string GetText() const = 0;
    virtual void SetText(const std::string& text) = 0;
    virtual void Read(CInstInput& input, int id) = 0;

    /// To the output, the row and the picture.
    void SendValue(int id);

    /// The kinds whose text each reference to their module has a copy of.
    bool IsInReferenceMode() const;
    /// Whether the box now shows such a copy.
    bool IsSeenThroughReference() const;

    RectF GetField() const override;
    /// What of the field's width the editor leaves free.
    virtual float GetSpinnerWidth() const { return 0; }

private:
    void OpenEditor(std::optional<Point> caret) override;
    void OnEditChange(const std::string& text);
    void SendToOutput(int id);
    std::string GetShownText() const;
    void SetBoxWidth(float width);

    float m_boxWidth;
    int m_lastSendId = -1;
    Typing m_typing{*this};
};
