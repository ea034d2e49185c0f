#include "directory/org/query/RowFilters.h"

#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <algorithm>

using namespace VeskCore;

namespace {

constexpr std::int32_t kNoFurtherRow = -1;

class ListedRowsFilter final : public VeskData::i_external_index_filter {
public:
    explicit ListedRowsFilter(std::vector<std::uint32_t> rows) : m_rows(std::move(rows)) { std::ranges::sort(m_rows); }

    std::int32_t check(std::uint32_t row) override {
        const auto next = std::ranges::lower_bound(m_rows, row);
        return next == m_rows.end() ? kNoFurtherRow : static_cast<std::int32_t>(*next - row);
    }

private:
    std::vector<std::uint32_t> m_rows;
};

class QuickFilter final : public VeskData::i_external_index_filter {
public:
    explicit QuickFilter(ComPtr<IStdDirectoryQuickFilter> filter) : m_filter(std::move(filter)) {}

    std::int32_t check(std::uint32_t row) override {
        LONG skipped = 0;
        return SUCCEEDED(m_filter->SkipCount(static_cast<LONG>(row), &skipped)) ? skipped : kNoFurtherRow;
    }

private:
    ComPtr<IStdDirectoryQuickFilter> m_filter;
};

/// Keeps the filters itself, for the plug-in may hold it longer than the query lives.
class QueryCustomize final : public Object<IStdDirectoryQueryCustomize> {
public:
    HRESULT AddFilter(IUnknown* object) override {
        return ApiCall([&] {
            auto filter = QueryAs<IStdDirectoryQuickFilter>(object);
            RequireArgument(filter);
            m_filters.push_back(std::make_shared<QuickFilter>(std::move(filter)));
        });
    }

    std::vector<RowFilter> TakeFilters() { return std::exchange(m_filters, {}); }

private:
    std::vector<RowFilter> m_filters;
};

} // namespace

RowFilter MakeListedRowsFilter(std::vector<std::uint32_t> rows) {
    return std::make_shared<ListedRowsFilter>(std::move(rows));
}

std::vector<RowFilter> AskForQuickFilters(IStdDirectoryCustomFilterController& controller,
                                          IDirectoryCriteriaHelper& criteria) {
    const auto query = MakeObject<QueryCustomize>();
    controller.CustomizeQuery(&criteria, query.Get());
    return query->TakeFilters();
}
