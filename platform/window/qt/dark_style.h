#pragma once

/// Gives every menu, box and dialog of the program the one look: dark, so that the eye goes to the instrument.
void UseDarkStyle();
