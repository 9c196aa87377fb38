#pragma once

#include "model/module/module.h"

class CInstGuiObject;
class CInstModStart;

inline constexpr RectF kFirstPanel{0, 0, 48, 28};

std::vector<CInstGuiObject*> ControlsOn(CInstModStart& panel);

/// On the front panel that shows the module's controls, those that would lie on others go to the right of them, and the
/// panel grows to hold them. Only those that belong to these components move. But if the panel itself is among these,
/// its controls stay as they were laid out, or all move if they weren't.
void FindPlacesOnPanel(CInstCustom& module, const InstList& owners);
/// For the controls that a new link brings to a panel: the module's own, or those of the modules within it.
void FindPlacesBehind(const CLink& link);

/// For an automatic front panel that has just been switched on: lays out its controls, and finds it a place on the
/// panel around it. One that had been laid out stays so, unless controls lie outside of it, or all in its corner.
/// A new one without controls gets the given size.
void MakeRoomForControls(CInstCustom& module, std::optional<SizeF> sizeWithout = {});
