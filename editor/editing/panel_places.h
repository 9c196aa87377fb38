#pragma once

#include "model/module/module.h"

class CInstModStart;

/// Controls that would lie on others go to the right of them, and the panel grows to hold them. Only those that belong
/// to these components move.
void FindPlacesOnPanel(CInstModStart& panel, const InstList& owners);
