#include "data/tables/roads/road_rule_tables.h"

#include "data/query/qit_table_idxfilter.h"
#include "data/storage/table_set.h"
#include "data/tables/indexes.h"

namespace VeskData {
namespace {

class query_scan_edge_speed : public i_query_scan_edge_speed {
public:
    explicit query_scan_edge_speed(const table_base& table) : m_scan(table, "edge") {}

    bool find(std::uint32_t edge) override { return m_scan.seek_key(edge); }
    bool next() override { return m_scan.next(); }
    std::uint32_t speed() override { return m_speed.value(); }

private:
    qit_table_idxfilter m_scan;
    number_field& m_speed = m_scan.add_number("speed");
};

class query_scan_routeedge_to_speed : public i_query_scan_edge_speed {
public:
    explicit query_scan_routeedge_to_speed(const srv_idx_impl& index) : m_speeds(index.make_cursor()) {}

    bool find(std::uint32_t edge) override { return m_speeds.seek(edge); }
    bool next() override { return m_speeds.next(); }
    std::uint32_t speed() override { return m_speeds.value; }

private:
    srv_idx_impl::cursor m_speeds;
};

} // namespace

std::unique_ptr<i_query_scan_edge_speed> tbl_route_edge_speed::make_query() const {
    return std::make_unique<query_scan_edge_speed>(*this);
}

std::unique_ptr<i_query_scan_edge_speed> make_edge_speed_query(const table_set& tables) {
    if (const auto* table = tables.get<tbl_route_edge_speed>())
        return table->make_query();
    if (const auto* index = tables.get<idx_routeedge_to_speed>())
        return std::make_unique<query_scan_routeedge_to_speed>(*index);
    return nullptr;
}

} // namespace VeskData
