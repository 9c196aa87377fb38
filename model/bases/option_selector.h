#pragma once

#include "model/inst.h"

#include <set>

/// The base of components whose body is a list of options to click: devices, indexes, settings. It keeps the list and
/// the selection, and draws them. A subclass says what the options are and what selecting one does.
class CInstOptionSelector : public CInst {
public:
    static constexpr int kNone = -1;

    bool KeepsWhenUnlinked() const override { return true; }

    enum class Mode { Single, Multiple };
    /// A selection that is read from a record isn't announced: the schematic is still loading.
    enum class Notify { No, Yes };

    struct Look {
        Colour highlight{0xFFFF8080};
        Colour selected{0xFF600000};
        bool leftAligned = true;
        bool selectionLine = true; ///< from a single selection to the first output
        float textIndent = 0;
    };

    int GetOptionCount() const { return m_options.size(); }
    /// Empty for an option that there isn't.
    std::string GetOptionName(int option) const;
    virtual std::string GetEmptyText() const { return "<no options>"; }
    /// Builds the list anew.
    virtual void FillOptions() {}

    bool IsOptionSelected(int option) const { return m_selection.contains(option); }
    /// The first, or kNone.
    int GetSelection() const { return m_selection.empty() ? kNone : *m_selection.begin(); }
    int GetSelectionCount() const { return m_selection.size(); }
    /// A copy, so that a loop over it may select and deselect.
    std::set<int> SelectedOptions() const { return m_selection; }

    /// Only marks the option. kNone clears a single selection.
    void Select(int option);
    /// These also do what the option stands for, and may refuse.
    virtual void SelectAt(int option, Notify notify) { Select(option); }
    virtual void Deselect(int option);
    /// Such an option is grey, and neither a click nor a record selects it.
    virtual bool IsOptionBlocked(int option) { return false; }

    void ToggleOption(int option);
    /// What a click on its line in a menu does, which is no step for undo.
    void ToggleByHand(int option);
    void DeselectIfSelected(int option);

    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void Draw(Graphics& graphics, float zoom) override;
    bool IsClickArea(PointF at) override;
    void OnSchematicClick(CMouseMsg& message) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

protected:
    CInstOptionSelector(const Placement& placement, Mode mode, const Look& look);

    bool IsOption(int option) const { return option >= 0 && option < GetOptionCount(); }
    void SetOptions(StringArray names) { m_options = std::move(names); }
    void RenameOption(int option, std::string name) { m_options.at(option) = std::move(name); }

    /// In grid squares from the component's position: the middle of a row, and of the connectors beside it.
    static constexpr int RowCentre(int row) { return 2 * row + 3; }
    float GetBodyWidth() const { return m_width; }
    /// The body's height in grid squares.
    virtual int GetListRows() const;
    void RedrawList();

private:
    void SetBodyWidth(float width);
    void PlaceOutputs();
    /// In grid squares from the component's position.
    RectF GetRowRect(int option) const;

    void DrawOptionRow(int option, PointF at, Graphics& graphics, float zoom);
    void DrawOptionText(int option, const RectF& row, Graphics& graphics, float zoom);
    void DrawEmptyText(PointF at, Graphics& graphics, float zoom) const;
    void DrawRowText(std::string_view text, const Font& font, Colour colour, RectF box, float indent,
                     Graphics& graphics, float zoom) const;

    Mode m_mode;
    Look m_look;
    float m_width = 12;
    float m_height = 8; ///< only stored: the rows decide how high it is drawn
    StringArray m_options;
    std::set<int> m_selection; ///< may reach past the options
};
