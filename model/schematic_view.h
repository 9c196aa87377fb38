#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class CInst;
class CInstCustom;
class Window;

/// Pixels a grid square at 100 %.
inline constexpr float kNaturalZoom = 8;
/// What lies under a panel that paints no background.
inline constexpr Colour kPanelBackground{0xFFC8C8C8};

/// The window that shows a schematic, as far as the schematic knows it. Redraws are noted now and painted later.
class SchematicView {
public:
    virtual void RedrawAll() = 0;
    virtual void RedrawInst(const CInst& inst) = 0;
    virtual void RedrawRect(const Rect& pixels) = 0;
    /// Paints what has been noted, and handles no events meanwhile.
    virtual void PaintNow() = 0;

    virtual Size GetSize() const = 0;
    /// The pixels that show the schematic or its panel; the rest of the window is the editor's own.
    virtual Rect GetStage() const { return {0, 0, GetSize().width, GetSize().height}; }
    /// The pixels that show an area, given in grid squares from a module's position; none for a module that isn't
    /// shown.
    virtual std::optional<RectF> ToWindow(const CInstCustom& module, const RectF& area) const = 0;
    /// The same from the position of any component of the current module.
    virtual std::optional<RectF> BodyToWindow(const CInst& inst, const RectF& area) const { return {}; }
    virtual Point ToScreen(Point pixel) const = 0;

    /// Says what is wrong with what the user is doing, in a line at the window's edge; an empty text takes that back.
    virtual void Warn(std::string text) {}

    /// What editors, menus and dialogs open over.
    virtual Window& GetWindow() = 0;
    virtual void ToggleFullScreen() = 0;

    /// The user's hand works the components for as long as the answer lives.
    virtual std::shared_ptr<void> StartHandWork() { return nullptr; }
    /// The user has changed a component's values during that work: see UserEdit. The new values have taken effect, and
    /// PropSetValues(before) takes them back.
    virtual void OnEditFinished(CInst& inst, const std::vector<std::string>& before, std::shared_ptr<void> work) {}
    /// The user has changed what a file would hold, and no undo leads back from it.
    virtual void OnChangedWithoutUndo() {}
    virtual void UpdateNavigator() {}

protected:
    ~SchematicView() = default;
};
