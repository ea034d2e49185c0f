#include "data/tables/organisations/tbl_org.h"

#include "data/storage/table_set.h"
#include "data/tables/organisations/list_by_params.h"
#include "data/tables/organisations/org_list_cursor.h"
#include "platform/sync/WallClock.h"

#include <algorithm>
#include <ctime>
#include <random>

namespace VeskData {
namespace {

constexpr std::uint32_t kRecordsBeforeSummary = 100;

advert_article read_article(const table_base& table, std::string_view file_column, std::string_view article_column,
                            std::uint32_t row) {
    if (!table.has_column(file_column))
        return {};
    return {number_reader(table, file_column).at(row), text_reader(table, article_column).at(row)};
}

} // namespace

std::unique_ptr<tbl_org::i_list_by_params> tbl_org::open_list_by_params() const {
    return std::make_unique<list_by_params>(*this);
}

std::unique_ptr<advert_article> tbl_org::get_ad(std::uint32_t row) const {
    const advert_article advert = read_article(*this, "ad_file", "ad_article", row);
    return advert.file != 0 && !advert.article.empty() ? std::make_unique<advert_article>(advert) : nullptr;
}

std::unique_ptr<advert_article> tbl_org::get_discount(std::uint32_t row) const {
    return std::make_unique<advert_article>(read_article(*this, "ad_discount_file", "ad_discount_article", row));
}

std::uint32_t tbl_org::list_org(const org_list_callback& callback, std::uint32_t row) const {
    return list_rows(callback, {row});
}

std::uint32_t tbl_org::list_first_page(const org_list_callback& callback) const {
    const auto* first_page = tables().get<tbl_org_firstpage>();
    const auto rows = first_page ? first_page->first_page_list() : nullptr;
    return rows ? list_rows(callback, *rows) : 0;
}

std::uint32_t tbl_org::list_rows(const org_list_callback& callback, const std::vector<std::uint32_t>& rows) const {
    org_list_cursor cursor(*this, callback);
    for (const std::uint32_t row : rows)
        if (row != 0 && cursor.organisations().seek(row) && !cursor.next())
            break;
    return cursor.delivered();
}

const advert_summary* tbl_org::advert_summary_when_worthwhile() const {
    if (m_early_records < kRecordsBeforeSummary) {
        ++m_early_records;
        return nullptr;
    }
    return m_advert_summary.get([this] { return std::make_shared<const advert_summary>(*this); }).get();
}

std::shared_ptr<std::vector<std::uint32_t>> tbl_org_firstpage::first_page_list() const {
    auto rows = std::make_shared<std::vector<std::uint32_t>>();
    number_reader listed(*this, "org");
    for (bool found = listed.seek(kFirstRow); found; found = listed.skip(1))
        rows->push_back(listed.value());
    if (rows->empty())
        return nullptr;

    std::ranges::shuffle(*rows, std::mt19937(GetWallClockSeconds()));
    if (const auto* organisations = tables().get<tbl_org>()) {
        tbl_org::org_listpos positions(*organisations);
        std::ranges::stable_sort(*rows, std::greater(), [&](std::uint32_t org) { return positions.listpos(org); });
    }
    return rows;
}

} // namespace VeskData
