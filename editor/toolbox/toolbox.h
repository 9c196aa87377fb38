#pragma once

#include "editor/toolbox/previews.h"
#include "editor/toolbox/shelves.h"
#include "editor/window/pane.h"
#include "editor/window/scroll_bar.h"
#include "platform/widgets/in_place_editor.h"

/// The pane on the left: a search field, the subjects, and the components to drag onto the paper.
class Toolbox final : public Pane {
public:
    static constexpr int kWidth = 272;

    explicit Toolbox(EditorWnd& editor);

    /// From now on the keys type into the field, until Enter places what was found: at the aim, if there is one.
    void StartSearch(std::optional<Point> aim = {});
    /// Called whenever the pointer is outside the toolbox. Does nothing while the search is being typed.
    void ForgetAim();

    void Paint(Graphics& graphics) override;
    void OnMouse(const MouseEvent& event) override;
    Tip GetTip(Point pixel) override;

private:
    Rect GetField() const;
    /// Of the field, where the query stands.
    Rect GetQueryLine() const;
    /// One for each shelf; none while the list is that of a search.
    std::vector<Rect> GetChips() const;
    /// Between the field and what was found; empty without a remark.
    Rect GetRemark() const;
    Rect GetList() const;
    Rect GetRow(int index) const;
    /// -1 for none.
    int RowAt(Point pixel) const;
    ScrollBar GetScrollBar() const;

    /// What was found stays in the list, unless it was placed or given up.
    void EndSearch(EditEnd how);
    void SetQuery(std::string query);
    void ScrollTo(float position);
    void Light(int row);
    void Step(const KeyEvent& key);
    void PlaceLit();
    void Press(const MouseEvent& event);

    void PaintField(Graphics& graphics) const;
    void PaintRow(Graphics& graphics, int index);

    ComponentPreviews m_previews;
    std::string m_query;
    std::unique_ptr<InPlaceEditor> m_search; ///< while it is typed
    std::optional<Point> m_aim;              ///< of the search, also for a double click in the list that ends it
    size_t m_shelf = 0;
    Symbols m_listed;
    std::string m_remark;
    int m_lit = -1;
    int m_scroll = 0;
    bool m_holdsScrollBar = false;
};
