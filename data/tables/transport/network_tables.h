#pragma once

#include "data/storage/field_reader.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>

/// The network of public transport. In each table the rows of one key are consecutive: `rows_of` finds them, and
/// `key_of` leads back. The queries answer 0 for a row that does not exist.
namespace VeskData {

/// What `rows_of` answers for a key without rows.
inline constexpr row_range kEmptyRun = {kFirstRow, 0};

/// The names of the station types.
class tbl_station_type : public stored_as<"station_type"> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t first_row_of(std::uint32_t type) { return m_type.first_row_of(type); }
        std::uint32_t type(std::uint32_t row) { return m_type.at(row); }
        /// Null for a row that does not exist.
        const wchar_t* name(std::uint32_t row) { return m_name.at_or_null(row); }

    private:
        key_reader m_type{table(), "type"};
        text_reader m_name{table(), "name"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

/// The stop points of each station, with their objects on the map.
class tbl_ctr_st_stop : public stored_as<"ctr_st_stop", table_base, table_with_uid> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        /// For a station without stop points the run is empty, and starts at those of the next station, or at 0.
        row_range rows_of(std::uint32_t station) {
            if (!m_station.seek_value(station))
                return {};
            return {m_station.row(), m_station.value() == station ? m_station.run_length() : 0};
        }
        std::uint32_t key_of(std::uint32_t row) { return m_station.key_of(row); }
        std::uint32_t layer(std::uint32_t row) { return m_layer.at(row); }
        std::uint32_t oid(std::uint32_t row) { return m_oid.at(row); }

    private:
        key_reader m_station{table(), "station"};
        number_reader m_layer{table(), "layer"};
        number_reader m_oid{table(), "oid"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

/// The transfers from each stop point to others.
class tbl_ctr_crossing : public stored_as<"ctr_crossing"> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        row_range rows_of(std::uint32_t from) { return m_from.rows_of(from, kEmptyRun); }
        std::uint32_t key_of(std::uint32_t row) { return m_from.key_of(row); }
        std::uint32_t to(std::uint32_t row) { return m_to.at(row); }
        std::uint32_t weight(std::uint32_t row) { return m_weight.at(row); }
        std::int32_t cross_flags(std::uint32_t row) { return m_cross_flags.at(row); }

    private:
        key_reader m_from{table(), "from"};
        number_reader m_to{table(), "to"};
        number_reader m_weight{table(), "weight"};
        integer_reader m_cross_flags{table(), "cross_flags"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

/// The key stations of each route.
class tbl_ctr_keystop : public stored_as<"ctr_keystop"> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        row_range rows_of(std::uint32_t route) { return m_route.rows_of(route, kEmptyRun); }
        std::uint32_t station(std::uint32_t row) { return m_station.at(row); }

    private:
        key_reader m_route{table(), "route"};
        number_reader m_station{table(), "station"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

/// The trips of each route.
class tbl_ctr_route_trip : public stored_as<"ctr_route_trip"> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        row_range rows_of(std::uint32_t route) { return m_route.rows_of(route, kEmptyRun); }
        std::uint32_t key_of(std::uint32_t row) { return m_route.key_of(row); }
        std::uint32_t type(std::uint32_t row) { return m_type.at(row); }
        /// Empty, not null, when there is none.
        const wchar_t* name(std::uint32_t row) { return m_name.at(row).c_str(); }

    private:
        key_reader m_route{table(), "route"};
        number_reader m_type{table(), "type"};
        text_reader m_name{table(), "name"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
    std::uint32_t size() const { return table_row_count(); }
};

/// The stops of each trip in travel order.
class tbl_ctr_rt_stop : public stored_as<"ctr_rt_stop"> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t key_of(std::uint32_t row) { return m_rt_trip.key_of(row); }

        /// The stops of the trip that a stop belongs to.
        std::uint32_t run_size(std::uint32_t row) { return m_rt_trip.run_around(row).count; }
        std::uint32_t run_first(std::uint32_t row) { return m_rt_trip.run_around(row).first; }
        std::uint32_t run_last(std::uint32_t row) { return m_rt_trip.run_around(row).last(); }

        /// The stops of a trip.
        std::uint32_t count_of(std::uint32_t trip) { return m_rt_trip.rows_of(trip).count; }
        std::uint32_t first_row_of(std::uint32_t trip) { return m_rt_trip.first_row_of(trip); }
        std::uint32_t last_row_of(std::uint32_t trip) { return m_rt_trip.rows_of(trip).last(); }

        std::uint32_t st_stop(std::uint32_t row) { return m_st_stop.at(row); }
        std::uint32_t brd_weight(std::uint32_t row) { return m_brd_weight.at(row); }
        std::uint32_t weight(std::uint32_t row) { return m_weight.at(row); }
        std::int32_t brd_flags(std::uint32_t row) { return m_brd_flags.at(row); }
        std::int32_t lnd_flags(std::uint32_t row) { return m_lnd_flags.at(row); }
        std::int32_t tr_flags(std::uint32_t row) { return m_tr_flags.at(row); }

    private:
        key_reader m_rt_trip{table(), "rt_trip"};
        number_reader m_st_stop{table(), "st_stop"};
        number_reader m_brd_weight{table(), "brd_weight"};
        number_reader m_weight{table(), "weight"};
        integer_reader m_brd_flags{table(), "brd_flags"};
        integer_reader m_lnd_flags{table(), "lnd_flags"};
        integer_reader m_tr_flags{table(), "tr_flags"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

/// The map objects that a trip follows after each of its stops.
class tbl_ctr_segment : public stored_as<"ctr_segment"> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        row_range rows_of(std::uint32_t rt_stop) { return m_rt_stop.rows_of(rt_stop, kEmptyRun); }
        std::uint32_t layer(std::uint32_t row) { return m_layer.at(row); }
        std::uint32_t oid(std::uint32_t row) { return m_oid.at(row); }

    private:
        key_reader m_rt_stop{table(), "rt_stop"};
        number_reader m_layer{table(), "layer"};
        number_reader m_oid{table(), "oid"};
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
};

} // namespace VeskData
