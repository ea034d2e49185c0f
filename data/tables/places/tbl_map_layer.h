#pragma once

#include "data/storage/field_reader.h"

#include <cstdint>
#include <memory>

namespace VeskData {

/// The map layers that other tables refer to. The map hash of an object is its layer's mul * object id + add.
class tbl_map_layer : public stored_as<"map_layer"> {
public:
    /// Answers null or 0 for a row that does not exist.
    class query_map_layer : public row_query {
    public:
        using row_query::row_query;

        const wchar_t* code(std::uint32_t row) { return m_code.at_or_null(row); }
        std::uint32_t mul(std::uint32_t row) { return m_mul.at(row); }
        std::uint32_t add(std::uint32_t row) { return m_add.at(row); }

    private:
        text_reader m_code{table(), "code"};
        number_reader m_mul{table(), "mul"};
        number_reader m_add{table(), "add"};
    };
    using i_query_map_layer = query_map_layer;

    using stored_as::stored_as;

    std::unique_ptr<i_query_map_layer> open_query_map_layer() const { return std::make_unique<query_map_layer>(*this); }
    std::uint32_t size() const { return table_row_count(); }
};

} // namespace VeskData
