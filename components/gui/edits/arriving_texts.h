/// What a box makes of the things that arrive at it.
#pragma once

#include <optional>
#include <string>

class CInst;
class CInstInput;
struct MidiMessage;

/// What an input offers in place of a box's text: the box's own, or the one behind its row on a properties panel.
/// Nothing, when that has come round a loop and is growing without end.
std::string PullTextFor(const CInst& box, const std::string& held, CInstInput& input, int id);

/// A line about the message, if it is of a sort that has one.
std::optional<std::string> DescriptionOf(const MidiMessage& message);
