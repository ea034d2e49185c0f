#pragma once

#include "data/tables/places/name_in_city.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>
#include <string>

namespace VeskData {

/// The transport type of a row that does not exist.
inline constexpr std::uint32_t kNoTransportType = 0xFFFFFFFF;

/// The routes of public transport.
class tbl_ctr_route : public stored_as<"ctr_route", table_base, table_with_uid> {
public:
    enum route_type : std::uint32_t {
        route_type_invalid,
        route_type_bus,
        route_type_trolleybus,
        route_type_tram,
        route_type_mtaxi,
        route_type_metro,
        route_type_eltrain,
        route_type_funicular,
        route_type_monorail,
        route_type_river,
        route_type_ropeway,
        route_type_highspeed_tram,
        route_type_unknown, ///< And all above it.
    };

    class query_info : public row_query {
    public:
        using row_query::row_query;

        /// Holds nothing but the row when that does not exist. The reference is good until the next call.
        const name_in_city& info(std::uint32_t row);
        /// A route_type, or kNoTransportType.
        std::uint32_t type(std::uint32_t row) { return m_type.seek(row) ? m_type.value() : kNoTransportType; }

    private:
        text_reader m_name{table(), "name"};
        number_reader m_city{table(), "city"};
        number_reader m_type{table(), "type"};
        city_naming m_cities{table().tables()};
        name_in_city m_record;
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

/// "name (city)", or the name alone.
std::wstring route_display_name(const name_in_city& route);

/// Names and pictures of the transport types.
class tbl_tr_type_info : public stored_as<"tr_type_info"> {
public:
    class query_tr_type_info : public row_query {
    public:
        using row_query::row_query;

        /// The same operation; 0 for an unknown type.
        std::uint32_t row_of(std::uint32_t type) { return m_type.first_row_of(type); }
        std::uint32_t row_of_type(std::uint32_t type) { return row_of(type); }

        /// For a row that does not exist: kNoTransportType, null, and Tesvil::exception "invalid index".
        std::uint32_t type(std::uint32_t row) { return m_type.seek(row) ? m_type.value() : kNoTransportType; }
        const wchar_t* name(std::uint32_t row) { return m_name.at_or_null(row); }
        const byte_string& picture(std::uint32_t row);

    private:
        key_reader m_type{table(), "type"};
        text_reader m_name{table(), "name"};
        bytes_reader m_picture{table(), "dict_pict"};
    };
    using i_query_tr_type_info = query_tr_type_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_tr_type_info> open_query_tr_type_info() const {
        return std::make_unique<query_tr_type_info>(*this);
    }
};

/// The adverts that are shown in turn for each transport type.
class tbl_ad_tr_blocks : public stored_as<"ad_tr_blocks"> {
public:
    /// Answers 0 or an empty text for a type or a row that does not exist.
    class query : public row_query {
    public:
        using row_query::row_query;

        row_range range(std::uint32_t tr_type) { return m_tr_type.rows_of(tr_type); }
        /// The block to show after that row: the next one of the type, or its first again.
        std::uint32_t next_block(std::uint32_t tr_type, std::uint32_t row);
        std::wstring title(std::uint32_t row) { return m_title.at(row); }
        std::wstring descr(std::uint32_t row) { return m_descr.at(row); }
        std::uint32_t org(std::uint32_t row) { return m_org.at(row); }

    private:
        key_reader m_tr_type{table(), "tr_type"};
        text_reader m_title{table(), "title"};
        text_reader m_descr{table(), "descr"};
        number_reader m_org{table(), "org"};
    };
    using i_query_ad_tr_block = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query_ad_tr_block> open_query() const { return std::make_unique<query>(*this); }
};

} // namespace VeskData
