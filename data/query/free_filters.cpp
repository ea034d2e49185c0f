#include "data/query/free_filters.h"

#include "core/links/ProductAddresses.h"
#include "core/text/RussianCase.h"
#include "data/query/srv_filter_substring.h"

#include <algorithm>

namespace VeskData {
namespace {

class srv_filter_idxval {
public:
    srv_filter_idxval(const srv_idx_impl& index, std::uint32_t key)
        : m_values(index.make_cursor()), m_has_more(m_values.seek(key)) {}

    std::uint32_t test(std::uint32_t row) {
        if (m_has_more && m_values.value < row)
            m_has_more = m_values.skip_values_below(row);
        return m_has_more ? m_values.value - row : kNoMoreRows;
    }

private:
    srv_idx_impl::cursor m_values;
    bool m_has_more;
};

struct local_filter_by_children {
    std::uint32_t test(std::uint32_t row) const { return children.test(row); }

    i_filter_by_children& children;
};

struct local_filter_by_external_index_filter {
    std::uint32_t test(std::uint32_t row) const {
        const std::int32_t answer = filter->check(row);
        return answer < 0 ? kNoMoreRows : answer;
    }

    std::shared_ptr<i_external_index_filter> filter;
};

struct srv_filter_eaddr_after_redirect {
    bool operator()(std::wstring_view address) const {
        const int marker = FindNoCase(address, redirect_prefix) < 0 ? -1 : FindNoCase(address, L"?http://");
        return FindNoCase(address.substr(std::max(marker, 0)), text) >= 0;
    }

    std::wstring text;
    std::wstring redirect_prefix;
};

} // namespace

std::uint32_t srv_filter_kfk::test(std::uint32_t parent) {
    if (!seek_children(parent))
        return kNoMoreRows;
    if (m_parents.value() == parent && find_passing_child())
        return 0;
    if (!m_parents.seek(m_child))
        return kNoMoreRows;
    // Only in a damaged column does the next child's parent lie behind.
    return m_parents.value() > parent ? m_parents.value() - parent : 1;
}

std::uint32_t srv_filter_kfk::first_child(std::uint32_t parent) {
    return seek_children(parent) && m_parents.value() == parent && find_passing_child() ? m_child : 0;
}

std::uint32_t srv_filter_kfk::next_child() {
    m_lowest_parent = m_parents.value() + 1;
    ++m_child;
    return find_passing_child() ? m_child : 0;
}

// Stands on the children of this parent, or else of the next that has any.
bool srv_filter_kfk::seek_children(std::uint32_t parent) {
    if (!m_parents.seek_value(parent))
        return false;
    m_child = parent < m_lowest_parent ? m_parents.row() : std::max(m_child, m_parents.row());
    m_lowest_parent = parent;
    return true;
}

bool srv_filter_kfk::find_passing_child() {
    m_child = m_children.find_candidate(m_child, m_parents.group_end_row());
    return m_child < m_parents.group_end_row();
}

void srv_or_free_filter::add(field_reader<std::wstring>& reader, std::wstring_view text) {
    using element = qit_table_filter::free_filter<srv_filter_substring>;
    m_elements.push_back(std::make_unique<element>(srv_filter_substring(reader, text)));
}

std::uint32_t srv_or_free_filter::test(std::uint32_t row) {
    std::uint32_t nearest = kNoMoreRows;
    for (auto element = m_elements.begin(); element != m_elements.end() && nearest != 0; ++element)
        nearest = std::min(nearest, (*element)->test(row));
    return nearest;
}

void add_idxval_filter(qit_table_filter& scan, const srv_idx_impl& index, std::uint32_t key) {
    scan.add_free_filter(srv_filter_idxval(index, key));
}

void add_or_filter(qit_table_filter& scan, srv_or_free_filter either) {
    scan.add_free_filter(std::move(either));
}

void add_flag_filter(qit_table_filter& scan, std::string_view column) {
    scan.add_filter(scan.add_number(column), srv_filter_flag());
}

void add_kfk_filter(qit_table_filter& scan, i_filter_by_children& children) {
    scan.add_free_filter(local_filter_by_children{children});
}

void add_external_filter(qit_table_filter& scan, std::shared_ptr<i_external_index_filter> filter) {
    scan.add_free_filter(local_filter_by_external_index_filter{std::move(filter)});
}

void add_eaddr_filter(qit_table_filter& scan, std::string_view column, std::wstring_view text) {
    // The plain search is much the quicker and leaves few rows to unwrap.
    scan.add_filter(
        scan.add_substring_filter(column, text),
        srv_filter_eaddr_after_redirect{std::wstring(text), GetProductAddress(ProductAddress::RedirectHost) + L'/'});
}

} // namespace VeskData
