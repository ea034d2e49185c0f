#pragma once

#include "directory/SearchKeywords.h"
#include "strings/SearchFieldText.h"
#include "ui/search/items/IMainSearchGroupItem.h"
#include "ui/search/items/UniSearchItems.h"

// The rows of the fields that search the directory.

/// False, and nothing is written, without a set or a row, and when the set has that criterion already.
bool FillRowCriterion(VeskCore::ICriteriaSet* criteria, const wchar_t* name, std::uint32_t rowId);

/// The string with the escaped name at "{name}".
std::wstring FormatWithName(UINT stringId, std::wstring_view name);

/// The same, but the string's word for the kind of place is left out when the name has such a word of its own.
std::wstring FormatCriterionText(UINT stringId, std::wstring_view name);

/// Makes a row of a table a search for that row.
template <class Base, UINT kCaption, UINT kCriterionText, const wchar_t* const& kCriterionName>
class MainSearchGroupItemBase : public Base, public IMainSearchGroupItem {
public:
    using Base::Base;

    bool FillCriteria(VeskCore::ICriteriaSet* criteria) const override {
        return FillRowCriterion(criteria, kCriterionName, this->GetRowId());
    }
    std::wstring GetCaption() const override { return FormatWithName(kCaption, this->GetText()); }
    std::wstring GetCriterionText() const override { return FormatCriterionText(kCriterionText, this->GetText()); }
};

template <class Base>
using OrgItemOver = MainSearchGroupItemBase<Base, SearchFieldText::kOrganisationCaption,
                                            SearchFieldText::kOrganisationCriterion, SearchKeywords::searchkwd_org_id_>;
using MainGroupOrgItem = OrgItemOver<UniSearchOrgItemBase>;
using MainGroupOrgItemNoType = OrgItemOver<UniSearchOrgItemBaseNoType>;

template <class Base>
using RubItemOver = MainSearchGroupItemBase<Base, SearchFieldText::kRubricCaption, SearchFieldText::kRubricCriterion,
                                            SearchKeywords::searchkwd_rub_id_>;
using MainGroupRubItem = RubItemOver<UniSearchRubItemBase>;
using MainGroupRubItemNoType = RubItemOver<UniSearchRubItemBaseNoType>;

using MainGroupDistrictItem =
    MainSearchGroupItemBase<UniSearchDistrictItemBase, SearchFieldText::kDistrictCaption,
                            SearchFieldText::kDistrictCriterion, SearchKeywords::searchkwd_district_id_>;
using MainGroupLarialItem =
    MainSearchGroupItemBase<UniSearchLarialItemBase, SearchFieldText::kMicrodistrictCaption,
                            SearchFieldText::kMicrodistrictCriterion, SearchKeywords::searchkwd_microdistrict_id_>;
using MainGroupTerritoryItem =
    MainSearchGroupItemBase<UniSearchTerritoryItemBase, SearchFieldText::kTerritoryCaption,
                            SearchFieldText::kTerritoryCriterion, SearchKeywords::searchkwd_territory_id_>;
using MainGroupSightItem =
    MainSearchGroupItemBase<UniSearchSightItemBase, SearchFieldText::kSightCaption, SearchFieldText::kSightCriterion,
                            SearchKeywords::searchkwd_sight_id_>;
using MainGroupRoadNameItem =
    MainSearchGroupItemBase<UniSearchRoadNameItemBase, SearchFieldText::kRoadCaption, SearchFieldText::kRoadCriterion,
                            SearchKeywords::searchkwd_road_name_id_>;
using MainGroupTrRouteItem =
    MainSearchGroupItemBase<UniSearchTrRouteItemBase, SearchFieldText::kRouteCaption, SearchFieldText::kRouteCriterion,
                            SearchKeywords::searchkwd_route_id_>;

class MainGroupCityItem final
    : public MainSearchGroupItemBase<UniSearchCityItemBase, SearchFieldText::kCityCaption,
                                     SearchFieldText::kCityCriterion, SearchKeywords::searchkwd_city_id_> {
public:
    using MainSearchGroupItemBase::MainSearchGroupItemBase;

    /// Begins with the city's type.
    std::wstring GetCaption() const override;
};

/// Refuses a house that is not on the map.
class MainGroupHouseItem final
    : public MainSearchGroupItemBase<UniSearchHouseItemBase, SearchFieldText::kAddressCaption,
                                     SearchFieldText::kBareCriterion, SearchKeywords::searchkwd_addr_id_> {
public:
    MainGroupHouseItem(VeskCOMDatabase& database, MapObjectInfoActions& actions, const SearchResult& result);
};

/// Refuses a street that is not on the map.
class MainGroupStreetItem final
    : public MainSearchGroupItemBase<UniSearchStreetItemBase, SearchFieldText::kStreetCaption,
                                     SearchFieldText::kStreetCriterion, SearchKeywords::searchkwd_addr_street_id_> {
public:
    MainGroupStreetItem(VeskCOMDatabase& database, MapObjectInfoActions& actions, const SearchResult& result);
};

class MainGroupStationItem final
    : public MainSearchGroupItemBase<UniSearchStationItemBase, SearchFieldText::kStopCaption,
                                     SearchFieldText::kStopCriterion, SearchKeywords::searchkwd_station_id_> {
public:
    MainGroupStationItem(VeskCOMDatabase& database, MapObjectInfoActions& actions, const SearchResult& result);

    /// Begins with the stop's type.
    std::wstring GetCaption() const override;

private:
    City& m_city;
};

/// Whether the text means this row, the first that it finds, and says no more. A firm must have the typed words in
/// their order, in its name or in the one by which it was found.
bool IsMeantBy(std::wstring_view text, const IPopupCtrlItem& row);

// The rows for the typed text. They overwrite their criterion, and with an empty text they give nothing at all.

class MainGroupPhoneSubStrItem final : public IMainSearchGroupItem, public UniSearchFunctionalItemBase {
public:
    explicit MainGroupPhoneSubStrItem(std::wstring text);

    /// False for a text that is not like a phone number.
    bool FillCriteria(VeskCore::ICriteriaSet* criteria) const override;
    std::wstring GetCaption() const override;
    std::wstring GetCriterionText() const override;
};

/// A search by name. Fields also use one that is in no list, for a text that has no row.
class MainGroupStringItem final : public IMainSearchGroupItem, public UniSearchFunctionalItemBase {
public:
    using UniSearchFunctionalItemBase::UniSearchFunctionalItemBase;

    bool FillCriteria(VeskCore::ICriteriaSet* criteria) const override;
    std::wstring GetCaption() const override;
    std::wstring GetCriterionText() const override;
};
