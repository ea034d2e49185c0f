#pragma once

#include "data/query/qit_table_idxfilter.h"

#include <cstdint>
#include <memory>
#include <string>

/// The road graph of car routing. The scans are walked with `first` and `next`.
namespace VeskData {

/// The edges, each along a road of the map. Optional columns read as 0.
class tbl_route_edge : public stored_as<"route_edge"> {
public:
    class query_scan_edges : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        std::uint32_t map_oid() { return m_map_oid.value(); }
        std::uint32_t from() { return m_from.value(); }
        std::uint32_t to() { return m_to.value(); }
        std::uint32_t street() { return m_street.value(); }
        std::uint32_t length() { return m_length.value(); }
        std::uint32_t edge_class() { return m_edge_class.value(); }
        /// The part of the map object's shape that the edge follows.
        std::uint32_t component_idx() { return m_component_idx.value(); }
        /// Where it starts and ends along that part, in 1/32767 of its length.
        std::uint32_t start_geom() { return m_start_geom.value(); }
        std::uint32_t end_geom() { return m_end_geom.value(); }
        bool direct() { return m_direct.value(); }
        std::uint32_t type() { return m_type.value(); }
        std::uint32_t turn_to() { return m_turn_to.value(); }

    private:
        number_field& m_map_oid = add_number("map_oid");
        number_field& m_from = add_number("from");
        number_field& m_to = add_number("to");
        number_field& m_street = add_number("street");
        number_field& m_length = add_number("length");
        number_field& m_edge_class = add_number("class");
        number_field& m_component_idx = add_number("component_idx");
        number_field& m_start_geom = add_number("start_geom");
        number_field& m_end_geom = add_number("end_geom");
        flag_field& m_direct = add_flag("direct");
        number_field& m_type = add_number("type");
        number_field& m_turn_to = add_number("turn_to");
    };
    using i_query_scan_edges = query_scan_edges;

    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_edges> open_query_scan_edges() const {
        return std::make_unique<query_scan_edges>(*this);
    }
};

/// Kinds of edge, such as a roundabout or a slip road.
class tbl_route_edge_type : public stored_as<"route_edge_type"> {
public:
    class query_route_edge_type : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        std::wstring name() { return m_name.value(); }
        std::wstring code() { return m_code.value(); }

    private:
        text_field& m_name = add_text("name");
        text_field& m_code = add_text("code");
    };
    using i_query_route_edge_type = query_route_edge_type;

    using stored_as::stored_as;

    std::unique_ptr<i_query_route_edge_type> make_query() const {
        return std::make_unique<query_route_edge_type>(*this);
    }
};

/// The kinds of transport that use the roads.
class tbl_route_tr_type : public stored_as<"route_tr_type"> {
public:
    class query_scan_tr_types : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        const wchar_t* name() { return m_name.value().c_str(); }
        const wchar_t* code() { return m_code.value().c_str(); }

    private:
        text_field& m_name = add_text("name");
        text_field& m_code = add_text("code");
    };
    using i_query_scan_tr_types = query_scan_tr_types;

    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_tr_types> open_query_scan_tr_types() const {
        return std::make_unique<query_scan_tr_types>(*this);
    }
    std::uint32_t size() const { return table_row_count(); }
};

class tbl_route_road_class : public stored_as<"route_road_class"> {
public:
    /// Answers 0 or an empty text for a row or a column that does not exist.
    class query_road_class : public row_query {
    public:
        using row_query::row_query;

        std::wstring name(std::uint32_t row) { return m_name.at(row); }
        std::wstring code(std::uint32_t row) { return m_code.at(row); }
        std::uint32_t priority(std::uint32_t row) { return m_priority.at(row); }
        const wchar_t* name_text(std::uint32_t row) { return m_name.at(row).c_str(); }
        const wchar_t* code_text(std::uint32_t row) { return m_code.at(row).c_str(); }

    private:
        text_reader m_name{table(), "name"};
        text_reader m_code{table(), "code"};
        number_reader m_priority{table(), "priority"};
    };
    using i_query_road_class = query_road_class;

    using stored_as::stored_as;

    std::unique_ptr<i_query_road_class> make_query() const { return std::make_unique<query_road_class>(*this); }
};

/// Texts for going from one edge into another.
class tbl_route_maneuver_desc : public stored_as<"route_maneuver_desc"> {
public:
    class query_route_maneuver_desc : private qit_table_idxfilter {
    public:
        explicit query_route_maneuver_desc(const table_base& table) : qit_table_idxfilter(table, "route_edge_to") {}

        /// The text for exactly these edges, else the one for entering `to` from anywhere, else an empty one.
        std::wstring description(std::uint32_t from, std::uint32_t to);

    private:
        number_field& m_from = add_number("route_edge_from");
        text_field& m_description = add_text("description");
    };
    using i_query_route_maneuver_desc = query_route_maneuver_desc;

    using stored_as::stored_as;

    std::unique_ptr<i_query_route_maneuver_desc> make_query() const {
        return std::make_unique<query_route_maneuver_desc>(*this);
    }
};

} // namespace VeskData
