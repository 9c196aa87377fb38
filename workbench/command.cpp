/*
 * Takes the words of a command line apart and keeps the list of commands. Whatever is recognised
 * is erased from the words, so End can refuse the remainder. Options have to be taken before
 * operands, because an operand is simply the first word left.
 */
#include "command.h"

#include "platform/text/numbers.h"

#include <algorithm>

bool Arguments::Flag(const std::string& name)
{
    // Erases every repeat, so a flag given twice counts once.
    return std::erase(m_words, name) > 0;
}

std::optional<std::string> Arguments::Option(const std::string& name)
{
    const auto option = std::ranges::find(m_words, name);
    if (option == m_words.end())
        return std::nullopt;
    if (option + 1 == m_words.end())
        throw UsageError(name + " needs a value");
    // The next word is the value whatever it looks like, so "--in -1" works. A second use of the
    // same option stays in the list for End to refuse.
    std::string value = option[1];
    m_words.erase(option, option + 2);
    return value;
}

std::optional<double> Arguments::NumberOption(const std::string& name)
{
    const auto text = Option(name);
    if (!text)
        return std::nullopt;
    if (const auto number = ParseReal(*text))
        return number;
    throw UsageError(name + " needs a number, not " + *text);
}

std::string Arguments::RequiredOption(const std::string& name)
{
    if (auto value = Option(name))
        return *value;
    throw UsageError(name + " is missing");
}

std::optional<std::string> Arguments::OptionalOperand()
{
    if (m_words.empty() || m_words.front().starts_with('-'))
        return std::nullopt;
    std::string operand = m_words.front();
    m_words.erase(m_words.begin());
    return operand;
}

std::string Arguments::Operand()
{
    if (auto operand = OptionalOperand())
        return *operand;
    // If a word with a dash is in front, End names it; only an empty list gets to the line below.
    End();
    throw UsageError("An argument is missing");
}

void Arguments::End() const
{
    if (!m_words.empty())
        throw UsageError("Not understood: " + m_words.front());
}

Command::Command(const char* name, const char* usage, const char* summary, void (*run)(Arguments&))
    : name(name), usage(usage), summary(summary), run(run)
{
    All().push_back(this);
}

std::vector<const Command*>& Command::All()
{
    // Local to the function, so that it exists by the time the first command registers: commands
    // are globals of several files, whose order of construction isn't fixed.
    static std::vector<const Command*> commands;
    return commands;
}
