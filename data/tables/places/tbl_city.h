#pragma once

#include "data/tables/computed_once.h"
#include "data/tables/srv_dictionary_impl.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>
#include <string>

namespace VeskData {

/// The cities and settlements that the file covers.
class tbl_city : public stored_as<"city", srv_dictionary_impl, table_with_uid> {
public:
    /// Answers 0 or an empty text for a row or a column that does not exist.
    class query_city : public row_query {
    public:
        explicit query_city(const tbl_city& cities) : row_query(cities), m_cities(cities) {}

        std::wstring name(std::uint32_t row) { return m_name.at(row); }
        std::uint32_t map_oid(std::uint32_t row) { return m_map_oid.at(row); }
        std::uint32_t city_type(std::uint32_t row) { return m_city_type.at(row); }
        bool is_default(std::uint32_t row) const { return row == kFirstRow && m_cities.has_default_city(); }

    private:
        const tbl_city& m_cities;
        text_reader m_name{table(), "name"};
        number_reader m_map_oid{table(), "map_oid"};
        number_reader m_city_type{table(), "city_type"};
    };
    using i_query_city = query_city;

    using stored_as::stored_as;

    std::unique_ptr<i_query_city> open_query_city() const { return std::make_unique<query_city>(*this); }

    /// The city's map object, or 0.
    std::uint32_t find_city(std::uint32_t row) const { return query_city(*this).map_oid(row); }

    /// Whether row 1 is the default city.
    bool has_default_city() const;

    /// The row whose name is left out of other names: 0 when some street has no city, else 1 for a default city and
    /// -1 for none.
    std::int32_t default_city_row() const;

private:
    computed_once<bool> m_has_default_city;
    computed_once<std::int32_t> m_default_city_row;
};

/// Kinds of settlement, such as town and village.
class tbl_city_type : public stored_as<"city_type"> {
public:
    /// Answers an empty text for a row that does not exist.
    class query_city_type : public row_query {
    public:
        using row_query::row_query;

        std::wstring name(std::uint32_t key) { return m_name.at(key); }
        std::wstring name_abbr(std::uint32_t key) { return m_name_abbr.at(key); }

    private:
        text_reader m_name{table(), "name"};
        text_reader m_name_abbr{table(), "name_abbr"};
    };
    using i_query = query_city_type;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query_city_type>(*this); }
};

} // namespace VeskData
