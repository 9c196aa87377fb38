#pragma once

#include <stdexcept>

/// Why an edit can't be made, in words for the user. The schematic is then as it was.
class Refusal : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};
