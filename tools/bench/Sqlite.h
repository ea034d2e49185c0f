#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

/// The rival of the searches. Every failure throws std::runtime_error.
namespace Bench {

/// A prepared statement, which must not outlive its data base.
class Statement {
public:
    Statement(sqlite3* database, const std::string& sql);

    /// Starts anew with these numbers or UTF-8 texts for ?1, ?2 and so on.
    template <class... Values>
    Statement& With(const Values&... values) {
        Reset();
        int place = 0;
        (Bind(++place, values), ...);
        return *this;
    }

    /// Whether there is another row.
    bool Step();

    /// Columns count from 0; NULL reads as 0 or empty.
    std::int64_t Number(int column);
    std::string_view Text(int column);

private:
    void Reset();
    void Bind(int place, std::int64_t number);
    void Bind(int place, std::string_view text);

    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> m_statement;
};

/// A data base in memory and without locks, which is as quick as it gets.
class Database {
public:
    Database();

    void Execute(const std::string& sql);
    Statement Prepare(const std::string& sql) { return Statement(m_database.get(), sql); }

private:
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> m_database;
};

} // namespace Bench
