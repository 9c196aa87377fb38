#pragma once

#include <string>

/// What the README teaches users, and the page about writing code, as one text in Markdown.
std::string GetHandbook();
