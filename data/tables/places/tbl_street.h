#pragma once

#include "data/tables/computed_once.h"
#include "data/tables/places/name_in_city.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace VeskData {

class tbl_street : public stored_as<"street", table_base, table_with_uid> {
public:
    /// Answers 0, false or an empty text for a row or a column that does not exist.
    class query_street_name : public place_name_query {
    public:
        using place_name_query::place_name_query;

        /// Whether the street is drawn on the map, and whether it is listed in the directory.
        bool is_map(std::uint32_t row) { return m_is_map.at(row); }
        bool is_dir(std::uint32_t row) { return m_is_dir.at(row); }
        /// Other word forms of the name.
        std::wstring name_v(std::uint32_t row) { return m_name_v.at(row); }
        std::wstring name_d(std::uint32_t row) { return m_name_d.at(row); }
        std::uint32_t importance(std::uint32_t row) { return m_importance.at(row); }

    private:
        flag_reader m_is_map{table(), "is_map"};
        flag_reader m_is_dir{table(), "is_dir"};
        text_reader m_name_v{table(), "name_v"};
        text_reader m_name_d{table(), "name_d"};
        number_reader m_importance{table(), "importance"};
    };
    using i_query_street_name = query_street_name;

    /// Returns whether to go on.
    using street_visitor = std::function<bool(const name_in_city& street)>;

    static constexpr std::uint32_t kAnyCity = 0xFFFFFFFF;

    using stored_as::stored_as;

    std::unique_ptr<i_query_street_name> open_query_street_name() const {
        return std::make_unique<query_street_name>(*this);
    }

    /// Each visits, in row order, the streets of the city whose names contain the text, and returns the number of
    /// calls: all of them, those on the map, or those in the directory.
    std::uint32_t enumerate_streets(const street_visitor& visit, std::wstring_view name = {},
                                    std::uint32_t city_row = kAnyCity) const;
    std::uint32_t enumerate_map_streets(const street_visitor& visit, std::wstring_view name = {},
                                        std::uint32_t city_row = kAnyCity) const;
    std::uint32_t enumerate_dir_streets(const street_visitor& visit, std::wstring_view name = {},
                                        std::uint32_t city_row = kAnyCity) const;

    /// An empty record when the object is no street.
    name_in_city street_name_of_map_object(std::uint32_t map_oid) const;

    bool has_street_without_city() const;

private:
    std::uint32_t enumerate(std::string_view flag_column, const street_visitor& visit, std::wstring_view name,
                            std::uint32_t city_row) const;

    computed_once<bool> m_has_street_without_city;
};

} // namespace VeskData
