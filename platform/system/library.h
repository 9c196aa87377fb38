#pragma once

#include <string_view>

/// Foreign code, loaded from a file. Once it has run it stays in memory for good: plug-ins leave threads
/// behind.
class Library {
public:
    explicit Library(std::string_view path);
    ~Library();
    Library(const Library&) = delete;

    bool IsLoaded() const { return m_handle != nullptr; }
    /// Null when it exports nothing of that name.
    template <class Function>
    Function Find(const char* name) const
    {
        return reinterpret_cast<Function>(FindSymbol(name));
    }

private:
    void* FindSymbol(const char* name) const;

    void* m_handle;
};

/// Held while such code runs that may set the user's locale, in which "0,5" would be a number.
struct KeepNumbersPlain {
    ~KeepNumbersPlain();
};
