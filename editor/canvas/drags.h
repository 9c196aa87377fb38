/// The drags of a schematic. `at` is where the button went down.
#pragma once

#include "editor/canvas/drag.h"
#include "editor/canvas/pick.h"

class EditorWnd;

// drags_of_bodies.cpp
/// The rubber band adds what it touches to the selection.
std::unique_ptr<Drag> DragBand(EditorWnd& editor, PointF at);
std::unique_ptr<Drag> DragBodies(EditorWnd& editor, PointF at);
std::unique_ptr<Drag> DragSize(EditorWnd& editor, CInst& inst, PointF at);
std::unique_ptr<Drag> DragFromToolbox(EditorWnd& editor, Kind kind);

// drags_of_links.cpp
std::unique_ptr<Drag> DragNewLink(EditorWnd& editor, PinRef from);
std::unique_ptr<Drag> DragLinkEnd(EditorWnd& editor, CLink& link);
/// Moves the bend that was picked, or makes one where the link's line was.
std::unique_ptr<Drag> DragBend(EditorWnd& editor, const Pick& pick);
