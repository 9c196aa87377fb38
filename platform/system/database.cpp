#include "platform/system/database.h"

#include "platform/text/encoding.h"
#include "platform/text/text.h"

#include <QRegularExpression>

#include <algorithm>
#include <sql.h>
#include <sqlext.h>

namespace {

SQLCHAR* Characters(std::string& text)
{
    return reinterpret_cast<SQLCHAR*>(text.data());
}

/// As they are written in a connect string, and as they are meant: in braces, "}}" stands for one.
std::vector<std::string> PasswordsIn(const std::string& connectString)
{
    static const QRegularExpression kPassword(R"((?:pwd|password)\s*=\s*(?:\{((?:[^}]|\}\})*)\}|([^;]*)))",
                                              QRegularExpression::CaseInsensitiveOption);
    std::vector<std::string> passwords;
    for (const QRegularExpressionMatch& match : kPassword.globalMatch(QString::fromStdString(connectString))) {
        const std::string written = (match.captured(1) + match.captured(2).trimmed()).toStdString();
        passwords.insert(passwords.end(), {written, ReplaceAll(written, "}}", "}")});
    }
    return passwords;
}

/// An environment, a connection or a statement.
class Handle {
public:
    Handle(SQLSMALLINT type, const Handle* owner) : m_type(type)
    {
        if (!SQL_SUCCEEDED(SQLAllocHandle(type, owner ? owner->m_handle : SQL_NULL_HANDLE, &m_handle)))
            throw DatabaseError("The driver has no handle to give.");
        if (owner)
            passwords = owner->passwords;
        else
            SQLSetEnvAttr(m_handle, SQL_ATTR_ODBC_VERSION, reinterpret_cast<SQLPOINTER>(SQL_OV_ODBC3), 0);
    }
    Handle(const Handle&) = delete;
    ~Handle()
    {
        if (m_type == SQL_HANDLE_DBC)
            SQLDisconnect(m_handle);
        SQLFreeHandle(m_type, m_handle);
    }

    operator SQLHANDLE() const { return m_handle; }

    /// Throws after a call that has failed. False when it has found no more data.
    bool Check(SQLRETURN result) const
    {
        if (!SQL_SUCCEEDED(result) && result != SQL_NO_DATA)
            throw DatabaseError(Diagnostics());
        return result != SQL_NO_DATA;
    }

    std::vector<std::string> passwords; ///< a driver's message may repeat the connect string

private:
    std::string Diagnostics() const
    {
        std::string text, line(4096, '\0');
        SQLCHAR state[SQL_SQLSTATE_SIZE + 1];
        SQLINTEGER code;
        SQLSMALLINT length;
        for (SQLSMALLINT record = 1; SQL_SUCCEEDED(
                 SQLGetDiagRec(m_type, m_handle, record, state, &code, Characters(line), line.size(), &length));
             ++record)
            text.append(line.c_str()) += '\n';
        for (const std::string& password : passwords)
            text = ReplaceAll(text, password, "***");
        return std::string(Trim(text));
    }

    SQLSMALLINT m_type;
    SQLHANDLE m_handle = SQL_NULL_HANDLE;
};

/// It comes in pieces, each with a zero at its end.
std::string ReadField(const Handle& statement, SQLUSMALLINT column)
{
    std::string text;
    char piece[1024];
    for (SQLLEN left; statement.Check(SQLGetData(statement, column, SQL_C_CHAR, piece, sizeof piece, &left));) {
        const bool isLast = left != SQL_NO_TOTAL && left < std::ssize(piece);
        text.append(piece, isLast ? std::max<SQLLEN>(left, 0) : sizeof piece - 1);
        if (isLast)
            break;
    }
    return text;
}

} // namespace

struct DataBase::Connection {
    Handle environment{SQL_HANDLE_ENV, nullptr};
    Handle handle{SQL_HANDLE_DBC, &environment};
};

DataBase::DataBase(std::string_view connectString) : m_connection(std::make_shared<Connection>())
{
    constexpr std::string_view kPrefix = "ODBC;";
    std::string text = ToUtf8(Trim(connectString));
    if (ToUpper(text).starts_with(kPrefix))
        text.erase(0, kPrefix.size());

    Handle& handle = m_connection->handle;
    handle.passwords = PasswordsIn(text);
    if (!handle.Check(
            SQLDriverConnect(handle, nullptr, Characters(text), SQL_NTS, nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT)))
        throw DatabaseError("No connection was made.");
}

struct RecordSet::Statement {
    std::shared_ptr<DataBase::Connection> connection;
    std::vector<std::string> arguments; ///< the driver knows their addresses
    Handle handle{SQL_HANDLE_STMT, &connection->handle};
};

RecordSet::RecordSet(const DataBase& database, std::string_view sql, const std::vector<std::string>& arguments)
    : m_statement(new Statement{database.m_connection, arguments})
{
    const Handle& handle = m_statement->handle;
    for (SQLUSMALLINT marker = 0; std::string & argument : m_statement->arguments) {
        argument = ToUtf8(argument);
        handle.Check(SQLBindParameter(handle, ++marker, SQL_PARAM_INPUT, SQL_C_CHAR, SQL_VARCHAR, argument.size() + 1,
                                      0, argument.data(), argument.size() + 1, nullptr));
    }
    std::string text = ToUtf8(sql);
    SQLSMALLINT columns = 0;
    if (handle.Check(SQLExecDirect(handle, Characters(text), SQL_NTS)))
        handle.Check(SQLNumResultCols(handle, &columns));
    for (SQLSMALLINT column = 1; column <= columns; ++column) {
        char name[256] = {};
        handle.Check(SQLColAttribute(handle, column, SQL_DESC_LABEL, name, sizeof name, nullptr, nullptr));
        m_names.push_back(ToUpper(name));
    }
    m_record = m_names; // before the first, which is not yet the end
    MoveNext();
}

RecordSet::~RecordSet() = default;

// The whole record at once: a driver hands out each field only once, and only from left to right.
void RecordSet::MoveNext()
{
    const Handle& handle = m_statement->handle;
    if (!IsEOF() && !handle.Check(SQLFetch(handle)))
        m_record.clear();
    for (size_t i = 0; i < m_record.size(); ++i)
        m_record[i] = ReadField(handle, i + 1);
}

std::string RecordSet::GetFieldValue(std::string_view name) const
{
    const auto found = std::ranges::find(m_names, ToUpper(ToUtf8(name)));
    if (found == m_names.end())
        throw DatabaseError("There is no field \"" + ToUtf8(name) + "\".");
    return IsEOF() ? "" : m_record[found - m_names.begin()];
}
