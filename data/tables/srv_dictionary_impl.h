#pragma once

#include "data/query/qit_table_filter.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace VeskData {

/// A table whose rows have names.
class srv_dictionary_impl : public table_base {
public:
    class i_query {
    public:
        virtual ~i_query() = default;

        /// Empty for a row that does not exist. The reference is good until the next call.
        virtual const std::wstring& get(std::uint32_t row) = 0;
    };

    /// The rows whose names contain a text, in any letter case.
    class name_scan : public qit_table_filter {
    public:
        name_scan(const table_base& table, std::wstring_view text)
            : qit_table_filter(table), m_name(add_substring_filter("name", text)) {}

        const wchar_t* name() { return m_name.value().c_str(); }

    private:
        text_field& m_name;
    };

    /// Returns whether to go on.
    using name_visitor = std::function<bool(std::uint32_t row, const wchar_t* name)>;

    using table_base::table_base;

    std::unique_ptr<i_query> open_query() const;
    /// Keeps every name that it has decoded: for the few that are asked for again and again.
    std::unique_ptr<i_query> open_query_cached() const;
    std::wstring get_name(std::uint32_t row) const;

    /// The scans are not yet positioned.
    std::unique_ptr<name_scan> scan_names() const { return find_names({}); }
    std::unique_ptr<name_scan> find_names(std::wstring_view text) const;

    /// Visits the rows whose names contain the text, in order, and returns the number of calls.
    std::uint32_t enumerate_names(const name_visitor& visit, std::wstring_view text = {}) const;

private:
    class query;
    class query_cached;
};

/// A dictionary whose rows are objects of the map.
class srv_map_dictionary_impl : public srv_dictionary_impl {
public:
    using map_name_visitor = std::function<bool(std::uint32_t row, const wchar_t* name, std::uint32_t map_oid)>;

    using srv_dictionary_impl::srv_dictionary_impl;

    /// 0 for none.
    std::uint32_t map_oid(std::uint32_t row) const;

    /// As enumerate_names.
    std::uint32_t enumerate_map_names(const map_name_visitor& visit, std::wstring_view text = {}) const;
};

} // namespace VeskData
