#pragma once

/// Databases, through ODBC. Everything here throws DatabaseError.

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

/// In the driver's words, but without the password.
class DatabaseError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

class DataBase {
public:
    /// Such as "DRIVER=SQLite3;Database=/home/me/songs.db".
    explicit DataBase(std::string_view connectString);

private:
    friend class RecordSet;
    struct Connection;

    std::shared_ptr<Connection> m_connection; ///< a record set keeps it open
};

/// The answer to a statement, from its first record to its last.
class RecordSet {
public:
    /// The arguments stand for the ? markers. They are only ever texts, whatever they hold.
    RecordSet(const DataBase& database, std::string_view sql, const std::vector<std::string>& arguments);
    ~RecordSet();

    bool IsEOF() const { return m_record.empty(); }
    void MoveNext();
    /// The case of the name doesn't count. Empty for a null, and behind the last record.
    std::string GetFieldValue(std::string_view name) const;

private:
    struct Statement;

    std::unique_ptr<Statement> m_statement;
    std::vector<std::string> m_names, m_record;
};
