#pragma once

#include "engine/streams/stream_component.h"
#include "model/editing/user_edit.h"

/// Something to take hold of. Its centre is in fractions of the control's screen, its size in grid squares.
struct CDragShape {
    PointF centre;
    SizeF size;
    Colour colour{0x80FFFFFF};

    /// In grid squares of a screen of this size.
    RectF GetBox(SizeF screen) const;
};

/// A control in the schematic itself: a black screen with handles to drag. It has a few settings from 0 to 1, which
/// derived classes give to each voice that starts.
class HandleControl : public CInstDynBase2 {
protected:
    HandleControl(const Placement& placement, SizeF screen, FloatArray settings);

    /// Where they overlap, the first is taken.
    virtual std::vector<CDragShape> GetHandles() const = 0;
    /// Changes the settings; the point is in fractions of the screen, and may lie outside.
    virtual void DragHandle(int handle, PointF to) = 0;
    /// The line over the handles, in fractions of the screen with y upwards.
    virtual std::vector<PointF> GetValueLine() const = 0;

    float Setting(int index) const { return m_settings[index]; }
    void SetSetting(int index, float value);

    SizeF GetScreen() const { return m_screen; }
    void SetScreen(SizeF screen);
    void DrawScreen(Graphics& graphics, float zoom, PointF pixel) const;
    void SetWidth(Size size) override;

private:
    struct Grip {
        Grip(CInst& control, int handle) : edit(control), handle(handle) {}
        UserEdit edit;
        int handle;
    };

    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
    bool IsClickArea(PointF at) override { return HitShape(at).has_value(); }
    void OnSchematicClick(CMouseMsg& message) override;
    void Unregister() override { m_grip.reset(); }

    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    /// In grid squares from its position.
    std::optional<int> HitShape(PointF at) const;
    void Redraw() const;

    SizeF m_screen; ///< in grid squares
    FloatArray m_settings;
    std::optional<Grip> m_grip;
};
