#pragma once

#include "data/testing/TestCity.h"
#include "search/testing/PlainSearch.h"

#include <deque>
#include <random>

namespace UniSearch {

/// A city of random names, both as tables and as plain rows.
class RandomCity {
public:
    explicit RandomCity(unsigned seed);

    std::wstring Question();
    /// One that may name a house.
    std::wstring Address();

    VeskData::byte_string Image() const;

    VeskData::TestCity file;
    std::vector<const PlainRow*> rows;

private:
    std::size_t Below(std::size_t count) { return m_random() % count; }
    const std::wstring& Pick(const std::vector<std::wstring>& texts) { return texts[Below(texts.size())]; }
    std::wstring Name(std::size_t mostWords);

    PlainRow& AddRow(int weight, std::uint32_t row, const std::wstring& name, const PlainRow* parent);
    void AddAliases(PlainRow& row, std::string_view table, std::string_view link);
    void AddCities();
    void AddStreet();

    std::mt19937 m_random;
    std::deque<PlainRow> m_rows;
};

} // namespace UniSearch
