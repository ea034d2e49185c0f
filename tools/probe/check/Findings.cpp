#include "tools/probe/check/Findings.h"

namespace Probe {

std::string Quoted(std::string_view name) {
    std::string text = "`";
    text += name;
    return text += '`';
}

std::string WithValue(std::string_view column, std::uint32_t value) {
    return Quoted(column) + " is " + std::to_string(value);
}

void Findings::Add(std::string_view subject, std::string_view text) {
    const std::string line = "fault\t" + std::string(subject) + '\t' + std::string(text) + '\n';
    if (m_told.insert(line).second)
        m_out << line;
}

void RowFaults::Add(std::uint32_t row, const std::string& fault) {
    if (!fault.empty() && m_count++ == 0)
        m_first = "row " + std::to_string(row) + ": " + fault;
}

void RowFaults::Report(std::string_view subject, Findings& findings) const {
    if (m_count == 1)
        findings.Add(subject, m_first);
    else if (m_count != 0)
        findings.Add(subject, m_first + " (and " + std::to_string(m_count - 1) + " more rows)");
}

} // namespace Probe
