#pragma once

#include "data/query/qit_table_scan.h"

#include <cstdint>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace VeskData {

/// A filter's answer that neither this row nor any later one can pass.
inline constexpr std::uint32_t kNoMoreRows = 0xFFFFFFFF;

/// Passes one value.
struct srv_filter_eq_val {
    bool operator()(std::uint32_t value) const { return value == wanted; }

    std::uint32_t wanted;
};

/// Passes a flag that is set, or a number that is not 0.
struct srv_filter_flag {
    bool operator()(std::uint32_t value) const { return value != 0; }
};

/// An iterator that stands only on rows that pass all its filters: `seek` finds the first such row at or after the
/// given one. Filters are asked in the order in which they were added, and from the first again after every jump.
class qit_table_filter : public qit_table_scan {
public:
    class field_filter_base {
    public:
        virtual ~field_filter_base() = default;

        /// 0 when the row passes; n when it fails and row + n is the next that may pass; or kNoMoreRows.
        virtual std::uint32_t test(std::uint32_t row) = 0;
    };

    /// Makes a filter of any object that has such a `test`.
    template <class Policy>
    class free_filter : public field_filter_base {
    public:
        explicit free_filter(Policy policy) : m_policy(std::move(policy)) {}

        std::uint32_t test(std::uint32_t row) override { return m_policy.test(row); }

    private:
        Policy m_policy;
    };

    /// The policy of a predicate on a column's values. A failing group is passed over in one step; in a column that
    /// the file lacks nothing passes.
    template <class T, class Predicate>
    struct data_filter_field {
        std::uint32_t test(std::uint32_t row) {
            if (!reader.seek(row))
                return kNoMoreRows;
            return passes(reader.value()) ? 0 : reader.same_value_rows();
        }

        field_reader<T>& reader;
        Predicate passes;
    };

    using qit_table_scan::qit_table_scan;

    template <class Policy>
    void add_free_filter(Policy policy) {
        m_filters.push_back(std::make_unique<free_filter<Policy>>(std::move(policy)));
    }

    /// Filters by a field of this iterator, and returns the field:
    ///     add_filter(add_flag("is_map"), srv_filter_flag());
    template <class T, class Predicate>
    data_field_scan<T>& add_filter(data_field_scan<T>& field, Predicate passes) {
        add_free_filter(data_filter_field<T, Predicate>{field.reader(), std::move(passes)});
        return field;
    }

    /// Adds a text field that must contain the text, in any letter case. An empty text filters nothing.
    text_field& add_substring_filter(std::string_view column, std::wstring_view text);

    /// Searches only below the limit, without moving: the first passing row from the given one on, or else a row at
    /// or above the limit before which none passes.
    std::uint32_t find_candidate(std::uint32_t row, std::uint32_t limit);

protected:
    bool search(std::uint32_t row) override;

private:
    std::uint32_t distance_to_candidate(std::uint32_t row);

    std::vector<std::unique_ptr<field_filter_base>> m_filters;
};

} // namespace VeskData
