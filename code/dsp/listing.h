#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

/// Lines of assembler language, as the DSP code compiler writes them.
class DspListing {
public:
    void Emit(std::string_view mnemonic, std::initializer_list<std::string_view> operands = {})
    {
        m_text += mnemonic;
        char separator = ' ';
        for (std::string_view operand : operands) {
            m_text += separator;
            m_text += operand;
            separator = ',';
        }
        m_text += ";\r\n";
        ++m_instructionCount;
    }

    void Stage(int stage) { m_text.append("stage").append(std::to_string(stage)).append(";\r\n"); }
    void Label(std::string_view name) { m_text.append(name).append(":\r\n"); }
    void Comment(std::string_view text) { m_text.append("//").append(text).append("\r\n"); }

    void Append(const DspListing& other)
    {
        m_text += other.m_text;
        m_instructionCount += other.m_instructionCount;
    }

    const std::string& Text() const { return m_text; }
    int64_t InstructionCount() const { return m_instructionCount; }

private:
    std::string m_text;
    int64_t m_instructionCount = 0;
};
