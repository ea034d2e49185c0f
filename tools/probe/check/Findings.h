#pragma once

#include <cstdint>
#include <ostream>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Probe {

/// The name of a table, a column or an attribute within a text.
std::string Quoted(std::string_view name);
/// "`column` is 7".
std::string WithValue(std::string_view column, std::uint32_t value);

/// Tells a publisher what is wrong with a city: for each mistake one line, however many rows have it.
class Findings {
public:
    explicit Findings(std::ostream& out) : m_out(out) {}

    /// Tells each fault once, whichever checks come upon it.
    void Add(std::string_view subject, std::string_view text);
    std::size_t Count() const { return m_told.size(); }

    /// Runs a check, whose exception is a finding too.
    template <class Check>
    void Try(std::string_view subject, Check check) {
        try {
            check();
        } catch (const std::exception& error) {
            Add(subject, error.what());
        }
    }

    /// Asks about each row from 1 on what is wrong with it, if anything.
    template <class Judge>
    void TryRows(std::string_view subject, std::uint32_t rowCount, Judge judge);

private:
    std::ostream& m_out;
    std::set<std::string> m_told;
};

/// A mistake that many rows may have: tells the first of them, and how many more there are.
class RowFaults {
public:
    /// An empty text stands for a sound row.
    void Add(std::uint32_t row, const std::string& fault);
    void Report(std::string_view subject, Findings& findings) const;
    std::uint32_t Count() const { return m_count; }

private:
    std::string m_first;
    std::uint32_t m_count = 0;
};

/// An exception is a fault of the row that it was thrown for.
template <class Judge>
std::string Judged(Judge& judge, std::uint32_t row) try {
    return judge(row);
} catch (const std::exception& error) {
    return error.what();
}

template <class Judge>
void Findings::TryRows(std::string_view subject, std::uint32_t rowCount, Judge judge) {
    Try(subject, [&] {
        RowFaults faults;
        for (std::uint32_t row = 1; row <= rowCount; ++row)
            faults.Add(row, Judged(judge, row));
        faults.Report(subject, *this);
    });
}

} // namespace Probe
