#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

/// The command line makes no sense; the command's usage is printed behind the text.
class UsageError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

/// The words after the command's name. A command takes its options first, then its operands, then calls End.
class Arguments {
public:
    explicit Arguments(std::vector<std::string> words) : m_words(std::move(words)) {}

    bool Flag(const std::string& name);
    std::optional<std::string> Option(const std::string& name);
    std::optional<double> NumberOption(const std::string& name);
    std::string RequiredOption(const std::string& name);

    std::optional<std::string> OptionalOperand();
    std::string Operand();

    /// Refuses whatever is left.
    void End() const;

private:
    std::vector<std::string> m_words;
};

/// Each command's file defines one, and that puts it on the list. To fail, a command throws.
struct Command {
    Command(const char* name, const char* usage, const char* summary, void (*run)(Arguments&));

    static std::vector<const Command*>& All();

    const char* name;
    const char* usage;
    const char* summary;
    void (*run)(Arguments&);
};
