#include "directory/org/query/OrgQuery.h"

#include "api/util/values/CriteriaSet.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Characters.h"
#include "core/text/RussianCase.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/list_by_params.h"
#include "directory/SpatialFilters.h"
#include "directory/org/query/RowFilters.h"
#include "directory/org/query/TextHits.h"
#include "directory/org/query/Vicinities.h"
#include "map/ui/MapObjectInfoActions.h"

#include <algorithm>

using namespace VeskCore;

namespace {

using List = VeskData::tbl_org::list_by_params;
using Area = std::unique_ptr<VeskData::i_filter_spatial>;

std::unique_ptr<List> OpenList(City& city) {
    return city.GetDataFile().get_tables().get<VeskData::tbl_org>()->open_list_by_params();
}

/// Without what browsers put around a web address, and cards seldom have.
std::wstring BareWebAddress(std::wstring_view copied) {
    const std::wstring typed = AsTyped(copied);
    std::wstring_view text = Trimmed(typed);
    for (const std::wstring_view start : {L"http://", L"https://", L"www.", L"mailto:"})
        if (StartsWithNoCase(text, start))
            text.remove_prefix(start.size());
    while (text.ends_with(L'/'))
        text.remove_suffix(1);
    return std::wstring(text);
}

/// Also an e-mail address.
bool IsWebAddress(std::wstring_view text) {
    return text.find_first_of(L".@") != text.npos && std::ranges::none_of(text, IsSpace);
}

/// One or two letters are in the middle of too many names.
bool MayBeSoughtInside(std::wstring_view text) {
    constexpr std::size_t kLeastLetters = 3;
    text = Trimmed(text);
    return text.size() >= kLeastLetters || !std::ranges::all_of(text, IsLetterOrDigit);
}

class OrgQuery : private SearchKeywords {
public:
    OrgQuery(const DirectoryOrg& directory, MapObjectInfoActions& actions, const ComPtr<ICriteriaSet>& criteria)
        : m_directory(directory), m_city(directory.GetCity()), m_actions(actions),
          m_criteria(VeskUtil::CreateDirectoryCriteriaHelper(criteria)), m_list(OpenList(m_city)) {}

    OrgQueryAnswer Run();

private:
    void BuildQueryParams();
    void AddRubricParam();
    void AddOrgAdvertisersParam();
    void AddContactParams();
    void AddPlaceParams();
    void AddPlace(PlaceOfKind place);
    void AddPluginFilters();
    void AddNameParam(const std::wstring& name);
    void AddArea(Area area);
    void AddArea(const ComPtr<ISpatialFilter>& area);
    void Sort(std::vector<FoundOrg*>& organisations) const;

    /// Reading a criterion uses it up.
    std::optional<Variant> Read(const wchar_t* name);
    std::wstring ReadText(const wchar_t* name);
    bool ReadFlag(const wchar_t* name);
    /// 0 when it is not given.
    std::uint32_t ReadRow(const wchar_t* name);
    bool UsedAll() const { return Ask(m_criteria, &IDirectoryCriteriaHelper::get_UsedAll); }
    /// A parameter that the list cannot serve would be ignored, and the whole city listed.
    void Require(bool condition) { m_canFind = m_canFind && condition; }

    const DirectoryOrg& m_directory;
    City& m_city;
    MapObjectInfoActions& m_actions;
    ComPtr<IDirectoryCriteriaHelper> m_criteria;
    std::unique_ptr<List> m_list;
    OrgQueryAnswer m_answer;
    std::wstring m_name;
    TextScores m_scores;
    bool m_canFind = true;
};

OrgQueryAnswer OrgQuery::Run() {
    BuildQueryParams();
    if (!UsedAll())
        return {};
    m_answer.isUnderstood = true;
    if (!m_canFind)
        return m_answer;

    AddNameParam(m_name);
    OrgSearchResult& result = *m_answer.result;
    m_list->run([&](const VeskData::org_list_item* item) {
        result.Add(*item);
        return true;
    });
    Sort(result.organisations);
    return m_answer;
}

void OrgQuery::BuildQueryParams() {
    AddRubricParam();
    m_answer.hasFurtherCriteria = !UsedAll();

    m_name = ReadText(searchkwd_name_);
    if (const std::uint32_t org = ReadRow(searchkwd_org_id_))
        m_list->add_org_filter(MakeListedRowsFilter({org}));
    AddOrgAdvertisersParam();
    AddContactParams();
    AddPlaceParams();
    AddPluginFilters();
}

void OrgQuery::AddRubricParam() {
    const std::uint32_t rubric = ReadRow(searchkwd_rub_id_);
    if (rubric == 0)
        return;

    Require(m_list->can_filter_by_rubric());
    m_list->set_rubric(rubric);
    m_answer.result->rubric = rubric;
    m_answer.isFromStartTheme = ReadFlag(searchkwd_rub_start_theme_);
}

void OrgQuery::AddOrgAdvertisersParam() {
    if (!ReadFlag(searchkwd_org_advertisers_))
        return;
    Require(m_list->can_filter_advertisers());
    m_list->set_advertisers_only();
}

void OrgQuery::AddContactParams() {
    if (const std::wstring phone = ReadText(searchkwd_phone_); !phone.empty()) {
        Require(m_list->can_filter_by_phone());
        m_list->set_phone(phone);
    }
    if (const std::wstring address = ReadText(searchkwd_eaddr_); !address.empty()) {
        Require(m_list->can_filter_by_eaddr());
        const std::wstring bare = BareWebAddress(address);
        m_list->set_eaddr(bare.empty() ? address : bare);
    }
}

void OrgQuery::AddPlaceParams() {
    if (const auto area = Read(searchkwd_spatial_))
        AddArea(QueryAs<ISpatialFilter>(area->As(VT_UNKNOWN).punkVal));
    if (const std::uint32_t building = ReadRow(searchkwd_addr_map_id_)) {
        Require(m_list->can_filter_by_building());
        m_list->set_building(building);
        m_answer.result->building = building;
    }
    // With a name, the station stands for its routes, and no organisation is wanted.
    const bool isStationWanted = !Ask(m_criteria, &IDirectoryCriteriaHelper::get_Exists, searchkwd_station_name_);
    for (const PlaceKind& kind : PlaceKinds())
        if (kind.isPlace && (isStationWanted || !kind.IsOf<VeskData::tbl_ctr_station>()))
            if (const std::uint32_t row = ReadRow(UseOf(kind).criterion))
                AddPlace({&kind, row});
}

/// The directory itself knows who is in a street, at an address and in a district.
void OrgQuery::AddPlace(PlaceOfKind place) {
    if (place.kind->IsOf<VeskData::tbl_street>()) {
        Require(m_list->can_filter_by_street());
        m_list->set_street(place.row, MakeVicinity(m_city, place));
    } else if (place.kind->IsOf<VeskData::tbl_address_elem>()) {
        Require(m_list->can_filter_by_address());
        m_list->set_address(place.row);
        m_answer.result->building = m_city.GetQueryCache().address_map_query()->get(place.row);
    } else if (place.kind->IsOf<VeskData::tbl_district>()) {
        Require(m_list->can_filter_by_district());
        m_list->set_district(place.row);
    } else if (UseOf(*place.kind).extent == PlaceExtent::Area) {
        AddArea(m_actions.GetPlaceSpatialFilter(place));
    } else {
        AddArea(MakeVicinity(m_city, place));
    }
}

void OrgQuery::AddArea(const ComPtr<ISpatialFilter>& area) {
    AddArea(area ? ReadSpatialFilter(area) : nullptr);
}

void OrgQuery::AddArea(Area area) {
    Require(area && m_list->can_filter_spatial());
    if (area)
        m_list->add_spatial_filter(std::move(area));
}

void OrgQuery::AddPluginFilters() {
    for (const auto& controller : m_directory.GetControllers<IStdDirectoryCustomFilterController>()) {
        if (UsedAll())
            return;
        for (auto& filter : AskForQuickFilters(*controller.Get(), *m_criteria.Get()))
            m_list->add_org_filter(std::move(filter));
    }
}

void OrgQuery::AddNameParam(const std::wstring& name) {
    if (name.empty())
        return;

    m_answer.rubrics = FindRubricsByText(m_city, name);
    m_scores = FindOrgsByText(m_city, name);
    if (m_scores.empty() && MayBeSoughtInside(name)) {
        const std::wstring address = BareWebAddress(name);
        const bool isContact = IsWebAddress(address) && m_list->can_filter_by_eaddr();
        isContact ? m_list->set_eaddr(address) : m_list->set_name(name);
        return;
    }

    std::vector<std::uint32_t> rows;
    for (const auto& [row, score] : m_scores)
        rows.push_back(row);
    m_list->add_org_filter(MakeListedRowsFilter(std::move(rows)));
}

void OrgQuery::Sort(std::vector<FoundOrg*>& organisations) const {
    // Cities keep their organisations by name, so the dear comparison of names is seldom needed.
    const auto byName = [](const FoundOrg* a, const FoundOrg* b) {
        return CompareNatural(a->record.name, b->record.name) < 0;
    };
    if (!std::ranges::is_sorted(organisations, byName))
        std::ranges::stable_sort(organisations, byName);

    if (!m_scores.empty())
        std::ranges::stable_sort(organisations, std::greater(),
                                 [&](const FoundOrg* org) { return m_scores.at(org->record.org); });

    const auto listPosition = [](const FoundOrg* org) { return org->record.listpos; };
    const auto unpaid =
        std::ranges::stable_partition(organisations, [&](const FoundOrg* org) { return listPosition(org) != 0; });
    std::ranges::stable_sort(organisations.begin(), unpaid.begin(), std::greater(), listPosition);
}

std::optional<Variant> OrgQuery::Read(const wchar_t* name) {
    if (!Ask(m_criteria, &IDirectoryCriteriaHelper::get_Exists, name))
        return std::nullopt;
    return Ask(m_criteria, &IDirectoryCriteriaHelper::get_Criterion, name);
}

std::wstring OrgQuery::ReadText(const wchar_t* name) {
    const auto value = Read(name);
    return value ? value->AsText() : std::wstring();
}

bool OrgQuery::ReadFlag(const wchar_t* name) {
    const auto value = Read(name);
    return value && value->As(VT_BOOL).boolVal != VARIANT_FALSE;
}

std::uint32_t OrgQuery::ReadRow(const wchar_t* name) {
    const auto value = Read(name);
    if (!value)
        return 0;
    const LONG row = value->As(VT_I4).lVal;
    Require(row > 0);
    return std::max<LONG>(row, 0);
}

} // namespace

OrgQueryAnswer RunOrgQuery(const DirectoryOrg& directory, MapObjectInfoActions& actions,
                           const ComPtr<ICriteriaSet>& criteria) {
    if (!directory.GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>())
        return {};
    return OrgQuery(directory, actions, criteria).Run();
}
