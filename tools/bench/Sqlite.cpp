#include "tools/bench/Sqlite.h"

#include <sqlite3.h>
#include <stdexcept>

namespace Bench {
namespace {

int Checked(int code, sqlite3* database) {
    if (code != SQLITE_OK && code != SQLITE_ROW && code != SQLITE_DONE)
        throw std::runtime_error(std::string("SQLite: ") + sqlite3_errmsg(database));
    return code;
}

int Checked(int code, sqlite3_stmt* statement) {
    return Checked(code, sqlite3_db_handle(statement));
}

} // namespace

Statement::Statement(sqlite3* database, const std::string& sql) : m_statement(nullptr, sqlite3_finalize) {
    sqlite3_stmt* statement = nullptr;
    Checked(sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr), database);
    m_statement.reset(statement);
}

bool Statement::Step() {
    return Checked(sqlite3_step(m_statement.get()), m_statement.get()) == SQLITE_ROW;
}

std::int64_t Statement::Number(int column) {
    return sqlite3_column_int64(m_statement.get(), column);
}

std::string_view Statement::Text(int column) {
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement.get(), column));
    return {text, static_cast<std::size_t>(sqlite3_column_bytes(m_statement.get(), column))};
}

void Statement::Reset() {
    sqlite3_reset(m_statement.get());
}

void Statement::Bind(int place, std::int64_t number) {
    Checked(sqlite3_bind_int64(m_statement.get(), place, number), m_statement.get());
}

void Statement::Bind(int place, std::string_view text) {
    Checked(sqlite3_bind_text(m_statement.get(), place, text.data(), text.size(), SQLITE_TRANSIENT), m_statement.get());
}

Database::Database() : m_database(nullptr, sqlite3_close) {
    sqlite3* database = nullptr;
    const int code = sqlite3_open_v2(":memory:", &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    m_database.reset(database);
    Checked(code, database);
    Execute("PRAGMA temp_store = MEMORY");
}

void Database::Execute(const std::string& sql) {
    Checked(sqlite3_exec(m_database.get(), sql.c_str(), nullptr, nullptr, nullptr), m_database.get());
}

} // namespace Bench
