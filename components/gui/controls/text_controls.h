/// The controls that show one line of text on a front panel, and let the user change it.
#pragma once

#include "components/gui/drawing/primitive.h"
#include "model/editing/typing.h"
#include "model/texts/typed_texts.h"

/// Draws the text into its area, and opens a widget there when it is clicked.
class TextControl : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;
    bool KeepsWhenUnlinked() const override { return true; }

protected:
    enum { kFont = 2, kTextColour, kBackColour };
    enum { kTextOut = 1 };

    /// Where the area is on the screen, and how text looks there.
    struct Field {
        Window& window;
        RectF pixels;
        TextLook look;
    };

    virtual void Open(const Field& field) = 0;
    /// Tells those downstream of a new text.
    virtual void SendChange() = 0;

    /// Does nothing while the panel isn't in sight.
    void OpenInWindow();
    bool Contains(PointF point) const;

    std::string m_text;

private:
    void Paint(int id, const DrawRequest& request, const RectF& box) override;
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;
    bool L2R_HitTest(int id, PointF point, int in) override;
    std::string R2L_GetString(int id, CInstReference*, int out) override { return out == kTextOut ? m_text : ""; }

    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override { return {m_text}; }
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    TextLook GetLook(int id, float areaHeight, float zoom) const;
};

/// "Edit Control".
class CInstGuiEdit : public TextControl {
public:
    using TextControl::TextControl;

private:
    enum { kSet = 5, kOnlyOnFinish, kStart };
    enum { kIsEditing = 2 };

    void Open(const Field& field) override;
    void SendChange() override { Out(kTextOut).SendTrigger(NewTriggerId()); }

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return in != kStart; }
    bool R2L_GetBoolean(int id, int out) override { return out == kIsEditing && m_typing.IsOpen(); }
    std::optional<int> L2R_GetMouseCursor(int id, PointF point, int in) override;
    void Unregister() override { m_typing.End(); }

    OncePerId m_set;
    Typing m_typing{*this};
};

/// "Popup List Control".
class CInstGuiPopupList : public TextControl {
public:
    using TextControl::TextControl;
    bool KeepsWhenUnlinked() const override { return false; }
    bool RecordHolds(int in) const override { return in == kSet; }

private:
    enum { kList = 5, kRows, kSet };
    enum { kIndexOut = 2 };

    void Open(const Field& field) override;
    void SendChange() override;

    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override { return out == kIndexOut ? std::max(FindSelected(), 0) : 0; }
    /// Without choosing anew: the list may yet be on its way.
    void Refresh() override { ReadItems(); }
    void ReadItems() { m_items = ParseListText(In(kList).GetString(NewTriggerId())); }

    void OnListSelection(const std::string& text);
    /// -1 when the text isn't among the items.
    int FindSelected();

    StringArray m_items;
};
