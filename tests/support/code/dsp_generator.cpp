#include "support/code/dsp_generator.h"

#include <algorithm>
#include <random>
#include <vector>

namespace {

using Words = std::vector<std::string>;

// clang-format off
const Words kNames = {
    "a", "ab", "abc", "b", "s", "gain", "my_x", "my_", "buf", "bufmax", "bufmaxmax", "amax", "index", "out1",
    "F1", "F2", "F0P5", "FM2", "F65536", "F16384", "xmmV", "xmm0", "xmm7", "xmm8", "eax", "ecx", "st", "sine",
    "end0", "start0", "max", "int", "hop", "stage", "info", "nan", "e1",
    "vlIntVarTemp", "vlIntVarTemp2", "vlIntVarArrayIndex", "vlIntVarZero", "vlIntVarStoreIndex", "vlIntVarSine",
    "vlIntVarSpill0",
};
const Words kNumbers = {
    "0", "1", "2", "3", "-2", "+4", "0.5", ".25", "7.", "-0.75", "1.5", "2.5", "0.1", "3.14159265", "-0", "1e-3",
    "12.5E+1", "65536", "0.333333333",
};
const Words kWildNumbers   = {"1234567", "1e10", "-3e38", "1e39", "1e-42"};
const Words kInputTypes    = {"streamin", "polyin", "monoin", "polyboolin", "streamboolin"};
const Words kOutputTypes   = {"streamout", "polyout", "monoout", "polyboolout", "streamboolout"};
const Words kArithmetic    = {"+", "+", "-", "-", "*", "*", "/", "%"};
const Words kComparisons   = {"<", "<=", ">", ">=", "==", "!="};
const Words kFunctions     = {"sin1", "cos1", "tan1", "log10", "int", "rndint"};
const Words kBlanks        = {" ", "\t", "\r\n", " /* x = 1; */ ", " // loop(2) {\r\n"};
// clang-format on

class Generator {
public:
    explicit Generator(unsigned seed) : m_random(seed), m_unused(kNames) {}

    std::string Program()
    {
        Repeat(1, 3, [&] { Write({Pick(kInputTypes), " ", NewName(m_inputs), ";"}); });
        Repeat(1, 2, [&] { Write({Pick(kOutputTypes), " ", NewName(m_scalars), ";"}); });
        Repeat(2, 4, [&] { Variables(); });
        Repeat(2, 6, [&] { OneIn(3) ? Stage() : Block(); });
        return m_text;
    }

private:
    int Between(int low, int high) { return low + int(m_random() % (high - low + 1)); }
    bool OneIn(int count) { return Between(1, count) == 1; }
    const std::string& Pick(const Words& words) { return words[Between(0, int(words.size()) - 1)]; }
    std::string Number() { return Pick(OneIn(40) ? kWildNumbers : kNumbers); }

    void Repeat(int least, int most, auto step)
    {
        for (int count = Between(least, most); count > 0; --count)
            step();
    }

    void Write(std::initializer_list<std::string> tokens)
    {
        for (const std::string& token : tokens)
            m_text += OneIn(12) ? token + Pick(kBlanks) : token;
    }

    std::string NewName(Words& family)
    {
        family.push_back(Pick(m_unused));
        std::erase(m_unused, family.back());
        return family.back();
    }

    void Variables()
    {
        Write({"float "});
        Repeat(0, 2, [&] { Variable(), Write({","}); });
        Variable();
        Write({";\r\n"});
    }

    void Variable()
    {
        if (OneIn(2)) {
            const bool again = !m_floats.empty() && OneIn(10);
            Write({again ? Pick(m_floats) : m_floats.emplace_back(NewName(m_scalars))});
        } else {
            // An array with the name of a scalar can be written, but not read.
            const std::string name = OneIn(10) ? Pick(m_inputs) : NewName(m_readableArrays);
            Write({m_arrays.emplace_back(name), "[", std::to_string(Between(-1, 9)), "]"});
            if (OneIn(30))
                return Write({"=", "rand", "(", "-1", ",", "1", ")"});
        }
        if (!OneIn(3))
            Write({"=", Number()});
    }

    void Stage()
    {
        Write({"stage", "(", std::to_string(Between(0, 3)), ")", "{"});
        Repeat(0, 3, [&] { Block(); });
        Write({"}"});
    }

    void Block()
    {
        if (!OneIn(3))
            return Statement();
        if (OneIn(2))
            Write({"hop", "(", Pick({"-1", "1", "2", "3", "4", "8", "4096", "8192"}), ")", "{"});
        else
            Write({"loop", "(", std::to_string(Between(0, 4)), ")", "{"});
        Repeat(0, 3, [&] { Statement(); });
        Write({"}"});
    }

    void Statement()
    {
        if (!m_arrays.empty() && OneIn(2))
            Element(m_arrays, 2);
        else
            Write({Pick(OneIn(30) ? m_inputs : m_scalars)});
        Write({"="});
        switch (Between(0, 9)) {
        case 0: LongSum(); break;
        case 1: DeepBrackets(Between(7, 12)); break;
        default: Expression(Between(0, 3));
        }
        Write({";\r\n"});
    }

    void LongSum()
    {
        Repeat(11, 11, [&] { Expression(Between(0, 1)), Write({"+"}); });
        Expression(0);
    }

    /// Every level keeps a computed operand waiting, until there are more of them than registers.
    void DeepBrackets(int depth)
    {
        if (depth == 0)
            return Expression(1);
        const bool isCall = OneIn(3);
        Write({isCall ? Pick({"max", "min"}) : "", "("});
        Expression(1);
        Write({isCall ? "," : ")", isCall ? "" : Pick(kArithmetic), isCall ? "" : "("});
        DeepBrackets(depth - 1);
        Write({")"});
    }

    void Element(const Words& arrays, int depth)
    {
        Write({Pick(arrays), "["});
        Expression(Between(0, depth));
        Write({"]"});
    }

    void Expression(int depth)
    {
        if (depth == 0)
            return Write({OneIn(4) ? Number() : Pick(OneIn(2) ? m_inputs : m_scalars)});

        const auto operand = [&](const std::string& before, const std::string& after) {
            Write({before});
            Expression(Between(0, depth - 1));
            Write({after});
        };
        const int choice = Between(0, 11);
        if (choice < 3 && !m_readableArrays.empty()) {
            Element(m_readableArrays, depth - 1);
        } else if (choice < 5) {
            Write({Pick(kFunctions)});
            operand("(", ")");
        } else if (choice == 5) {
            Write({Pick({"max", "min"})});
            operand("(", ","), operand("", ")");
        } else if (choice == 6) {
            // A mask is a NaN; left on its own too often, it would drown every other value.
            operand("(", ")"), Write({Pick(kComparisons)}), operand("(", ")");
            Write({OneIn(8) ? "|" : "&"}), operand("(", ")");
        } else {
            const bool bracketed = OneIn(2);
            operand(bracketed ? "(" : "", Pick(kArithmetic)), operand("", bracketed ? ")" : "");
        }
    }

    std::mt19937 m_random;
    Words m_unused, m_inputs, m_scalars, m_floats, m_arrays, m_readableArrays;
    std::string m_text;
};

} // namespace

std::string RandomDspProgram(unsigned seed)
{
    return Generator(seed).Program();
}
