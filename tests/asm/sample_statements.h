/*
 * Turns a form back into text that the assemblers can read, for tests that need many valid
 * statements. Write goes through the form's tokens, copies the literal ones and fills the other
 * slots with random choices. All choices come from one generator through Below, so the seed and
 * the order of calls decide the whole sequence.
 */
#pragma once

#include "asm/forms/form.h"

#include <random>
#include <string>
#include <vector>

/// Writes statements of a given form, with operands picked by chance.
class StatementWriter {
public:
    explicit StatementWriter(unsigned seed) : m_random(seed) {}

    // Gives 0 to limit - 1. The limit must not be 0, as the remainder would then be undefined.
    int Below(size_t limit) { return static_cast<int>(m_random() % limit); }

    std::string Write(const Form& form)
    {
        std::string text;
        for (const Token& token : form.Tokens()) {
            text += Write(token);
            // Only a name such as "mov" needs a blank behind it. Single characters, registers and
            // literals that already contain a blank, such as "dword ptr", get none.
            const bool isWord = token.slot == Slot::Literal && token.text.size() > 1;
            if (isWord && token.text.find(' ') == token.text.npos && !IsRegister(token.text))
                text += ' ';
        }
        return text;
    }

    /// The only variable and the only label that the statements name.
    static constexpr const char* kName = "v";
    static constexpr const char* kLabel = "there";

private:
    // Meant for literal tokens: it goes by length and first letter alone.
    static bool IsRegister(std::string_view word) { return word.size() == 3 && word.front() == 'e'; }

    std::string OneOf(const std::vector<std::string>& words) { return words[Below(words.size())]; }

    std::string Write(const Token& token)
    {
        // clang-format off
        switch (token.slot) {
        case Slot::Literal:        return std::string(token.text);
        // Takes the last alternative. Without a '|', rfind gives npos, and npos + 1 wraps to 0, so
        // the whole text is taken.
        case Slot::OneOf:          return std::string(token.text.substr(token.text.rfind('|') + 1));
        case Slot::FirstXmm:
        case Slot::SecondXmm:      return "xmm" + std::to_string(Below(8));
        case Slot::Register:       return OneOf({"eax", "ebx", "ecx", "edx", "ebp", "edi"});
        case Slot::Digit:
        case Slot::Predicate:      return std::to_string(Below(8));
        case Slot::Lane:           return std::to_string(Below(4));
        case Slot::Integer:
        case Slot::Count:
        // Gives 2 to 101, so never 0 or 1.
        case Slot::UnsignedOffset: return std::to_string(2 + Below(100));
        case Slot::Offset:         return OneOf({"4144", "70000"});
        case Slot::Scale:          return OneOf({"1", "2", "4", "8"});
        case Slot::Address:        return OneOf({"-7", "305419896", "sine", "sawtooth", "triangle"});
        case Slot::Mask:           return OneOf({"0xffffff00", "255", "sine"});
        case Slot::EngineTable:    return OneOf({"table_sine", "table_saw"});
        case Slot::FirstReal:
        case Slot::SecondReal:     return OneOf({"1", "-.5", "2.5e-3"});
        case Slot::JumpTarget:
        case Slot::Label:          return kLabel;
        // Slots not listed above are filled with the variable's name, so a new kind of slot that
        // needs something else must get its own case.
        default:                   return kName;
        }
        // clang-format on
    }

    std::mt19937 m_random;
};
