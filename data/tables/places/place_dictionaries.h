#pragma once

#include "data/tables/linked_name_reader.h"
#include "data/tables/places/name_in_city.h"
#include "data/tables/srv_dictionary_impl.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>
#include <string>

/// The named places besides cities and streets. Those that only have a name and an object on the map need no class of
/// their own: `get<srv_map_dictionary_impl>("larial")`.
namespace VeskData {

using tbl_jdstan = stored_as<"jdstan", srv_map_dictionary_impl, table_with_uid>;
using tbl_station_name = stored_as<"station_name", srv_dictionary_impl, table_with_uid>;
using tbl_sight_type = stored_as<"sight_type", srv_dictionary_impl>;

class tbl_district : public stored_as<"district", srv_map_dictionary_impl, table_with_uid> {
public:
    using query_full_district_name = place_name_query;
    using i_query_full_district_name = query_full_district_name;

    using stored_as::stored_as;

    std::unique_ptr<i_query_full_district_name> open_query_full_district_name() const {
        return std::make_unique<query_full_district_name>(*this);
    }
};

/// Points of interest.
class tbl_sight : public stored_as<"sight", srv_map_dictionary_impl, table_with_uid> {
public:
    class query_sight_type {
    public:
        explicit query_sight_type(const table_base& sights);

        /// The name of a sight's type; empty when the row or the table of types does not exist.
        const std::wstring& get(std::uint32_t row) { return m_type.get(row); }

    private:
        linked_name_reader m_type;
    };
    using i_query_sight_type = query_sight_type;

    /// Reads the row of the last successful `seek`.
    class query_sight : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        const wchar_t* name() { return m_name.value().c_str(); }
        std::uint32_t map_oid() { return m_map_oid.value(); }
        /// The sight's building on the map, or 0.
        std::uint32_t map_oid_bld() { return m_map_oid_bld.value(); }
        const wchar_t* info() { return m_info.value().c_str(); }
        const std::wstring& type_name() { return m_type.get(row()); }

    private:
        text_field& m_name = add_text("name");
        number_field& m_map_oid = add_number("map_oid");
        number_field& m_map_oid_bld = add_number("map_oid_bld");
        text_field& m_info = add_text("info");
        query_sight_type m_type{table()};
    };
    using i_query_sight = query_sight;

    using stored_as::stored_as;

    std::unique_ptr<i_query_sight> open_query_sight() const { return std::make_unique<query_sight>(*this); }
    std::unique_ptr<i_query_sight_type> open_query_sight_type() const {
        return std::make_unique<query_sight_type>(*this);
    }
};

class tbl_road_name : public stored_as<"road_name", srv_dictionary_impl, table_with_uid> {
public:
    /// Answers an empty text for a row or a column that does not exist.
    class query_road_name : public row_query {
    public:
        using row_query::row_query;

        std::wstring name(std::uint32_t row) { return m_name.at(row); }
        /// The word forms that driving instructions use.
        std::wstring name_v(std::uint32_t row) { return m_name_v.at(row); }
        std::wstring name_d(std::uint32_t row) { return m_name_d.at(row); }

    private:
        text_reader m_name{table(), "name"};
        text_reader m_name_v{table(), "name_v"};
        text_reader m_name_d{table(), "name_d"};
    };
    using i_query_road_name = query_road_name;

    using stored_as::stored_as;

    std::unique_ptr<i_query_road_name> open_query_road_name() const { return std::make_unique<query_road_name>(*this); }
};

} // namespace VeskData
