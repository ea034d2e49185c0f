#include "ui/search/catalogue/RubricatorModelStates.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "data/file/vesk_data_file.h"
#include "ui/search/catalogue/MainRubricsImages.h"

#include <algorithm>

namespace CoolRubricator {
namespace {

constexpr std::size_t kTopSubRubricCount = 3;

constexpr auto kByPriority = [](const auto& a, const auto& b) {
    return a.priority != b.priority ? a.priority > b.priority : a.name < b.name;
};

} // namespace

std::vector<Rubric3Info> EnumerateSubRubrics(BaseQueryCache& cache, std::uint32_t mainRubric) {
    auto& names = *cache.rub3_query_name();
    auto* priorities = cache.rub3_query_priority();

    std::vector<Rubric3Info> rubrics;
    const auto groups = cache.rub2_query_rub1()->rows_of(mainRubric);
    for (std::uint32_t group = groups.first; group < groups.first + groups.count; ++group) {
        const auto rows = cache.rub3_query_rub2()->rows_of(group);
        for (std::uint32_t id = rows.first; id < rows.first + rows.count; ++id)
            rubrics.push_back({id, names.get(id), priorities ? priorities->priority(id) : 0});
    }
    return rubrics;
}

namespace RubricatorModelStates {

MainScreen::MainScreen(City& city, const MainRubricsImages& images) {
    const auto* table = city.GetDataFile().get_tables().get<VeskData::tbl_rub1>();
    if (!table)
        return;

    const auto query = table->open_query_rub1();
    std::vector<MainRubricInfo> all;
    for (std::uint32_t id = 1; id <= table->table_row_count(); ++id)
        all.push_back({id, query->name(id), images.GetImageName(id), query->priority(id), TopSubRubrics(city, id)});
    std::ranges::stable_sort(all, kByPriority);

    for (std::size_t i = 0; i < all.size(); ++i)
        (i % 2 == 0 ? rubrics.left : rubrics.right).push_back(std::move(all[i]));
}

std::vector<Rubric3Info> MainScreen::TopSubRubrics(City& city, std::uint32_t mainRubric) {
    const auto looksAlike = [](const auto& a, const auto& b) { return a.priority == b.priority && a.name == b.name; };

    std::vector<Rubric3Info> top = EnumerateSubRubrics(city.GetQueryCache(), mainRubric);
    std::ranges::stable_sort(top, kByPriority);
    top.erase(std::unique(top.begin(), top.end(), looksAlike), top.end());
    top.resize(std::min(top.size(), kTopSubRubricCount));
    return top;
}

RubricScreen::RubricScreen(City& city, const MainRubricsImages& images, std::uint32_t mainRubric)
    : rubricName(city.GetQueryCache().rub1_query_name()->get(mainRubric)), imageName(images.GetImageName(mainRubric)),
      subRubrics(EnumerateSubRubrics(city.GetQueryCache(), mainRubric)) {
    std::ranges::stable_sort(subRubrics, {}, &Rubric3Info::name);
}

Columns<Rubric3Info> RubricScreen::Halves() const {
    const auto middle = subRubrics.begin() + (subRubrics.size() + 1) / 2;
    return {{subRubrics.begin(), middle}, {middle, subRubrics.end()}};
}

FoundScreen::FoundScreen(UniSearchClientCustomized* client, std::wstring query, PreviousScreen previous)
    : query(std::move(query)), previous(std::move(previous)) {
    if (!client)
        return;
    for (const auto& hit : client->SearchWithTableLimit(this->query)) {
        rubrics.push_back({hit.GetRowId(), hit.GetTitle(), {}});
        if (hit.IsFoundBySynonym())
            rubrics.back().keyWords.push_back({hit.GetSynonym()});
    }
}

} // namespace RubricatorModelStates
} // namespace CoolRubricator
