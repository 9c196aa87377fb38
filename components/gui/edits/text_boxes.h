/// The components that hold several lines of text.
#pragma once

#include "components/gui/edits/arriving_texts.h"
#include "model/editing/text_field.h"
#include "model/editing/text_pane.h"

/// A click opens the editor, and every key sends a trigger.
class TextBox : public WithTextField<CInst> {
public:
    using WithTextField::WithTextField;
    bool KeepsWhenUnlinked() const override { return true; }

protected:
    void DrawText(Graphics& graphics, float zoom, PointF at) { m_pane.Draw(graphics, zoom, at, GetField(), m_text); }
    /// For a text that wasn't typed.
    void Show(const std::string& text);

    TextPane m_pane{*this};
    std::string m_text;

private:
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return m_text; }
    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override { return {m_text}; }

    void Unregister() override { m_pane.Editor().End(); }
    void OpenEditor(std::optional<Point> caret) override;
};

/// "Text": a box of any size.
class CInstMultiLineEdit : public TextBox {
public:
    using TextBox::TextBox;

private:
    bool R2L_GetBoolean(int id, int out) override;
    void L2R_Trigger(int id, int in) override;
    void L2R_Midi(int id, const MidiMessage& message, int in) override;

    RectF GetField() const override { return {1, 0, m_size.width, m_size.height}; }
    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void Draw(Graphics& graphics, float zoom) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void SetFieldSize(SizeF size);

    SizeF m_size{10, 14};
};

/// "Multi-line Edit": a page of one size, which shows what arrives and doesn't pass it on.
class CInstEditML : public TextBox {
public:
    using TextBox::TextBox;

private:
    void L2R_Trigger(int id, int in) override { Show(In(0).GetString(NewTriggerId())); }

    RectF GetField() const override;
    void Draw(Graphics& graphics, float zoom) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
};
