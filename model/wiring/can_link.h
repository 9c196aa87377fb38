/// Which links make sense, for the editor and the recipes alike. A file may hold others, and loads all the same.
#pragma once

#include "catalogue/connector_type.h"

#include <string>

class CInstInput;
class CInstOutput;

/// Whether what an output of one type gives means something to an input of another.
bool CanLink(ConnectorType from, ConnectorType to);

/// In words for the user; empty when the two can be linked. Goes by the types that they have now.
std::string WhyNotLink(const CInstOutput& start, const CInstInput& end);
