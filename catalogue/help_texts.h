#pragma once

#include "catalogue/kind.h"

#include <initializer_list>
#include <string_view>

/// What the tooltips say about one kind and about its pins, in pin order. Pins at the end may be left out.
struct HelpTexts {
    using PinTexts = std::initializer_list<const char*>;

    Kind kind;
    std::string_view help;
    PinTexts inputs;
    PinTexts outputs;
};

/// All empty for a kind that has no texts.
HelpTexts FindHelpTexts(Kind kind);
