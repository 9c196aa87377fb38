#include "code/dsp/variables.h"

#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <algorithm>
#include <cmath>

namespace {

/// 64 MB of data block.
constexpr int64_t kMostArrayElements = 4 << 20;

struct ScratchForm {
    const char* type;
    const char* name;
    const char* value;
};

// clang-format off
/// In the order of DspVariables::Scratch.
constexpr ScratchForm kScratchForms[] = {
    {"float", "vlIntVarTemp",       "0.0"},
    {"float", "vlIntVarTemp2",      "0.0"},
    {"int",   "vlIntVarArrayIndex", "0"},
    {"float", "vlIntVarZero",       "0"},
    {"int",   "vlIntVarStoreIndex", "0"},
    {"int",   "vlIntVarSine",       "0"},
};
// clang-format on

/// The assembler would take a variable of such a name for the register.
bool IsRegisterName(std::string_view name)
{
    return name.size() == 4 && name >= "xmm0" && name <= "xmm7";
}

std::string Declaration(std::string_view type, std::string_view name, std::string_view rest)
{
    return std::string(type).append(" ").append(name).append(rest).append(";\r\n");
}

/// 1.5 is called F1P5, -2 is called FM2, 1e+06 is called F1eA06.
std::string ConstantName(std::string numberText)
{
    std::ranges::replace(numberText, '.', 'P');
    std::ranges::replace(numberText, '-', 'M');
    std::ranges::replace(numberText, '+', 'A');
    return "F" + numberText;
}

/// With six digits, or as many more as it takes to read the same number back.
std::string NumberText(float value)
{
    // The assembler language has no word for infinity, but reads a number beyond the range of a float as one.
    if (std::isinf(value))
        return value > 0 ? "1e+39" : "-1e+39";
    std::string text = Format("%g", value);
    for (int digits = 7; static_cast<float>(LeadingReal(text)) != value; ++digits)
        text = Format("%.*g", digits, value);
    return text;
}

} // namespace

DspVariables::DspVariables(const DspDeclarations& declarations)
{
    NameUserVariables(declarations);
    for (const DspConnector& connector : declarations.connectors)
        DeclareConnector(connector);
    for (const DspFloat& item : declarations.floats) {
        if (item.arraySize)
            DeclareArray(item);
        else
            DeclareScalar(item);
    }
}

const std::string& DspVariables::Scalar(std::string_view declaredName) const
{
    return m_scalars.find(declaredName)->second;
}

const DspVariables::Array& DspVariables::ArrayNamed(std::string_view declaredName) const
{
    return m_arrays.find(declaredName)->second;
}

const std::string& DspVariables::Constant(float value)
{
    const std::string text = NumberText(value);
    return GeneratedFloat(ConstantName(text), text);
}

const std::string& DspVariables::Use(Scratch scratch)
{
    std::string& name = m_scratch[scratch];
    if (name.empty())
        name = UnusedName(kScratchForms[static_cast<int>(scratch)].name);
    return name;
}

const std::string& DspVariables::SpillSlot(size_t number)
{
    return GeneratedFloat("vlIntVarSpill" + std::to_string(number), "0");
}

std::string DspVariables::DeclarationText() const
{
    std::string text = m_connectorText;
    for (const auto& [scratch, name] : m_scratch) {
        const ScratchForm& form = kScratchForms[static_cast<int>(scratch)];
        text += Declaration(form.type, name, std::string("=") + form.value);
    }
    return text + m_scalarText + m_arrayText;
}

/// The user's names have first pick, scalars ahead of arrays; whatever clashes with them has to give way.
void DspVariables::NameUserVariables(const DspDeclarations& declarations)
{
    std::set<std::string_view> scalars, arrays;
    for (const DspConnector& connector : declarations.connectors)
        scalars.insert(connector.name);
    for (const DspFloat& item : declarations.floats)
        (item.arraySize ? arrays : scalars).insert(item.name);
    m_takenNames.insert(scalars.begin(), scalars.end());
    m_takenNames.insert(arrays.begin(), arrays.end());

    for (const std::string_view name : scalars)
        m_scalars.emplace(name, IsRegisterName(name) ? UnusedName(std::string(name)) : name);
    for (const std::string_view name : arrays)
        m_arrays.emplace(name, Array{scalars.contains(name) ? UnusedName(std::string(name)) : std::string(name)});
}

void DspVariables::DeclareConnector(const DspConnector& connector)
{
    const std::string& name = Scalar(connector.name);
    m_connectorText += name == connector.name ? connector.text : std::string(connector.keyword) + " " + name + ";";
}

void DspVariables::DeclareScalar(const DspFloat& scalar)
{
    if (!m_declaredScalars.insert(scalar.name).second)
        return;
    const float* value = std::get_if<float>(&scalar.initial);
    m_scalarText += Declaration("float", Scalar(scalar.name), "=" + NumberText(value ? *value : 0));
}

void DspVariables::DeclareArray(const DspFloat& array)
{
    Array& names = m_arrays.find(array.name)->second;
    if (!names.limit.empty())
        return;
    const int size = std::max(*array.arraySize, 1);
    m_arrayElementCount += size;
    if (m_arrayElementCount > kMostArrayElements && m_arrayTooMany.empty())
        m_arrayTooMany = array.name;

    names.limit = UnusedName(names.name + "max");
    m_scalarText += Declaration("float", names.limit, "=" + NumberText(size - 1));

    std::string shape = "[" + std::to_string(size) + "]";
    if (const auto* value = std::get_if<float>(&array.initial))
        shape += "=" + NumberText(*value);
    if (const auto* range = std::get_if<DspRandomRange>(&array.initial))
        shape += "=rand(" + NumberText(range->minimum) + "," + NumberText(range->maximum) + ")";
    m_arrayText += Declaration("float", names.name, shape);
}

const std::string& DspVariables::GeneratedFloat(const std::string& wantedName, const std::string& valueText)
{
    std::string& name = m_generated[wantedName];
    if (name.empty()) {
        name = UnusedName(wantedName);
        m_scalarText += Declaration("float", name, "=" + valueText);
    }
    return name;
}

std::string DspVariables::UnusedName(std::string wanted)
{
    while (!m_takenNames.insert(wanted).second)
        wanted += '_';
    return wanted;
}
