#include "directory/org/themes/StartThemeData.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/adverts/start_groups.h"
#include "data/tables/organisations/tbl_org.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cards/CardFilling.h"
#include "platform/sync/Clock.h"

#include <algorithm>
#include <random>

namespace {

template <class Table>
auto OpenQuery(City& city) {
    return city.GetDataFile().get_tables().get<Table>()->open_query();
}

} // namespace

std::shared_ptr<const StartThemeData> StartThemeData::Load(VeskCOMDatabase& database, std::uint32_t number,
                                                           std::uint32_t count) {
    const auto themes = OpenQuery<VeskData::tbl_start_org_group>(database.GetCity());
    if (!themes->go_to(number))
        return nullptr;

    StartThemeData theme(database);
    theme.themeId = number;
    theme.themesCount = count;
    theme.description = themes->description();
    theme.templatePath = themes->template_path();
    theme.bannerPath = themes->banner_path();
    theme.LoadOrganisations();
    theme.LoadRubrics();
    return std::make_shared<StartThemeData>(std::move(theme));
}

void StartThemeData::LoadOrganisations() {
    const auto rows = OpenQuery<VeskData::tbl_start_org_group_org>(m_database.GetCity());
    for (bool found = rows->find(themeId); found; found = rows->next()) {
        m_comments.try_emplace(
            rows->org(),
            OrgComment{rows->comment(), Discounts::GetWarningText(m_database.GetCity(), rows->comment_warning())});
        m_orgsByLevel[rows->ad_level()].push_back(rows->org());
    }

    std::mt19937 random(GetTickCount());
    for (auto& [level, organisations] : m_orgsByLevel)
        std::ranges::shuffle(organisations, random);
}

void StartThemeData::LoadRubrics() {
    const auto rows = OpenQuery<VeskData::tbl_start_org_group_rub>(m_database.GetCity());
    for (bool found = rows->find(themeId); found; found = rows->next()) {
        const std::uint32_t rubric = rows->rub3();
        rubrics.push_back({.Name = MakeRubricNameHtml(m_database, rubric),
                           .Href = OrgLink::Make(OrgLink::kThemeRubric, rubric),
                           .Count = std::to_wstring(CountOrgsOfRubric(m_database.GetCity(), rubric))});
    }
}

void StartThemeData::ForEachOrganisation(const VeskData::org_list_callback& callback) const {
    const auto* table = m_database.GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>();
    if (!table)
        return;

    for (const auto& [level, organisations] : m_orgsByLevel) {
        for (const std::uint32_t org : organisations)
            table->list_org(callback, org);
    }
}

StartThemeData::OrgComment StartThemeData::GetOrgComment(std::uint32_t org) const {
    const auto found = m_comments.find(org);
    return found == m_comments.end() ? OrgComment() : found->second;
}
