#pragma once

#include "components/gui/edits/edit_base.h"

/// A box with a spinner at its right end. Dragging that up and down changes the number; dragging sideways as well
/// changes by how much.
class NumberEdit : public CInstEditBase {
public:
    using CInstEditBase::CInstEditBase;

protected:
    /// What one step is worth, so far to the right of the press. `round` asks for a power of ten.
    virtual float GetStepSize(float sideways, bool round) const = 0;
    virtual double GetNumber() const = 0;
    virtual void SpinTo(double start, float downwards) = 0;

private:
    struct Spin {
        Spin(NumberEdit& box, PointF press) : edit(box), press(press), start(box.GetNumber()) {}

        UserEdit edit;
        PointF press;
        double start;
        float stepSize = 0;
    };

    void Draw(Graphics& graphics, float zoom) override;
    std::optional<int> HitTestEdit(PointF at) override
    {
        return IsOnSpinner(at) ? BodyCursor::kHand : BodyCursor::kText;
    }
    void OnSchematicClick(CMouseMsg& message) override;
    void Unregister() override;
    float GetSpinnerWidth() const override { return 1; }

    RectF GetSpinner() const;
    bool IsOnSpinner(PointF at) const { return GetSpinner().Contains(at) && !IsSeenThroughReference(); }
    void DragValue(const CMouseMsg& message);

    std::optional<Spin> m_spin;
};

class CInstEditInt : public NumberEdit {
public:
    using NumberEdit::NumberEdit;

private:
    int R2L_GetInt(int id, int out) override { return m_value; }
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override;
    void SetText(const std::string& text) override;
    void Read(CInstInput& input, int id) override { SetValue(input.GetInt(id)); }

    float GetStepSize(float sideways, bool round) const override;
    double GetNumber() const override { return m_value; }
    void SpinTo(double start, float downwards) override;

    void SetValue(int value);

    int m_value = 0;
    std::optional<std::string> m_typed; ///< stays in the box as it was typed, until another value comes
};

class CInstEditFloat : public NumberEdit {
public:
    using NumberEdit::NumberEdit;

private:
    float R2L_GetFloat(int id, int out) override { return m_value; }
    /// With as many digits as it takes to get the same number back.
    StringArray PropGetValues() const override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override;
    void SetText(const std::string& text) override;
    void Read(CInstInput& input, int id) override { m_value = input.GetFloat(id); }

    float GetStepSize(float sideways, bool round) const override;
    double GetNumber() const override { return m_value; }
    void SpinTo(double start, float downwards) override { m_value = start - downwards; }

    float m_value = 0;
};
