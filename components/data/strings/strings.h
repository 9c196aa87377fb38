/// Operators on texts. Positions and lengths count bytes, from 0.
#pragma once

#include "components/data/operator.h"
#include "platform/text/encoding.h"

namespace strings {

/// Else empty: a schematic that joins a text to itself doubles it every time.
std::string UnlessTooLong(std::string joined);
std::string Extract(std::string_view text, int position, int count);
/// The text keeps its length.
std::string Overwritten(std::string text, int position, std::string_view with);
/// -1 for none.
int Find(std::string text, std::string wanted, bool matchCase, bool reverse);
/// An even number of digits.
std::string ToHex(int number);

} // namespace strings

// clang-format off
OPERATOR(CInstStringAdd,     std::string, (std::string a, std::string b),                       strings::UnlessTooLong(JoinTexts(std::move(a), std::move(b))));
OPERATOR(CInstCompString,    bool,        (std::string a, std::string b),                       ReadAlike(a, b));
OPERATOR(CInstStringLength,  int,         (std::string text),                                   text.size());
OPERATOR(CInstStringSubStr,  std::string, (std::string text, int at, int count),                strings::Extract(text, at, count));
OPERATOR(CInstStringReplace, std::string, (std::string text, int at, std::string with),         strings::Overwritten(std::move(text), at, with));
OPERATOR(CInstStringFind,    int,         (std::string text, std::string part, bool c, bool r), strings::Find(std::move(text), std::move(part), c, r));
OPERATOR(CInstStringToAscii, int,         (std::string text),                                   static_cast<uint8_t>(text.c_str()[0]));
OPERATOR(CInstAsciiToString, std::string, (int code),                                           std::string(code != 0, static_cast<char>(code)));
OPERATOR(CInstIntToHex,      std::string, (int number),                                         strings::ToHex(number));
OPERATOR(CInstHexToInt,      int,         (std::string text),                                   std::strtoull(text.c_str(), nullptr, 16));
// clang-format on

/// Cuts a text, or an array of them, in two at a position.
template <class T>
class CInstSplit : public CInstOperator {
public:
    using CInstOperator::CInstOperator;

protected:
    enum Input { kWhole, kPosition };
    enum Output { kLeft, kRight };

    T Half(const T& whole, int id, int out) const
    {
        const int position = In(kPosition).GetInt(id);
        const auto cut = whole.begin() + std::clamp<ptrdiff_t>(position, 0, whole.size());
        return out == kLeft ? T(whole.begin(), cut) : T(cut, whole.end());
    }
};

class CInstStringSplit : public CInstSplit<std::string> {
    using CInstSplit::CInstSplit;

    std::string R2L_GetString(int id, CInstReference* reference, int out) override
    {
        return Half(In(kWhole).GetString(id, reference), id, out);
    }
};

class CInstNewLine : public CInst {
    using CInst::CInst;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return "\r\n"; }
};

/// Only a shape: any Float can be linked to a String input as it is.
class CInstConvFloatToString : public CInst {
    using CInst::CInst;
};
