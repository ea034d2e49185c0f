#pragma once

#include "data/query/qit_table_scan.h"

#include <cstdint>
#include <memory>

/// Speeds and restrictions of car routing. The scans are walked with `first` and `next`. A `time` is a row of the time
/// tables, or 0 for always; a `tr_type` is a row of the transport types, or 0 for all.
namespace VeskData {

/// The speeds that edges refer to.
class tbl_route_speed : public stored_as<"route_speed"> {
public:
    class query_scan_speeds : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        std::uint32_t speed() { return m_speed.value(); }
        std::uint32_t tr_type() { return m_tr_type.value(); }
        std::uint32_t time() { return m_time.value(); }

    private:
        number_field& m_speed = add_number("speed");
        number_field& m_tr_type = add_number("tr_type");
        number_field& m_time = add_number("time");
    };
    using i_query_scan_speeds = query_scan_speeds;

    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_speeds> make_query() const { return std::make_unique<query_scan_speeds>(*this); }
    std::uint32_t row_count() const { return table_row_count(); }
};

/// The speeds on edges that have none of their own.
class tbl_route_def_speed : public stored_as<"route_def_speed"> {
public:
    class query_scan_def_speeds : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        std::uint32_t edge_class() { return m_edge_class.value(); }
        std::uint32_t tr_type() { return m_tr_type.value(); }
        std::uint32_t speed() { return m_speed.value(); }
        std::uint32_t time() { return m_time.value(); }

    private:
        number_field& m_edge_class = add_number("class");
        number_field& m_tr_type = add_number("tr_type");
        number_field& m_speed = add_number("speed");
        number_field& m_time = add_number("time");
    };
    using i_query_scan_def_speeds = query_scan_def_speeds;

    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_def_speeds> make_query() const {
        return std::make_unique<query_scan_def_speeds>(*this);
    }
    std::uint32_t row_count() const { return table_row_count(); }
};

/// Forbidden turns from one edge into another.
class tbl_route_turn_restriction : public stored_as<"route_turn_restriction"> {
public:
    class query_scan_turn_restrictions : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        std::uint32_t from() { return m_from.value(); }
        std::uint32_t to() { return m_to.value(); }
        std::uint32_t tr_type() { return m_tr_type.value(); }
        std::uint32_t time() { return m_time.value(); }

    private:
        number_field& m_from = add_number("from");
        number_field& m_to = add_number("to");
        number_field& m_tr_type = add_number("tr_type");
        number_field& m_time = add_number("time");
    };
    using i_query_scan_turn_restrictions = query_scan_turn_restrictions;

    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_turn_restrictions> make_query() const {
        return std::make_unique<query_scan_turn_restrictions>(*this);
    }
    std::uint32_t row_count() const { return table_row_count(); }
};

/// When a speed or a restriction holds, as XML.
class tbl_route_time_table : public stored_as<"route_time_table"> {
public:
    class query_scan_time_tables : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        const wchar_t* data() { return m_data.value().c_str(); }

    private:
        text_field& m_data = add_text("data");
    };
    using i_query_scan_time_tables = query_scan_time_tables;

    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_time_tables> make_query() const {
        return std::make_unique<query_scan_time_tables>(*this);
    }
};

/// Walks the speeds of one edge: `find`, then `next`.
class i_query_scan_edge_speed {
public:
    virtual ~i_query_scan_edge_speed() = default;

    virtual bool find(std::uint32_t edge) = 0;
    virtual bool next() = 0;
    /// A row of tbl_route_speed.
    virtual std::uint32_t speed() = 0;
};

class tbl_route_edge_speed : public stored_as<"route_edge_speed"> {
public:
    using stored_as::stored_as;

    std::unique_ptr<i_query_scan_edge_speed> make_query() const;
};

/// Reads the table of edge speeds or, in a file without it, the index. Null when there is neither.
std::unique_ptr<i_query_scan_edge_speed> make_edge_speed_query(const table_set& tables);

} // namespace VeskData
