#pragma once

#include <cstdint>
#include <string>

namespace UniSearch::Interpreter {

/// Reads the texts of one table's hits from the data base; a row that does not exist has an empty title.
/// Belongs to one thread at a time, and may be asked only while the data file is open.
class ITableTranslator {
public:
    virtual ~ITableTranslator() = default;

    /// Among hits of equal match score, the smaller weight comes first.
    virtual int GetWeight() const = 0;

    virtual std::wstring GetTitle(std::uint32_t row) = 0;
    /// The row's own type, where it has one, or else the title of its kind.
    virtual std::wstring GetDescription(std::uint32_t row) = 0;
    /// The row's aliases count from 1; empty for one that it lacks.
    virtual std::wstring GetSynonym(std::uint32_t row, std::uint32_t alias) = 0;
};

} // namespace UniSearch::Interpreter
