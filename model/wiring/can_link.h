/// Which links make sense, for the editor and the recipes alike. A file may hold others, and loads all the same.
#pragma once

#include "catalogue/connector_type.h"

#include <string>

class CInstInput;
class CInstOutput;

/// Whether what a source of one type gives means something to a consumer of another.
bool CanLink(ConnectorType from, ConnectorType to);
/// The same for two components, of which one may give or read more than its type says.
bool Carries(const CInstOutput& source, const CInstInput& consumer);

/// In words for the user; empty when the two can be linked. It goes by all that the link would join, and not by types
/// that came over other links, so the order of linking doesn't matter.
std::string WhyNotLink(const CInstOutput& start, const CInstInput& end);
/// The same for two that may be linked already.
std::string WhyNotCarry(const CInstOutput& start, const CInstInput& end);
