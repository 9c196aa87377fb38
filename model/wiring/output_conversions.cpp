// Any output can be asked for a Float, an Int, a Boolean or a String, whatever its own type.

#include "asm/units/code.h"
#include "model/inst.h"
#include "platform/files/settings.h"
#include "platform/text/encoding.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <array>
#include <charconv>

namespace {

using Type = ConnectorType;

/// A float that has missed a whole number by rounding still gives that number.
int NudgedToInt(float value)
{
    constexpr double kNudge = 0.00001;
    return TruncateToInt(value >= 0 ? value + kNudge : value - kNudge);
}

bool SaysTrue(std::string_view text)
{
    const std::string word = ToUpper(text);
    return word == "TRUE" || word == "YES" || word == "T" || word == "Y" || word == "ON";
}

template <class Array>
int CountOf(const Array* array)
{
    return array ? array->size() : 0;
}

std::string LineOf(float value)
{
    std::array<char, 64> digits; // as "%f" has them, at a tenth of its cost
    char* const end = std::to_chars(digits.begin(), digits.end(), value, std::chars_format::fixed, 6).ptr;
    return std::string(digits.begin(), end) + "\r\n";
}

std::string LineOf(int value)
{
    return std::to_string(value) + "\r\n";
}

template <class Array>
std::string LinesOf(const Array* array)
{
    std::string lines;
    if (array)
        for (const auto& element : *array)
            lines += LineOf(element);
    return lines;
}

std::string LinesOf(const StringArray* texts)
{
    return CountOf(texts) > 0 ? JoinTexts(*texts) + "\r\n" : "";
}

} // namespace

float CInstOutput::GetFloat(int id)
{
    CInst& owner = GetOwner();
    owner.CatchUp();
    const int out = GetIndex();
    switch (GetType()) {
    case Type::String: return LeadingReal(owner.R2L_GetString(id, nullptr, out));
    case Type::Int: return owner.R2L_GetInt(id, out);
    case Type::Boolean: return owner.R2L_GetBoolean(id, out);
    case Type::Trigger: return 0;
    case Type::FloatArray: return CountOf(owner.R2L_GetFloatArray(id, out));
    case Type::IntArray: return CountOf(owner.R2L_GetIntArray(id, out));
    case Type::StringArray: return CountOf(owner.R2L_GetStringArray(id, out));
    case Type::Graph: return CountOf(owner.R2L_GetGraph(id, out));
    default: return owner.R2L_GetFloat(id, out);
    }
}

int CInstOutput::GetInt(int id)
{
    CInst& owner = GetOwner();
    owner.CatchUp();
    const int out = GetIndex();
    switch (GetType()) {
    case Type::String: return LeadingInt(owner.R2L_GetString(id, nullptr, out));
    case Type::Float: return NudgedToInt(owner.R2L_GetFloat(id, out));
    case Type::Boolean: return owner.R2L_GetBoolean(id, out);
    case Type::Trigger: return 0;
    case Type::FloatArray: return CountOf(owner.R2L_GetFloatArray(id, out));
    case Type::StringArray: return CountOf(owner.R2L_GetStringArray(id, out));
    case Type::Graph: return CountOf(owner.R2L_GetGraph(id, out));
    default: return owner.R2L_GetInt(id, out);
    }
}

bool CInstOutput::GetBoolean(int id)
{
    CInst& owner = GetOwner();
    owner.CatchUp();
    const int out = GetIndex();
    switch (GetType()) {
    case Type::String: return SaysTrue(owner.R2L_GetString(id, nullptr, out));
    case Type::Float: return owner.R2L_GetFloat(id, out) != 0;
    case Type::Int: return owner.R2L_GetInt(id, out) != 0;
    case Type::Trigger: return false;
    default: return owner.R2L_GetBoolean(id, out);
    }
}

std::string CInstOutput::GetString(int id, CInstReference* reference)
{
    CInst& owner = GetOwner();
    owner.CatchUp();
    const int out = GetIndex();
    switch (GetType()) {
    case Type::Float: return FloatToText(owner.R2L_GetFloat(id, out));
    case Type::Int: return Format("%d", owner.R2L_GetInt(id, out));
    case Type::Boolean: return owner.R2L_GetBoolean(id, out) ? "True" : "False";
    case Type::Trigger: return {};
    case Type::FloatArray: return LinesOf(owner.R2L_GetFloatArray(id, out));
    case Type::IntArray: return LinesOf(owner.R2L_GetIntArray(id, out));
    case Type::StringArray: return LinesOf(owner.R2L_GetStringArray(id, out));
    case Type::Graph: return LinesOf(owner.R2L_GetGraph(id, out));
    case Type::Code: {
        const CCode* code = owner.R2L_GetCode(id, out);
        return code ? code->DumpText() : "";
    }
    default: return owner.R2L_GetString(id, reference, out);
    }
}
