/// Operators on arrays of texts.
#pragma once

#include "components/data/strings/strings.h"

namespace strings {

/// Whole entries are compared. -1 for none.
int FindEntry(const StringArray& entries, std::string wanted, bool matchCase, bool reverse);

} // namespace strings

OPERATOR(CInstStringArrayToString, std::string, (const StringArray& entries),
         strings::UnlessTooLong(JoinTexts(entries, "")));
OPERATOR(CInstStringArrayFind, int, (const StringArray& entries, std::string wanted, bool matchCase, bool reverse),
         strings::FindEntry(entries, wanted, matchCase, reverse));

/// An entry for each character.
class CInstStringToStringArray : public CInstOperatorOf<StringArray> {
    using CInstOperatorOf::CInstOperatorOf;
    void Compute(const ValueRequest& request) override;
};

class CInstStringArraySplit : public CInstSplit<StringArray> {
    using CInstSplit::CInstSplit;

    const StringArray* R2L_GetStringArray(int id, int out) override
    {
        const StringArray* whole = In(kWhole).GetStringArray(id);
        return whole ? &(m_halves[out] = Half(*whole, id, out)) : nullptr;
    }

    StringArray m_halves[2];
};

/// By bytes, so capitals come first.
class CInstStringArraySort : public CInstComputedHolder<StringArray> {
    using CInstComputedHolder::CInstComputedHolder;
    void Compute(int id) override;
    void L2R_Trigger(int id, int in) override;
};
