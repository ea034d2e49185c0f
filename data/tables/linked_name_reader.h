#pragma once

#include "data/tables/srv_dictionary_impl.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace VeskData {

/// Reads a column of rows of a dictionary as the names that they stand for.
class linked_name_reader {
public:
    /// The dictionary is null when the file lacks it.
    linked_name_reader(const table_base& table, std::string_view column, const srv_dictionary_impl* dictionary)
        : m_links(table, column), m_names(dictionary ? dictionary->open_query_cached() : nullptr) {}

    /// Empty when there is no such row, no link or no dictionary.
    const std::wstring& get(std::uint32_t row) { return m_names ? m_names->get(m_links.at(row)) : empty_text(); }

private:
    number_reader m_links;
    std::unique_ptr<srv_dictionary_impl::i_query> m_names;
};

} // namespace VeskData
