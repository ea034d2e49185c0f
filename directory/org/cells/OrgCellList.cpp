#include "directory/org/cells/OrgCellList.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "directory/cells/TemplateCell.h"
#include "directory/org/cells/CellCtl.h"
#include "directory/org/cells/CellCtlAdvert.h"
#include "directory/org/cells/CellCtlRubs.h"
#include "directory/org/cells/OrgSearch.h"
#include "directory/org/filters/DirectoryCellCtlUserFilters.h"
#include "directory/org/query/OrgQuery.h"
#include "directory/org/themes/StartThemeCells.h"
#include "directory/org/themes/StartThemes.h"
#include "stat/counting/RecordAdders.h"

using namespace VeskCore;

namespace {

/// The no-results cell and the empty start page both offer the catalogue as their only link.
constexpr const wchar_t* kNoResultsTemplate = L"Org/no_results.html";
constexpr const wchar_t* kEmptyStartTemplate = L"Org/empty_start.html";

void Append(CellControllers& cells, CellControllers more) {
    std::ranges::move(more, std::back_inserter(cells));
}

void AppendCards(CellControllers& cells, const std::shared_ptr<OrgSearch>& search) {
    const std::size_t count = search->result->organisations.size();
    cells.reserve(cells.size() + count);
    for (std::size_t position = 0; position < count; ++position)
        cells.push_back(MakeObject<DirectoryOrg::CellCtl>(search, position));
}

LinkHandler MakeCatalogueLink(DirectoryOrg& directory) {
    return
        [owner = ComPtr<DirectoryOrg>(&directory)](const std::wstring&) { owner->GetContext().ShowRubricator(true); };
}

std::shared_ptr<OrgSearchResult> FindStartOrganisations(City& city, const StartThemeData* theme) {
    auto result = std::make_shared<OrgSearchResult>();
    result->isStartPage = true;
    const auto keep = [&](const VeskData::org_list_item* item) {
        result->Add(*item);
        return true;
    };

    if (theme)
        theme->ForEachOrganisation(keep);
    else if (const auto* organisations = city.GetDataFile().get_tables().get<VeskData::tbl_org>())
        organisations->list_first_page(keep);
    return result;
}

void CountSearch(BaseViewThreadContext& context, const OrgQueryAnswer& answer) {
    const std::uint32_t rubric = answer.result->rubric;
    if (rubric == 0) {
        ExtStat::AddSearchRecord(context, 0, std::nullopt);
        return;
    }
    ExtStat::AddSearchRecord(context, 1, rubric);
    ExtStat::AddRubricRecord(context, answer.isFromStartTheme, rubric);
}

} // namespace

OrgCellList ListStartPage(DirectoryOrg& directory, const ComPtr<ICriteriaSet>& criteria) {
    City& city = directory.GetCity();
    StartThemes& themes = directory.GetStartThemes();
    const auto search =
        std::make_shared<OrgSearch>(directory, FindStartOrganisations(city, themes.GetCurrentData().get()));
    search->theme = themes.GetCurrentHtml();
    const int count = static_cast<int>(search->result->organisations.size());

    CellControllers cells = directory.MakeLeadingCards(criteria, count);
    if (search->theme)
        cells.push_back(CreateStartThemeHeaderCell(directory));
    AppendCards(cells, search);
    if (search->theme)
        cells.push_back(CreateStartThemeFooterCell(directory));
    else if (count == 0)
        cells.push_back(CreateNoResultsCell(city, {}, kEmptyStartTemplate, MakeCatalogueLink(directory)));
    Append(cells, directory.MakeTrailingCards(criteria, count));
    return {std::move(cells), search->result, nullptr};
}

OrgCellList ListSearchResult(DirectoryOrg& directory, const ComPtr<ICriteriaSet>& criteria) {
    const OrgQueryAnswer answer = RunOrgQuery(directory, directory.GetContext().GetMapObjectInfoActions(), criteria);
    if (answer.isUnderstood)
        CountSearch(directory.GetContext(), answer);

    const auto search = std::make_shared<OrgSearch>(directory, answer.result);
    search->hasFurtherCriteria = answer.hasFurtherCriteria;
    const int count = static_cast<int>(answer.result->organisations.size());

    OrgCellList list{directory.MakeLeadingCards(criteria, count), answer.result, nullptr};
    if (!answer.rubrics.empty())
        list.cells.push_back(
            MakeObject<DirectoryOrg::CellCtlRubs>(directory, directory.GetContext().GetCOMDatabase(), answer.rubrics));
    if (count > 1)
        list.cells.push_back(MakeObject<DirectoryCellCtlUserFilters>(search));
    if (answer.result->rubric != 0)
        Append(list.cells, DirectoryOrg::CellCtlAdvert::MakeForRubric(directory, answer.result->rubric));

    AppendCards(list.cells, search);
    if (count == 1)
        list.loneCard = list.cells.back();

    Append(list.cells, directory.MakeTrailingCards(criteria, count));
    if (count == 0)
        list.cells.push_back(directory.MakeNoResultsCell(kNoResultsTemplate, MakeCatalogueLink(directory)));
    return list;
}
