#pragma once

#include "components/data/holder.h"

/// Writes a number into a text, by printf's rules. A format may have one conversion, of a number; with any other the
/// result is empty.
class CInstFormatString : public CInstComputedHolder<std::string> {
    using CInstComputedHolder::CInstComputedHolder;
    enum { kValue, kFormat };

    void Compute(int id) override;
    std::string FormatValue(int id) const;
};
