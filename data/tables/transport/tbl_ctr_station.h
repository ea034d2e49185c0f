#pragma once

#include "data/tables/places/name_in_city.h"
#include "data/tables/srv_dictionary_impl.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>

namespace VeskData {

/// The stations of public transport, cluster by cluster.
class tbl_ctr_station : public stored_as<"ctr_station", srv_dictionary_impl, table_with_uid> {
public:
    /// Answers null or 0 for a row or a column that does not exist.
    class query_station : public row_query {
    public:
        using row_query::row_query;

        const wchar_t* name(std::uint32_t row) { return m_name.at_or_null(row); }
        /// A station keeps its city's name even when it bears the same. The reference is good until the next call.
        const name_in_city& full_name(std::uint32_t row);
        std::uint32_t type(std::uint32_t row) { return m_type.at(row); }
        bool type_is_1(std::uint32_t row) { return type(row) == 1; }
        std::uint32_t av_weight(std::uint32_t row) { return m_av_weight.at(row); }
        std::uint32_t importance(std::uint32_t row) { return m_importance.at(row); }
        std::uint32_t ctr_cluster(std::uint32_t row) { return m_cluster.at(row); }
        std::uint32_t ctr_priority(std::uint32_t row) { return m_priority.at(row); }
        std::uint32_t ctr_unigroup(std::uint32_t row) { return m_unigroup.at(row); }

    private:
        text_reader m_name{table(), "name"};
        number_reader m_city{table(), "city"};
        number_reader m_type{table(), "type"};
        number_reader m_av_weight{table(), "av_weight"};
        number_reader m_importance{table(), "importance"};
        number_reader m_cluster{table(), "ctr_cluster"};
        number_reader m_priority{table(), "ctr_priority"};
        number_reader m_unigroup{table(), "ctr_unigroup"};
        city_naming m_cities{table().tables()};
        name_in_city m_record;
    };
    using i_query_station = query_station;

    /// Walks the clusters: each is a run of consecutive rows.
    class query_cluster_scan : public row_query {
    public:
        using row_query::row_query;

        bool first() { return m_cluster.seek(kFirstRow); }
        bool next() { return m_cluster.skip(m_cluster.same_value_rows()); }
        std::uint32_t value() { return m_cluster.value(); }
        std::uint32_t first_row() const { return m_cluster.row(); }
        std::uint32_t last_row() const { return m_cluster.group_end_row() - 1; }

    private:
        number_reader m_cluster{table(), "ctr_cluster"};
    };
    using i_query_cluster_scan = query_cluster_scan;

    using stored_as::stored_as;

    std::unique_ptr<i_query_station> open_query_station() const { return std::make_unique<query_station>(*this); }
    std::unique_ptr<i_query_cluster_scan> open_query_cluster_scan() const {
        return std::make_unique<query_cluster_scan>(*this);
    }
};

} // namespace VeskData
