#pragma once

#include "platform/drawing/geometry.h"
#include "platform/weak_ref.h"

#include <optional>
#include <string>

class Graphics;
struct CMouseMsg;

/// A component as the schematic window sees it: a named body that is drawn, hit and moved.
///
/// This is the first of a chain of interfaces, one for each conversation that components hold; CInst stands at its
/// end. A zoom is in pixels a grid square.
class InstBody : public Watchable {
public:
    virtual ~InstBody() = default;

    virtual std::string GetName() const = 0;
    virtual std::string GetHelp() const = 0;
    /// Whether it is offered to users who build from finished blocks.
    virtual bool IsHighLevel() const = 0;

    virtual void Draw(Graphics& graphics, float zoom) = 0;
    /// The outline of a selected component.
    virtual void DrawSymbol(Graphics& graphics, float zoom, Point at) = 0;

    virtual Rect GetRect(float zoom) const = 0;

    virtual void SetPos(Point at) = 0;
    virtual bool IsSizeable() const { return false; }
    virtual void SetWidth(Size size) {}

    /// Whether a press here works the component instead of picking it up. In grid squares from its position.
    virtual bool IsClickArea(PointF at) { return false; }
    virtual void OnSchematicClick(CMouseMsg& message) {}
    /// The cursor that it wants over this point; 1 is the one for text.
    virtual std::optional<int> HitTestEdit(PointF at) { return {}; }
};
