/// A clipping is what the clipboard holds: the records of some components, their pictures, and the links between them.
#pragma once

#include "model/module/module.h"
#include "platform/bytes.h"

inline constexpr char kClippingType[] = "application/x-velomander-components";

/// Of components of one module. Throws Refusal.
Bytes MakeClipping(const InstList& insts);

/// Builds the components in the same order, as near to the position as the grid has room for, but aside if one of them
/// would hide an older component. The bytes are as hostile as a file's. Throws Refusal, and may then leave some of the
/// components behind.
InstList PasteClipping(CInstCustom& module, ByteSpan clipping, Point at);

/// The rectangle around their positions.
Rect BoundsOfPositions(const InstList& insts);
LinkList LinksBetween(const InstList& insts);
/// Moves them as near to the position as the grid has room for, and the bends of the links between them too.
void BringTo(Point at, const InstList& insts);
