/// The drags of a schematic. `at` is where the button went down.
#pragma once

#include "editor/canvas/drag.h"
#include "editor/canvas/pick.h"
#include "editor/canvas/selected_items.h"
#include "editor/window/scroll_bar.h"

class ComponentPreviews;
class CSchematicModifier;

// drags_of_bodies.cpp
/// The rubber band adds what it touches to the selection.
std::unique_ptr<Drag> DragBand(SelectedItems& selected, CInstCustom& module, PointF at);
/// Moves the selection. A click leaves only `clicked` in it, unless that is null.
std::unique_ptr<Drag> DragBodies(CSchematicModifier& modifier, SelectedItems& selected, CInst* clicked, PointF at);
std::unique_ptr<Drag> DragSize(CSchematicModifier& modifier, CInst& inst, PointF at);
std::unique_ptr<Drag> DragFromToolbox(ComponentPreviews& previews, Kind kind, std::function<void(Point at)> place);

// drags_of_links.cpp
std::unique_ptr<Drag> DragNewLink(CSchematicModifier& modifier, PinRef from);
std::unique_ptr<Drag> DragLinkEnd(CSchematicModifier& modifier, CLink& link);
/// Moves the bend that was picked, or makes one where the link's line was.
std::unique_ptr<Drag> DragBend(CSchematicModifier& modifier, const Pick& pick);

// drags_of_paper.cpp
using ScrollTo = std::function<void(Point origin)>;
std::unique_ptr<Drag> DragPaper(ScrollTo scrollTo, PointF at);
/// By its thumb; elsewhere on the bar, that jumps to the pixel first.
std::unique_ptr<Drag> DragScrollBar(ScrollTo scrollTo, const ScrollBar& bar, Point pixel);
