#pragma once

#include "code/dsp/declarations.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>

/// The variables of one translation: the user's own, the number constants and the compiler's scratch space. Gives
/// each a name that no other has in the assembler text, and writes their declarations.
class DspVariables {
public:
    enum class Scratch { Temp, Temp2, ArrayIndex, Zero, StoreIndex, Sine };

    struct Array {
        std::string name;
        std::string limit; ///< The scalar that holds the highest index.
    };

    explicit DspVariables(const DspDeclarations& declarations);

    const std::string& Scalar(std::string_view declaredName) const;
    const Array& ArrayNamed(std::string_view declaredName) const;

    // These three are declared when first asked for.
    const std::string& Constant(float value);
    const std::string& Use(Scratch scratch);
    const std::string& SpillSlot(size_t number);

    /// The first array that there is no room for, empty if there is none.
    std::string_view ArrayTooMany() const { return m_arrayTooMany; }
    const std::string& ConnectorText() const { return m_connectorText; }
    std::string DeclarationText() const;

private:
    void NameUserVariables(const DspDeclarations& declarations);
    void DeclareConnector(const DspConnector& connector);
    void DeclareScalar(const DspFloat& scalar);
    void DeclareArray(const DspFloat& array);
    const std::string& GeneratedFloat(const std::string& wantedName, const std::string& valueText);
    std::string UnusedName(std::string wanted);

    std::set<std::string> m_takenNames;
    std::set<std::string_view> m_declaredScalars;

    // From the name that was asked for to the name in the assembler text.
    std::map<std::string, std::string, std::less<>> m_scalars;
    std::map<std::string, Array, std::less<>> m_arrays;
    std::map<std::string, std::string> m_generated;
    std::map<Scratch, std::string> m_scratch;

    int64_t m_arrayElementCount = 0;
    std::string_view m_arrayTooMany;
    std::string m_connectorText;
    std::string m_scalarText;
    std::string m_arrayText;
};
