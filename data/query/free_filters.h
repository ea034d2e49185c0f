#pragma once

#include "data/query/qit_table_filter.h"
#include "data/storage/srv_idx_impl.h"

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

/// Filters that decide a row by more than one of its values. Each `add_` appends one to the iterator's chain.
namespace VeskData {

/// A caller's own test of rows, which a search asks in ascending order, some more than once.
class i_external_index_filter {
public:
    virtual ~i_external_index_filter() = default;

    /// 0 accepts the row; n > 0 names row + n as the next candidate; a negative answer ends the search.
    virtual std::int32_t check(std::uint32_t row) = 0;
};

/// Passes the rows that have a passing row in a child table, and tells those children.
class i_filter_by_children {
public:
    virtual ~i_filter_by_children() = default;

    /// See qit_table_filter::field_filter_base.
    virtual std::uint32_t test(std::uint32_t parent) = 0;

    /// The passing children of a parent by ascending row; 0 when there are no more.
    virtual std::uint32_t first_child(std::uint32_t parent) = 0;
    virtual std::uint32_t next_child() = 0;
};

/// Finds the children through their table's indexed column.
///
/// It searches no further than the children of the row that it is asked about, and answers with the parent of the
/// child that the child filters name next. So the filters of both tables take turns in jumping ahead, and the most
/// selective one sets the pace, at whichever level it stands.
class srv_filter_kfk : public i_filter_by_children {
public:
    /// The iterator must outlive the filter.
    srv_filter_kfk(qit_table_filter& children, std::string_view parent_column)
        : m_children(children), m_parents(children.add_number(parent_column).reader()) {}

    std::uint32_t test(std::uint32_t parent) override;
    std::uint32_t first_child(std::uint32_t parent) override;
    std::uint32_t next_child() override;

private:
    bool seek_children(std::uint32_t parent);
    bool find_passing_child();

    qit_table_filter& m_children;
    number_reader& m_parents;
    std::uint32_t m_lowest_parent = 0;
    std::uint32_t m_child = 0; ///< No row before it is a passing child of m_lowest_parent or of a later row.
};

/// Passes the rows that any of its elements passes; without elements, none.
class srv_or_free_filter {
public:
    using i_ff = qit_table_filter::field_filter_base;

    /// Adds the test whether a column contains the text. The reader must outlive the filter.
    void add(field_reader<std::wstring>& reader, std::wstring_view text);

    std::uint32_t test(std::uint32_t row);

private:
    std::vector<std::unique_ptr<i_ff>> m_elements;
};

/// Passes the values that an ascending index lists under the key.
void add_idxval_filter(qit_table_filter& scan, const srv_idx_impl& index, std::uint32_t key);

void add_or_filter(qit_table_filter& scan, srv_or_free_filter either);

/// Passes the rows whose number in the column is not 0.
void add_flag_filter(qit_table_filter& scan, std::string_view column);

/// The child filter must outlive the iterator.
void add_kfk_filter(qit_table_filter& scan, i_filter_by_children& children);

void add_external_filter(qit_table_filter& scan, std::shared_ptr<i_external_index_filter> filter);

/// Passes the e-mail and web addresses that contain the text, in any letter case. A web address may be stored wrapped
/// for ProductAddress::RedirectHost: "host/something?http://address". The wrapping does not count.
void add_eaddr_filter(qit_table_filter& scan, std::string_view column, std::wstring_view text);

} // namespace VeskData
