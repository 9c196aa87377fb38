/// The files that were last opened or saved. They are kept with the user's settings.
#pragma once

#include <string>
#include <vector>

/// Four at the most, the latest first.
std::vector<std::string> GetRecentFiles();
void AddRecentFile(const std::string& path);
