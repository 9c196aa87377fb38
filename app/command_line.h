#pragma once

#include <set>
#include <span>
#include <stdexcept>
#include <string>

/// What the program was started with: switches, behind one dash or two, and at most one file.
class CommandLine {
public:
    class Error : public std::runtime_error {
    public:
        using runtime_error::runtime_error;
    };

    /// Takes the words after the program's name. Throws Error.
    explicit CommandLine(std::span<const std::string> words);

    bool Has(const std::string& name) const { return m_switches.contains(name); }

    /// Empty when none was named.
    const std::string& GetFile() const { return m_file; }

    static std::string GetHelp();

private:
    std::set<std::string> m_switches;
    std::string m_file;
};
